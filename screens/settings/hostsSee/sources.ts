/*
 * Gathers what the radio hosts can draw on, with each source's connection, a preview, the stations
 * that use it and a link to change it. reportSources starts all sources in the table with the same
 * Asked, then adds title and icon to what each one found. Sources that have to wait for their
 * items get them through `read`: an empty list means there is nothing to show, undefined means the
 * time ran out, and that difference later decides the error text. Where a source has a fetch
 * status, it is looked up only after the reading has ended or run out of time.
 */
import type { IconName } from '@/components';
import type { AppSettings, ListenerProfile, SegmentKey, Station } from '@/core/db';
import {
  canFetchFeeds,
  currentWeather,
  eventForHosts,
  feedName,
  fetchCalendar,
  fetchEmail,
  fetchNews,
  googleCalendarKey,
  headlineForHosts,
  localeInfo,
  mailForHosts,
  newsRegion,
  newsSettings,
  notionNotes,
  pollInbox,
  safeText,
  sourceCacheKeys,
  weatherCacheKey,
  withinBudget,
} from '@/core/headsup';
import { activeNotes, dueReminders, upcomingLifeEvents } from '@/core/memory';
import { notionCacheKey, notionClient } from '@/core/server';
import {
  andList,
  capitalized,
  countNoun,
  emailPhrase,
  eventPhrase,
  outsideText,
  relativeTime,
  weatherSentence,
} from '@/core/text';
import { sourceFetchStatus } from './fetchStatus';

export interface SourceReport {
  id: string;
  icon: IconName;
  title: string;
  /**
   * False also when the source is turned off or lacks something it needs, such as a town for the
   * weather; `how` then says which.
   */
  connected: boolean;
  /** One line on how it stands. */
  how: string;
  /** The stations that use it, and the others. */
  on: string[];
  off: string[];
  /** What the hosts get now. */
  preview: { text: string; detail?: string }[];
  /**
   * Set, like `error`, from what sourceFetchStatus returns. Sources that don't ask it, such as
   * reminders, leave both out.
   */
  fetchedAt?: number;
  /** A finished sentence. */
  error?: string;
  note?: string;
  /**
   * `to` is a route inside the app, and it can change with the state: news leads to the sign-in
   * page when it can't read feeds otherwise.
   */
  setup: { label: string; to: string };
}

export interface Asked {
  /**
   * One moment for all sources, so that "due", "upcoming" and relative times in one report agree
   * with each other.
   */
  now: number;
  /** Read anew in place of what is kept. */
  fresh: boolean;
  /**
   * Only notion and aiApps look at this. News asks canFetchFeeds instead.
   */
  signedIn: boolean;
  settings: AppSettings;
  profile: ListenerProfile;
  stations: readonly Station[];
}

/** What it has read is missing when that didn't come in time. */
type Found = Omit<SourceReport, 'icon' | 'title' | 'preview'> &
  Partial<Pick<SourceReport, 'preview'>>;
/**
 * A source has to settle with a value: they run in one Promise.all, where a single rejection
 * rejects the whole report.
 */
type Source = (asked: Asked) => Promise<Found>;

/**
 * Fifteen seconds, in milliseconds. It bounds each reading by itself; as the sources run side by
 * side, the limits don't add up.
 */
export const readMs = 15_000;
const connectionsPage = '/settings/connections';
const aboutMePage = '/settings/about-me';
const noteLength = 160;

/** What a source gives in time. */
const read = async <Item>(
  wanted: unknown,
  ask: () => Promise<Item[]>,
): Promise<Item[] | undefined> => (wanted ? withinBudget(ask(), readMs) : []);

/**
 * Splits the station names into two lists, so that each station lands in exactly one of them. With
 * several segments a single one switched on is enough: a station with notes on and lifeEvents off
 * is in `on` for the life source.
 */
function stationsFor(stations: readonly Station[], ...segments: SegmentKey[]) {
  const uses = ({ segments: switches }: Station) => segments.some((segment) => switches[segment]);
  const names = (list: readonly Station[]) => list.map(({ name }) => name);
  return {
    on: names(stations.filter(uses)),
    off: names(stations.filter((station) => !uses(station))),
  };
}

/**
 * Drops whatever is falsy, so callers can write conditions in place: given('Gmail', undefined)
 * gives ['Gmail']. The 0 in the type is there for a `length && ...` that stops at zero.
 */
