/*
 * Lists the cache keys of the sources that are switched on, built with the same keys and key
 * functions the fetching modules export, so that both sides meet at one record.
 */
import type { ConnectionSettings, Place } from '@/core/db';
import { calendarLinkKey, googleCalendarKey } from './calendar';
import { gmailKey, imapKey } from './mail';
import { maxFeeds, newsKey } from './news';
import { type Units, weatherCacheKey } from './weather';

/**
 * Sources that are off arrive as false, undefined or an empty string and drop out.
 */
const given = (...keys: (string | false | undefined)[]) => keys.flatMap((key) => key || []);

/** Where the last value of each source is kept, and its status found. */
export const sourceCacheKeys = {
  calendar: (calendar: ConnectionSettings['calendar']): string[] => [
    ...given(calendar?.google && googleCalendarKey),
    ...(calendar?.icsUrls ?? []).map(calendarLinkKey),
  ],
  email: (email: ConnectionSettings['email']): string[] =>
    given(email?.gmail && gmailKey, email?.imap && imapKey),
  // Cut at the same limit as the fetching, so feeds beyond it get no key.
  news: (feeds: readonly string[]): string[] => feeds.slice(0, maxFeeds).map(newsKey),
  weather: (place: Place, units: Units): string[] => [weatherCacheKey(place, units)],
};
