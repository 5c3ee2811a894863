// The server gives events, mail and notes in the form that every source of the listener's day has.
export type {
  Attendance,
  Attendee,
  CalendarEvent,
  EmailMessage,
  InboxItem,
  NamedLink,
  VideoLink,
} from '@/core/server';
export { peopleMetToday } from './attendees';
export {
  type CachedValue,
  cachedFetch,
  type SourceStatus,
  sourceStatus,
  withinBudget,
} from './cachedFetch';
export { calendarLinkKey, fetchCalendar, forgetCalendarLink, googleCalendarKey } from './calendar';
export { type CleanText, cleanDescription, cutOnWord, decodeEntities } from './description';
export { type Headline, parseFeed } from './feed';
export { eventForHosts, headlineForHosts, mailForHosts, safeText } from './forHosts';
export { readIcs } from './ics/readIcs';
export { expandRecurrence, recurrenceWords } from './ics/recurrence';
export { markInboxUsed, pollInbox } from './inbox';
export { fetchEmail } from './mail';
export { findMeetingLink } from './meetingLinks';
export { fetchNews, maxFeeds } from './news';
export { feedName, type NewsFeed, type NewsRegion, newsRegion, newsRegions } from './newsRegions';
export { type NewsSettings, newsSettings, stationFeeds } from './newsSettings';
export { notionNotes } from './notionNotes';
export { type FoundPlace, locateMe, searchPlaces } from './places';
export { headsupPorts, type KnownItem } from './ports';
export { canFetchFeeds, fetchFeedText } from './readSource';
export {
  guessNewsRegion,
  type LocaleInfo,
  localeInfo,
  regionFromTimeZone,
} from './regionGuess';
export { sourceCacheKeys } from './sourceKeys';
export { headsUpLine } from './spokenLine';
export {
  addHeadsUps,
  claimHeadsUp,
  countHeadsUpNote,
  type HeadsUp,
  listHeadsUps,
  makeHeadsUp,
  markHeadsUpsAired,
  patchHeadsUp,
  pendingHeadsUps,
  releaseHeadsUp,
  snoozeLastHeadsUp,
} from './store';
export { headsUpTiming } from './timing';
export { type HeadsUpHooks, HeadsUpWatch, headsUpWatch, type WatchStatus } from './watch';
export {
  currentWeather,
  fetchWeather,
  readForecast,
  type Units,
  type Weather,
  weatherCacheKey,
  weatherWords,
} from './weather';