const given = (...names: (string | false | undefined | 0)[]) => names.flatMap((name) => name || []);

const calendar: Source = async ({ now, fresh, settings, stations }) => {
  const { google, icsUrls = [] } = settings.connections.calendar ?? {};
  const connected = Boolean(google || icsUrls.length);
  const events = await read(connected, () =>
    fetchCalendar(settings.connections.calendar, now, { fresh }),
  );
  // Stays the number 0 without links, which `given` leaves out of the sentence.
  const links = icsUrls.length && countNoun(icsUrls.length, 'calendar link');
  return {
    id: 'calendar',
    connected,
    how: andList(given(google && 'Google Calendar', links)) || 'Not connected',
    ...stationsFor(stations, 'calendar'),
    preview: events?.slice(0, 8).flatMap((event) => {
      // An event that yields nothing for the hosts is dropped by the empty list. The cut to 8
      // comes before that, so the preview can hold fewer than 8 even when more events follow.
      const told = eventForHosts(event);
      return told ? { text: eventPhrase(told, now), detail: told.location } : [];
    }),
    ...(await sourceFetchStatus(sourceCacheKeys.calendar(settings.connections.calendar), (key) =>
      key === googleCalendarKey ? 'Google Calendar' : feedName(addressOf(key)),
    )),
    note: connected
      ? 'The next 36 hours. The hosts bring up what is soonest first. Holiday and other calendars you only subscribe to are mentioned, never turned into to-dos.'
      : undefined,
    setup: { label: connected ? 'Change' : 'Connect', to: connectionsPage },
  };
};

/** The address that a source's key ends with. */
const addressOf = (key: string) => key.slice(key.indexOf('http'));

const email: Source = async ({ fresh, settings, stations }) => {
  // Gmail and a mailbox can both be set. Either one is enough to count as connected, and `how`
  // then names those that are there.
  const { gmail, imap } = settings.connections.email ?? {};
  const connected = Boolean(gmail || imap);
  const messages = await read(connected, () => fetchEmail(settings.connections.email, { fresh }));
  return {
    id: 'email',
    connected,
    how:
      capitalized(andList(given(gmail && 'Gmail', imap && 'your mailbox (IMAP)'))) ||
      'Not connected',
    ...stationsFor(stations, 'email'),
    preview: messages?.slice(0, 6).flatMap((message) => {
      // As with the calendar, the first 6 are taken before messages with nothing to tell are left
      // out, so fewer may remain.
      const told = mailForHosts(message);
      if (!told) return [];
      return {
        text: capitalized(emailPhrase(told)),
        detail: told.important ? 'Marked important' : undefined,
      };
    }),
    ...(await sourceFetchStatus(sourceCacheKeys.email(settings.connections.email), (key) =>
      key.endsWith('gmail') ? 'Gmail' : 'Mailbox',
    )),
    note: connected
      ? 'Unread mail: who wrote and what it is about. A message is read when it matters or when you ask on a call-in; links and addresses never are.'
      : undefined,
    setup: { label: connected ? 'Change' : 'Connect', to: connectionsPage },
  };
};

const news: Source = async ({ fresh, settings, profile, stations }) => {
  const place = { place: profile.location, ...localeInfo() };
  // `feeds` is used for the reading, the names and the cache keys alike, so the status below
  // belongs to the very feeds that were asked for.
  const { enabled, region, custom, feeds } = newsSettings(settings.connections.news, place);
  // A browser can't read the region's own feeds without a server.
  const needsSignIn = !custom && !canFetchFeeds();
  // Turned on without a single feed still counts as not connected, and then nothing is fetched.
  const connected = enabled && feeds.length > 0 && !needsSignIn;
  const headlines = await read(connected, () => fetchNews(feeds, { fresh }));
  const names = andList(feeds.map(feedName));
  // A station's own feeds count only while its news segment is on. They are just named in the
  // note; the headlines above come from the general feeds.
  const withOwn = stations.filter(({ segments, newsFeeds }) => segments.news && newsFeeds.length);
  // One station gives "Jazz uses its own feeds.", two give "Jazz and Rock use their own feeds."
  // The sign-in note goes before this one when both would apply.
  const ownFeeds =
    withOwn.length > 0
      ? `${andList(withOwn.map(({ name }) => name))} ${withOwn.length === 1 ? 'uses its' : 'use their'} own feeds.`
      : undefined;
  return {
    id: 'news',
    connected,
    how: !enabled
      ? 'Turned off'
      : custom
        ? `Your feeds: ${names}`
        : `Top stories for ${newsRegion(region)?.label ?? 'World'}: ${names}`,
    ...stationsFor(stations, 'news'),
    preview: headlines?.slice(0, 10).flatMap((headline) => {
      const told = headlineForHosts(headline);
      return told ? { text: told.title, detail: told.source } : [];
    }),
    ...(await sourceFetchStatus(sourceCacheKeys.news(feeds), (key) => feedName(addressOf(key)))),
    note: needsSignIn
      ? 'A web browser cannot read news feeds by itself. Sign in and your Tembrel server fetches the headlines for you (the phone apps read them directly).'
      : ownFeeds,
    setup: needsSignIn
      ? { label: 'Sign in', to: '/sign-in' }
      : { label: 'Change', to: `${connectionsPage}?show=news` },
  };
};

