import {
  getKv,
  getProfile,
  getSettings,
  type ListenerProfile,
  recentBreaks,
  type SongSummary,
  type Station,
  type Track,
} from '@/core/db';
import {
  canFetchFeeds,
  currentWeather,
  fetchCalendar,
  fetchEmail,
  fetchNews,
  localeInfo,
  newsSettings,
  notionNotes,
  pendingHeadsUps,
  pollInbox,
  stationFeeds,
  withinBudget,
} from '@/core/headsup';
import { allowsFocus, focusWords, getFocus } from '@/core/music';
import type { NotionNote } from '@/core/server';
import { dayPart } from '@/core/text';
import type { ContextPacket } from './contextPacket';
import { activeNotes, dueReminders, upcomingLifeEvents } from './listenerDay';
import { memoryPorts } from './ports';

export function songSummary(track: Track): SongSummary;
export function songSummary(track?: Track): SongSummary | undefined;
export function songSummary(track?: Track): SongSummary | undefined {
  if (!track) return undefined;
  const { id, title, artist, album, durationMs, source } = track;
  return { id, title, artist, album, durationMs, source };
}

export interface PacketSongs {
  songBefore?: Track;
  songAfter?: Track;
  upcomingSongs?: readonly Track[];
}

/**
 * Gathers what a break may speak of. A source that takes longer than the budget is left out, but
 * not stopped: what it brings is cached and ready for the next packet.
 */
export async function buildPacket(
  station: Station,
  { songBefore, songAfter, upcomingSongs = [] }: PacketSongs = {},
  { now = Date.now(), budgetMs = 8_000 }: { now?: number; budgetMs?: number } = {},
): Promise<ContextPacket> {
  const [profile, { connections }, breaks] = await Promise.all([
    getProfile(),
    getSettings(),
    recentBreaks(station.id, 60),
  ]);
  const { segments } = station;
  const { calendar, email, notion, aiApps } = connections;
  const { location, units } = profile;
  const news = newsSettings(connections.news, { place: location, ...localeInfo() });
  const feeds = stationFeeds(station, news);
  // The regional feeds no one chose are read through the server alone.
  const readsNews =
    news.enabled &&
    feeds.length > 0 &&
    (station.newsFeeds.length > 0 || news.custom || canFetchFeeds());

  const inTime = <T>(wanted: unknown, read: () => Promise<T>) =>
    wanted ? withinBudget(read(), budgetMs) : undefined;
  const sources = await Promise.all([
    inTime(segments.notes && notion?.connected, () => notionNotes()),
    inTime(
      segments.weather && connections.weather?.enabled !== false && location,
      async () => location && currentWeather(location, units),
    ),
    inTime(segments.calendar && (calendar?.google || calendar?.icsUrls?.length), () =>
      fetchCalendar(calendar, now),
    ),
    inTime(segments.email && (email?.gmail || email?.imap), () => fetchEmail(email)),
    inTime(segments.news && readsNews, () => fetchNews(feeds)),
    inTime(true, () => pollInbox(aiApps?.enabled !== false, now)),
    inTime(true, () => pendingHeadsUps(now)),
    stationFocus(station),
  ]);
  const [pages, weather, events, mails, headlines, inbox, headsUps, focus] = sources;

  return {
    now: momentOf(now),
    listener: listenerOf(profile),
    songBefore: songSummary(songBefore),
    songAfter: songSummary(songAfter),
    upcomingSongs: upcomingSongs.slice(0, 3).map((track) => songSummary(track)),
    weather,
    calendar: filled(events),
    email: filled(mails),
    news: filled(headlines),
    lifeEvents: segments.lifeEvents
      ? filled(upcomingLifeEvents(profile.lifeEvents, now).map(({ event }) => event))
      : undefined,
    notes: segments.notes
      ? filled([...activeNotes(profile.notes, now), ...(pages ?? []).map(pageNote)])
      : undefined,
    reminders: segments.reminders ? filled(dueReminders(profile.reminders, now)) : undefined,
    // The radio takes song requests itself.
    inbox: filled(inbox?.filter(({ kind }) => kind !== 'song_request')),
    recentBreaks: breaks,
    headsUps: filled(
      headsUps?.filter(({ mailId }) => (mailId ? segments.email : segments.calendar)),
    ),
    youtubeHidden: memoryPorts.isVideoWindowHidden() || undefined,
    focus,
  };
}

const filled = <T>(list?: T[]) => (list?.length ? list : undefined);

function momentOf(now: number): ContextPacket['now'] {
  const date = new Date(now);
  return {
    iso: date.toISOString(),
    local: date.toLocaleString(undefined, { dateStyle: 'full', timeStyle: 'short' }),
    partOfDay: dayPart(date),
    weekday: date.toLocaleDateString(undefined, { weekday: 'long' }),
  };
}

const listenerOf = ({
  name,
  callMe,
  about,
  interests,
  avoidTopics,
}: ListenerProfile): ContextPacket['listener'] => ({
  name,
  callMe: callMe || name,
  about,
  interests,
  avoid: avoidTopics,
});

const pageNote = ({ title, edited, text }: NotionNote) =>
  `Your Notion page "${title}"${edited ? `, edited ${edited},` : ''} says: ${text}`;

async function stationFocus(station: Station): Promise<ContextPacket['focus']> {
  const focus = allowsFocus(station) ? await getFocus(station.id) : undefined;
  if (!focus) return undefined;
  const { picks, scope } = focus;
  const at = (await getKv(`station:focus:${station.id}`))?.updatedAt ?? 0;
  return { words: focusWords(focus), names: picks.map(({ name }) => name), scope, at };
}
