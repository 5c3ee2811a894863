// The server gives events, mail and notes in the form that every source of the listener's day has.
export type { CalendarEvent, EmailMessage, InboxItem, NamedLink } from '@/core/server';
export { cachedFetch, sourceStatus, withinBudget } from './cachedFetch';
export { calendarLinkKey, fetchCalendar, forgetCalendarLink, googleCalendarKey } from './calendar';
export { type Headline, parseFeed } from './feed';
export { eventForHosts, headlineForHosts, mailForHosts, safeText } from './forHosts';
export { readIcs } from './ics/readIcs';
export { markInboxUsed, pollInbox } from './inbox';
export { fetchEmail } from './mail';
export { fetchNews, maxFeeds } from './news';
export { feedName, type NewsFeed, newsRegion, newsRegions } from './newsRegions';
export { type NewsSettings, newsSettings, stationFeeds } from './newsSettings';
export { notionNotes } from './notionNotes';
export { locateMe, searchPlaces } from './places';
export { headsupPorts } from './ports';
export { canFetchFeeds, fetchFeedText } from './readSource';
export { localeInfo } from './regionGuess';
export { sourceCacheKeys } from './sourceKeys';
export { headsUpLine } from './spokenLine';
export {
  addHeadsUps,
  claimHeadsUp,
  type HeadsUp,
  listHeadsUps,
  makeHeadsUp,
  markHeadsUpsAired,
  pendingHeadsUps,
  releaseHeadsUp,
  snoozeLastHeadsUp,
} from './store';
export { headsUpTiming } from './timing';
export { headsUpWatch } from './watch';
export {
  currentWeather,
  readForecast,
  type Weather,
  weatherCacheKey,
  weatherWords,
} from './weather';
