import { type ConnectionSettings, db, deleteKv } from '@/core/db';
import { type CalendarEvent, googleApi } from '@/core/server';
import { hourMs, minuteMs } from '@/core/text';
import { cachedFetch, forgetStatus } from './cachedFetch';
import { readIcs } from './ics/readIcs';
import { fetchFeedText, fromServer } from './readSource';

const googleMaxAgeMs = 10 * minuteMs;
const linkMaxAgeMs = 30 * minuteMs;
const maxEvents = 8;

/** How far the hosts look ahead. */
export const calendarAheadMs = 36 * hourMs;

export const googleCalendarKey = 'calendar:google';
export const calendarLinkKey = (link: string): string => `calendar:ics:${link}`;

/**
 * The text of a calendar link. A sign-in page in its place must fail, and so must half a calendar:
 * they would read as one without events, and the hosts would tell that the whole day is cancelled.
 */
export async function readCalendarLink(link: string): Promise<string> {
  const text = await fetchFeedText(link);
  if (!text.includes('BEGIN:VCALENDAR')) throw new Error('That link does not give a calendar');
  if (!text.includes('END:VCALENDAR')) throw new Error('The calendar did not arrive whole');
  return text;
}

/** Takes a calendar's text along with its link: the link is a secret, and so is what it gave. */
export async function forgetCalendarLink(link: string): Promise<void> {
  forgetStatus(calendarLinkKey(link));
  await deleteKv(calendarLinkKey(link));
}

/** Does the same for links that were removed on another device, or while they were being read. */
export async function forgetRemovedLinks(calendar: ConnectionSettings['calendar']): Promise<void> {
  const kept = new Set((calendar?.icsUrls ?? []).map(calendarLinkKey));
  const stored = await db.kv.where('id').startsWith(calendarLinkKey('')).primaryKeys();
  await db.kv.bulkDelete(stored.filter((key) => !kept.has(key)));
}

/** The events of a calendar link from an hour back on. */
const parseUpcoming = (text: string, now: number): Promise<CalendarEvent[]> =>
  readIcs(text, now - hourMs, now + calendarAheadMs);

/** What is to come at a moment, which may lie ahead: breaks are written before they air. */
export async function fetchCalendar(
  calendar: ConnectionSettings['calendar'],
  now = Date.now(),
  { fresh = false } = {},
): Promise<CalendarEvent[]> {
  const google = calendar?.google
    ? cachedFetch(
        googleCalendarKey,
        fresh ? 0 : googleMaxAgeMs,
        async () => (await fromServer(() => googleApi.calendar())).events,
      ).then(({ value = [] }) => value)
    : [];
  const links = (calendar?.icsUrls ?? []).map(async (link) => {
    const age = fresh ? 0 : linkMaxAgeMs;
    const { value } = await cachedFetch(calendarLinkKey(link), age, () => readCalendarLink(link));
    return value ? parseUpcoming(value, now) : [];
  });
  const events = (await Promise.all([google, ...links])).flat();
  const seen = new Set<string>();
  return events
    .filter(({ title, start, end = start + hourMs }) => {
      if (end <= now || start >= now + calendarAheadMs) return false;
      const key = `${start} ${title.toLowerCase()}`;
      return !seen.has(key) && seen.add(key);
    })
    .sort((a, b) => a.start - b.start)
    .slice(0, maxEvents);
}