const weather: Source = async ({ now, settings, profile, stations }) => {
  // Weather is on unless it was expressly turned off: a missing setting counts as on.
  const enabled = settings.connections.weather?.enabled !== false;
  const { location, units } = profile;
  const connected = enabled && location !== undefined;
  // Turns the one sentence into a list of one, or an empty list when there is no weather to tell,
  // so that it fits `read`. An empty list is an answer and raises no complaint about slowness. The
  // test of `location` repeats what `connected` already knows, because TypeScript can't see that
  // inside the callback.
  const found = await read(connected, async () =>
    given(location && (await currentWeather(location, units, now).then(sentence))),
  );
  const place = location
    ? `${location.name || 'Your place'}, from Open-Meteo`
    : 'Add your town in About me';
  // Without a location there is no cache key to look up, and the button leads to About me, where
  // the town is entered, instead of the connections page.
  return {
    id: 'weather',
    connected,
    how: enabled ? place : 'Turned off',
    ...stationsFor(stations, 'weather'),
    preview: found?.map((text) => ({ text })),
    ...(await sourceFetchStatus(
      location ? [weatherCacheKey(location, units)] : [],
      () => 'Open-Meteo',
    )),
    setup: location
      ? { label: 'Change', to: connectionsPage }
      : { label: 'Add your town', to: aboutMePage },
  };
};

/**
 * Passes a missing reading on as undefined, which `given` then drops.
 */
const sentence = (found: Parameters<typeof weatherSentence>[0] | undefined) =>
  found && weatherSentence(found);

/**
 * Works on the profile alone and waits for nothing, so its preview is always a list and can't run
 * out of time. `how` counts all saved reminders, while the preview holds just those that
 * dueReminders picks for `now`.
 */
const reminders: Source = async ({ now, profile, stations }) => ({
  id: 'reminders',
  connected: true,
  how: `${profile.reminders.length} saved in About me`,
  ...stationsFor(stations, 'reminders'),
  preview: dueReminders(profile.reminders, now).map(({ text, at }) => ({
    text,
    detail: relativeTime(at, now),
  })),
  note: 'A reminder airs in the 3 hours before it is due.',
  setup: { label: 'Edit', to: aboutMePage },
});

/**
 * Joins two parts of the profile that stations switch separately, life events and notes. A station
 * with either one on is listed as using this source.
 */
const life: Source = async ({ now, profile, stations }) => {
  const events = countNoun(profile.lifeEvents.length, 'life event');
  return {
    id: 'life',
    connected: true,
    how: `${events} and ${countNoun(profile.notes.length, 'note')} in About me`,
    ...stationsFor(stations, 'lifeEvents', 'notes'),
    preview: [
      ...upcomingLifeEvents(profile.lifeEvents, now).map(({ event, when }) => ({
        text: event.title,
        detail: when,
      })),
      ...activeNotes(profile.notes, now).map((text) => ({ text, detail: 'Note' })),
    ],
    note: 'Birthdays and anniversaries from a day before to a week ahead.',
    setup: { label: 'Edit', to: aboutMePage },
  };
};

/**
 * Needs both a signed-in listener and a stored connection; a connection left in the settings
 * doesn't count after signing out.
 */
