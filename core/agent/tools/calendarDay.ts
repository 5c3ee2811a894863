/*
 * Answers what is on one day by reading the Google calendar and the linked feeds side by side and
 * merging their events. The requested day becomes an offset from today, then a span from midnight
 * to midnight that both filters the events and limits what is read from the feeds. Each source
 * also reports what it could not read, so an empty day is told apart from a failed lookup.
 */
import { longDateTime } from '@/core/brains';
import type { ConnectionSettings } from '@/core/db';
import {
  type CalendarEvent,
  fetchCalendar,
  readIcs,
  sourceStatus,
  withinBudget,
} from '@/core/headsup';
import { dayOffset, icsTexts } from '@/core/research';
import { dayMs, dayWords, outsideText } from '@/core/text';
import { googleCalendarEvents, googleEventsKey } from '../actions';
import { refusal, type Tool } from '../types';
import { argText } from '../words';
import { calendarReadable, whileLookingUp } from './lookupTools';

const daysAhead = 13;
/**
 * Cuts the list after sorting, so the earliest events are kept; the `what` line still counts them
 * all.
 */
const eventsAtMost = 20;
/** Longer than this the listener doesn't wait for a calendar link; the text read before serves. */
const linkPatienceMs = 6_000;

/** Counted from today; a calendar looks further ahead than a forecast. */
function dayAhead(day: string): number | undefined {
  const offset = dayOffset(day);
  if (offset !== undefined || !/^\d{4}-\d\d-\d\d$/.test(day)) return offset;
  const noon = new Date().setHours(12, 0, 0, 0);
  // Noon to noon, rounded: from March 3 to March 12 across a spring clock change is an hour short
  // of nine days, and still gives 9.
  return Math.round((new Date(`${day}T12:00`).getTime() - noon) / dayMs);
}

interface Calendars {
  events: CalendarEvent[];
  /** The calendars that could not be read. */
  missing: string[];
}

async function googleEvents(): Promise<Calendars> {
  const events = await googleCalendarEvents().catch(() => []);
  // An empty list could mean a free calendar or a failed request. The recorded fetch time tells
  // them apart, and it has to be read after the request.
  const wasRead = (await sourceStatus(googleEventsKey)).fetchedAt !== undefined;
  return { events, missing: wasRead ? [] : ['Google Calendar'] };
}

async function linkEvents(
  connections: ConnectionSettings,
  from: number,
  to: number,
): Promise<Calendars> {
  const { icsUrls = [] } = connections.calendar ?? {};
  await withinBudget(fetchCalendar({ icsUrls }), linkPatienceMs);
  // Read after the wait, whether or not the fetch finished in time. With three links and two
  // texts, one feed is reported as missing; the slice serves only to count, not to tell which one.
  const texts = await icsTexts(connections);
  const events = await Promise.all(texts.map((text) => readIcs(text, from, to)));
  return {
    events: events.flat(),
    missing: icsUrls.slice(texts.length).map(() => 'a calendar feed'),
  };
}

/**
 * Empty fields become undefined and so drop out of the JSON. An organizer is given only when it is
 * known to be someone else.
 */
const eventLine = (event: CalendarEvent) => ({
  id: event.id,
  title: outsideText(event.title),
  ...(event.allDay
    ? { allDay: true }
    : { start: longDateTime(event.start), end: event.end && longDateTime(event.end) }),
  location: outsideText(event.location) || undefined,
  organizer: event.organizerSelf === false ? outsideText(event.organizer) || undefined : undefined,
});

export const calendarDay: Tool = {
  name: 'calendar_day',
  title: 'See a day on the calendar',
  group: 'Calendar',
  kind: 'read',
  core: true,
  keywords:
    'today tomorrow monday tuesday wednesday thursday friday saturday sunday week busy free schedule agenda'.split(
      ' ',
    ),
  description:
    'Every event on one day of the listener\'s calendar (today up to 13 days ahead), in time order, for "what\'s on Friday?". When your facts already list that day as complete, answer from them instead.',
  parameters: {
    type: 'object',
    properties: {
      day: { type: 'string', description: '"today", "tomorrow", a weekday or YYYY-MM-DD' },
    },
    required: ['day'],
  },
  available: whileLookingUp(calendarReadable),
  async run(args, { env: { connections } }) {
    const offset = dayAhead(argText(args.day, 10));
    if (offset === undefined || offset < 0 || offset > daysAhead) {
      return refusal('Give a day from today up to 13 days ahead.', 'Calendar day (which day?)');
    }
    // By the calendar: the days on which the clocks change have 23 and 25 hours.
    const midnight = (day: number) => {
      const date = new Date();
      // The Date constructor carries a day past the end of the month into the next one.
      return new Date(date.getFullYear(), date.getMonth(), date.getDate() + day).getTime();
    };
    const [from, to] = [midnight(offset), midnight(offset + 1)];
    const hasGoogle = connections.calendar?.google === true;
    const hasLinks = Boolean(connections.calendar?.icsUrls?.length);
    const calendars = await Promise.all([
      ...(hasGoogle ? [googleEvents()] : []),
      ...(hasLinks ? [linkEvents(connections, from, to)] : []),
    ]);

    // Offsets 0 and 1 have their own words; a higher one finds nothing in the array and gets the
    // date.
    const label = ['today', 'tomorrow'][offset] ?? dayWords(from);
    const missing = calendars.flatMap((calendar) => calendar.missing);
    // Keeps whatever overlaps the day: an event from 23:00 to 1:00 shows on both days, one that
    // ends exactly at midnight only on the first. Without an end it counts as one millisecond
    // long, so a start at midnight is still included.
    const events = calendars
      .flatMap((calendar) => calendar.events)
      .filter(({ start, end = start + 1 }) => start < to && end > from)
      .sort((a, b) => a.start - b.start);
    // If some events were found, the answer goes out and lists the unread calendars beside them.
    // Only with no events at all does an unread calendar make it a refusal.
    if (events.length === 0 && (missing.length > 0 || calendars.length === 0)) {
      const error = `The calendar could not be read just now, so nobody knows what is on ${label}. Say so.`;
      return refusal(error, `Calendar: ${label} (did not work)`);
    }
    return {
      ok: true,
      content: {
        day: label,
        events: events.slice(0, eventsAtMost).map(eventLine),
        ...(missing.length > 0 && { not_read: missing }),
      },
      what: `Calendar: ${label} (${events.length} events)`,
    };
  },
};
