/*
 * Finds events in the listener's calendar links, working from the texts kept in the key-value
 * store and not from the network. Both the search by id and the search by words parse those texts
 * anew on each call, within a window around the present, and then filter. A separate step shapes
 * an event for a brain.
 */
import { longDateTime } from '@/core/brains';
import { type ConnectionSettings, getKv } from '@/core/db';
import { type CalendarEvent, calendarLinkKey, readIcs } from '@/core/headsup';
import { dayMs } from '@/core/text';

/**
 * Applies in both directions, so an event 31 days off is not found even by its exact id.
 */
const reachMs = 30 * dayMs;
const resultsAtMost = 10;

/** The calendar links' texts as they were last read. */
export async function icsTexts({ calendar }: ConnectionSettings): Promise<string[]> {
  // A link whose text was not stored yet is dropped without an error.
  const records = await Promise.all(
    (calendar?.icsUrls ?? []).map((url) => getKv(calendarLinkKey(url))),
  );
  return records.flatMap((record) => (typeof record?.value === 'string' ? [record.value] : []));
}

/** An event as a brain reads it; JSON leaves out what is missing. */
export function eventForTool(event: CalendarEvent) {
  // `||` turns false and empty strings into undefined, which JSON then omits. `end` is compared
  // with undefined instead, as it is a number.
  const { id, title, start, end, allDay, location, description, organizer } = event;
  const { attendees, recurrence, video } = event;
  return {
    id,
    title,
    start: longDateTime(start),
    end: end === undefined ? undefined : longDateTime(end),
    allDay: allDay || undefined,
    location: location || undefined,
    description: description || undefined,
    organizer: organizer || undefined,
    attendees: attendees?.length ? attendees : undefined,
    recurrence: recurrence || undefined,
    video: video?.provider,
  };
}

async function linkEvents(connections: ConnectionSettings): Promise<CalendarEvent[]> {
  const now = Date.now();
  const texts = await icsTexts(connections);
  const read = (text: string) => readIcs(text, now - reachMs, now + reachMs);
  return (await Promise.all(texts.map(read))).flat();
}

/** One event of the listener's calendar links. */
export async function findLinkEvent(connections: ConnectionSettings, id: string) {
  return (await linkEvents(connections)).find((event) => event.id === id);
}

/** The events of the calendar links that hold any of the words. */
export async function searchLinkEvents(connections: ConnectionSettings, query: string) {
  // One-letter words are dropped. If no word is left, `some` is false for each event and the
  // result is empty.
  const words = query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length >= 2);
  return (await linkEvents(connections))
    .filter(({ title, description, location, organizer, attendees = [] }) => {
      const names = attendees.map(({ name }) => name);
      // Missing fields join as empty text. Words match inside others, so "art" finds "Party".
      const text = [title, description, location, organizer, ...names].join(' ').toLowerCase();
      return words.some((word) => text.includes(word));
    })
    .slice(0, resultsAtMost);
}