const notion: Source = async ({ now, fresh, signedIn, settings, stations }) => {
  const connected = signedIn && settings.connections.notion?.connected === true;
  // Asked side by side, so a slow answer costs at most one limit of 15 seconds instead of two.
  // They can fail to arrive independently: the notes may be there while the status is missing.
  const [status, notes] = await Promise.all([
    connected ? withinBudget(notionClient.status(), readMs) : undefined,
    read(connected, () => notionNotes(now, { fresh })),
  ]);
  const pages = andList(status?.settings?.read?.map(({ title }) => title) ?? []);
  // The order of the tests matters. `status` is undefined when signed out, when not connected and
  // when it came too late, so the first two must be ruled out before a missing status can be shown
  // as plain "Connected".
  const how = () => {
    if (!signedIn) return 'Sign in to connect Notion';
    if (!connected) return 'Not connected';
    if (!status) return 'Connected';
    return pages ? `Your pages: ${pages}` : 'Connected, no pages picked to read yet';
  };
  return {
    id: 'notion',
    connected,
    how: how(),
    ...stationsFor(stations, 'notes'),
    preview: notes?.flatMap(({ title, text, edited }) => {
      // Cut to noteLength, 160. A note of which nothing is left is dropped instead of showing an
      // empty line.
      const told = safeText(text, noteLength);
      return told ? { text: told, detail: edited ? `${title}, edited ${edited}` : title } : [];
    }),
    ...(connected && (await sourceFetchStatus([notionCacheKey], () => 'Notion'))),
    note: connected
      ? 'Open to-dos, headings and recent changes from the pages you picked, with your notes.'
      : undefined,
    setup: signedIn
      ? { label: connected ? 'Change' : 'Connect', to: `${connectionsPage}?show=notion` }
      : { label: 'Sign in', to: '/sign-in' },
  };
};

const aiApps: Source = async ({ now, signedIn, settings, stations }) => {
  const enabled = settings.connections.aiApps?.enabled !== false;
  // Asked for even when turned off or signed out; the switch goes along as an argument, and
  // pollInbox decides what to give.
  const items = await read(true, () => pollInbox(enabled, now, { take: false }));
  const names = stations.map(({ name }) => name);
  const how = signedIn
    ? 'Notes and segments your AI apps send'
    : 'Sign in to connect ChatGPT, Claude and others';
  // No station segment governs this source, so its one switch moves all stations together: each is
  // in `on`, or each is in `off`.
  return {
    id: 'aiApps',
    connected: enabled && signedIn,
    how: enabled ? how : 'Turned off',
    on: enabled ? names : [],
    off: enabled ? [] : names,
    preview: items
      ?.filter(({ kind }) => kind !== 'song_request')
      .map(({ kind, text }) => ({
        text: outsideText(text, noteLength),
        detail: kind === 'segment' ? 'Segment to air' : 'Note',
      })),
    note: 'Each note airs once, in the next break.',
    setup: signedIn
      ? { label: 'Manage', to: `${connectionsPage}?show=ai-apps` }
      : { label: 'Sign in', to: '/sign-in' },
  };
};

/**
 * The order here is the order of the report, since Promise.all keeps it whichever source answers
 * first. A new source needs a row here to be run at all.
 */
const sources: readonly [title: string, icon: IconName, Source][] = [
  ['Calendar', 'calendar', calendar],
  ['Email', 'mail', email],
  ['News', 'newspaper', news],
  ['Weather', 'cloud-sun', weather],
  ['Reminders', 'alarm', reminders],
  ['Life events and notes', 'party-popper', life],
  ['Notion', 'note', notion],
  ['AI apps', 'sparkles', aiApps],
];

/** All at once: eight slow ones one after the other would take minutes. */
export const reportSources = (asked: Asked): Promise<SourceReport[]> =>
  Promise.all(
    sources.map(async ([title, icon, source]) => {
      // Taken out of the rest because both are settled anew below.
      const { preview, error, ...found } = await source(asked);
      // A source's own error goes first. Otherwise a missing preview means that the reading ran
      // past its limit: weather that needs 20 seconds gives undefined at 15 and gets this
      // sentence, while an empty list gets none.
      const problem = error ?? (preview ? undefined : 'It took too long to answer.');
      return { title, icon, ...found, preview: preview ?? [], error: problem };
    }),
  );
