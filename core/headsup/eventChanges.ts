import type { CalendarEvent, EventChange } from '@/core/server';
import { minuteMs } from '@/core/text';

const justStartedMs = 5 * minuteMs;
const aheadMs = 12 * 60 * minuteMs;

/** Whether a change of an event with this start is still worth a word. */
export const changeCounts = (start: number | undefined, now: number): boolean =>
  start !== undefined && start >= now - justStartedMs && start <= now + aheadMs;

/** A change as two readings of a calendar link show it. */
export type FoundChange = EventChange & {
  /** The id of the earlier version, where the start is part of the id. */
  previousId?: string;
};

/** A place as it is compared: calendars differ in how they write one. */
export const comparable = (text = '') => text.toLowerCase().replace(/\s+/g, ' ').trim();

/** Two readings mostly write a place alike, and a long calendar names thousands. */
const samePlace = (a?: string, b?: string) => a === b || comparable(a) === comparable(b);

const titleAndStart = ({ title, start }: CalendarEvent) => `${start} ${comparable(title)}`;

/**
 * What changed between two readings of a calendar link. Both look weeks ahead, to tell where a
 * missing event went; events from after `until` are no news.
 */
export function icsChanges(
  before: readonly CalendarEvent[],
  after: readonly CalendarEvent[],
  now: number,
  until = Number.POSITIVE_INFINITY,
): FoundChange[] {
  const old = new Map(before.map((event) => [event.id, event]));
  const ids = new Set(after.map(({ id }) => id));
  // Some calendars give their events a new id each time they are read.
  const renamed = new Map(
    after.filter(({ id }) => !old.has(id)).map((event) => [titleAndStart(event), event]),
  );
  const twins = new Map<CalendarEvent, CalendarEvent>();
  const missing = new Map<string, CalendarEvent[]>();
  for (const event of before) {
    const { id, uid = id, start } = event;
    if (ids.has(id) || start < now - justStartedMs) continue;
    const twin = renamed.get(titleAndStart(event));
    if (twin) twins.set(twin, event);
    else missing.set(uid, [...(missing.get(uid) ?? []), event]);
  }

  const changes = after.flatMap((event): FoundChange[] => {
    const twin = twins.get(event);
    const previous = old.get(event.id) ?? twin;
    if (previous) {
      const isSame =
        previous.start === event.start &&
        samePlace(previous.location, event.location) &&
        !previous.video === !event.video;
      return isSame ? [] : [{ ...event, ...(twin && { previousId: twin.id }) }];
    }
    const isNews = event.start <= until;
    // A series goes on for ever: its next occurrence is not where the missing one went.
    if (!isNews && event.recurrence) return [];
    const from = takeNearest(missing.get(event.uid ?? event.id), event.start);
    if (from) return [{ ...event, previousId: from.id }];
    return isNews ? [event] : [];
  });

  const gone = [...missing.values()]
    .flat()
    .filter(({ start }) => changeCounts(start, now))
    .sort((a, b) => a.start - b.start)
    .map(({ id, title, start }) => ({ id, title, start, cancelled: true }) as const);
  return [...changes, ...gone];
}

/** Of a series several occurrences may be missing. */
function takeNearest(missing: CalendarEvent[] = [], start: number): CalendarEvent | undefined {
  const distances = missing.map((event) => Math.abs(event.start - start));
  return missing.splice(distances.indexOf(Math.min(...distances)), 1)[0];
}

/** The events with the changes made, by start. */
export function applyEventChanges(
  events: readonly CalendarEvent[],
  changes: readonly EventChange[],
): CalendarEvent[] {
  const changed = new Set(changes.map(({ id }) => id));
  const current = changes.flatMap((change) => ('cancelled' in change ? [] : [change]));
  return [...events.filter(({ id }) => !changed.has(id)), ...current].sort(
    (a, b) => a.start - b.start,
  );
}
