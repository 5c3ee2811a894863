/*
 * Builds the context packet for a break from the profile, the settings, recent breaks and the
 * outside sources. The station's segments and the connections decide which sources are read; those
 * reads run side by side, each under its own time budget. The results are then filtered for what
 * hosts may hear, and empty lists become undefined, so a field that is present has something to
 * say. Life events, notes and reminders come from the profile and need no outside read.
 */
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
  eventForHosts,
  fetchCalendar,
  fetchEmail,
  fetchNews,
  headlineForHosts,
  localeInfo,
  mailForHosts,
  newsSettings,
  notionNotes,
  pendingHeadsUps,
  pollInbox,
  stationFeeds,
  withinBudget,
} from '@/core/headsup';
import { allowsFocus, focusWords, getFocus } from '@/core/music';
import type { NotionNote } from '@/core/server';
import { carefulCheck, dayPart, outsideText } from '@/core/text';
import type { ContextPacket } from './contextPacket';
import { activeNotes, dueReminders, upcomingLifeEvents } from './listenerDay';
import { memoryPorts } from './ports';

/**
 * The overloads let a caller with a certain song skip the check for undefined, while an optional
 * song gives an optional summary.
 */
export function songSummary(track: SongSummary): SongSummary;
export function songSummary(track?: SongSummary): SongSummary | undefined;
export function songSummary(track?: SongSummary): SongSummary | undefined {
  if (!track) return undefined;
  // Copies just these six fields, so whatever else a Track carries stays out of the packet.
  const { id, title, artist, album, durationMs, source } = track;
  return { id, title, artist, album, durationMs, source };
}

const noteLength = 600;
const pageLength = 1_500;

export interface PacketSongs {
  songBefore?: SongSummary;
  songAfter?: Track;
  upcomingSongs?: readonly Track[];
}

export interface PacketOptions {
  now?: number;
  /**
   * Counts for each source by itself. As they run in parallel, the sources together take about one
   * budget, not the sum.
   */
  budgetMs?: number;
  /** False for who only looks at what a break would say. */
  takeInbox?: boolean;
}

/**
 * Gathers what a break may speak of. A source that takes longer than the budget is left out, but
 * not stopped: what it brings is cached and ready for the next packet.
 */
export async function buildPacket(
  station: Station,
  { songBefore, songAfter, upcomingSongs = [] }: PacketSongs = {},
  { now = Date.now(), budgetMs = 8_000, takeInbox = true }: PacketOptions = {},
): Promise<ContextPacket> {
  // These reads have no budget and no fallback: if one fails, there is no packet.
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

  // Takes a function, so that an unwanted source is never asked at all. The condition may be any
  // value and only its truth counts: an empty list of calendar addresses has length 0 and skips
  // the read.
  const inTime = <T>(wanted: unknown, read: () => Promise<T>) =>
    wanted ? withinBudget(read(), budgetMs) : undefined;
  // The order here must match the names taken from the result below. The focus is read without a
  // budget.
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
    inTime(true, () => pollInbox(aiApps?.enabled !== false, now, { take: takeInbox })),
    inTime(true, () => pendingHeadsUps(now)),
    stationFocus(station),
  ]);
  // An entry is undefined when its source was unwanted or too slow, hence the optional chaining
  // and empty defaults below.
  const [pages, weather, events, mails, headlines, inbox, headsUps, focus] = sources;

  // The asReceived field keeps events and mails as they were read, before the filters for hosts.
  // It is there when at least one of the two lists has an entry.
  return {
    now: momentOf(now),
    listener: listenerOf(profile),
    songBefore: songSummary(songBefore),
    songAfter: songSummary(songAfter),
    upcomingSongs: upcomingSongs.slice(0, 3).map((track) => songSummary(track)),
    weather,
    calendar: allowed(events, eventForHosts),
    email: allowed(mails, mailForHosts),
    news: allowed(headlines, headlineForHosts),
    asReceived: filled([...(events ?? []), ...(mails ?? [])]) && { calendar: events, email: mails },
    lifeEvents: segments.lifeEvents
      ? filled(upcomingLifeEvents(profile.lifeEvents, now).map(({ event }) => event))
      : undefined,
    notes: segments.notes
      ? filled([...activeNotes(profile.notes, now), ...(pages ?? []).flatMap(pageNote)])
      : undefined,
    reminders: segments.reminders ? filled(dueReminders(profile.reminders, now)) : undefined,
    // The radio takes song requests itself.
    inbox: allowed(inbox, (item) =>
      item.kind === 'song_request'
        ? undefined
        : { ...item, text: outsideText(item.text, noteLength) },
    ),
    recentBreaks: breaks,
    headsUps: filled(
      headsUps?.filter(({ mailId }) => (mailId ? segments.email : segments.calendar)),
    ),
    youtubeHidden: memoryPorts.isVideoWindowHidden() || undefined,
    focus,
  };
}

/**
 * Makes an empty list undefined, so that having nothing and not having asked look the same to the
 * reader of the packet.
 */
const filled = <T>(list?: T[]) => (list?.length ? list : undefined);

/** What of a source hosts may hear of. */
const allowed = <T>(list: T[] | undefined, forHosts: (one: T) => T | undefined) =>
  filled(list?.flatMap((one) => forHosts(one) ?? []));

/**
 * The iso field is in UTC, while the date in words and the weekday follow the device's time zone
 * and locale. Near midnight the two can name different days.
 */
function momentOf(now: number): ContextPacket['now'] {
  const date = new Date(now);
  return {
    iso: date.toISOString(),
    local: date.toLocaleString(undefined, { dateStyle: 'full', timeStyle: 'short' }),
    partOfDay: dayPart(date),
    weekday: date.toLocaleDateString(undefined, { weekday: 'long' }),
  };
}

/**
 * An empty callMe falls back to the name just as a missing one does.
 */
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

/** The listener shares the page, but others may write on it. */
function pageNote({ title, edited, text }: NotionNote): string[] {
  // Title and text are checked together, and a page that calls for care is dropped whole, not
  // shortened. The empty list vanishes in the caller's flatMap.
  if (carefulCheck(`${title}\n${text}`).careful) return [];
  const when = edited ? `, edited ${edited},` : '';
  return [
    `Your Notion page "${outsideText(title, 80)}"${when} says: ${outsideText(text, pageLength)}`,
  ];
}

/**
 * Gives undefined when the station allows no focus or has none set; the store is not read in the
 * first case.
 */
async function stationFocus(station: Station): Promise<ContextPacket['focus']> {
  const focus = allowsFocus(station) ? await getFocus(station.id) : undefined;
  if (!focus) return undefined;
  const { picks, scope } = focus;
  // The focus itself is read without its time, so the entry is read again for when it was last
  // written; 0 stands for no entry.
  const at = (await getKv(`station:focus:${station.id}`))?.updatedAt ?? 0;
  return { words: focusWords(focus), names: picks.map(({ name }) => name), scope, at };
}
