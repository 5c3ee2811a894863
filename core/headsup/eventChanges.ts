import type { CalendarEvent, EventChange } from '@/core/server';
import { relativeTime } from '@/core/text';
import {
  atTime,
  attendeeNames,
  durationWords,
  firstWord,
  heardTime,
  otherAttendees,
} from './phrases';
import { type HeadsUp, makeHeadsUp } from './store';

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;
const justStartedMs = 5 * minuteMs;
const aheadMs = 12 * hourMs;
const soonMs = 2 * hourMs;
const verySoonMs = 15 * minuteMs;

/** Whether a change of an event with this start is still worth a word. */
export const changeCounts = (start: number | undefined, now: number): boolean =>
  start !== undefined && start >= now - justStartedMs && start <= now + aheadMs;

/** A change as two readings of a calendar link show it. */
export type FoundChange = EventChange & {
  /** The id of the earlier version, where the start is part of the id. */
  previousId?: string;
};

const comparable = (text = '') => text.toLowerCase().replace(/\s+/g, ' ').trim();

/**
 * What changed between two readings of a calendar link. The later one may look further ahead than
 * the earlier did: events from after `until` are no news, but tell where a missing one went.
 */
export function icsChanges(
  before: readonly CalendarEvent[],
  after: readonly CalendarEvent[],
  now: number,
  until = Number.POSITIVE_INFINITY,
): FoundChange[] {
  const old = new Map(before.map((event) => [event.id, event]));
  const ids = new Set(after.map(({ id }) => id));
  const missing = before.filter(({ id, start }) => !ids.has(id) && start >= now - justStartedMs);

  const changes = after.flatMap((event): FoundChange[] => {
    const previous = old.get(event.id);
    if (previous) {
      const isSame =
        previous.start === event.start &&
        comparable(previous.location) === comparable(event.location) &&
        !previous.video === !event.video;
      return isSame ? [] : [event];
    }
    const isNews = event.start <= until;
    // A series goes on for ever: its next occurrence is not where the missing one went.
    if (!isNews && event.recurrence) return [];
    const from = missing.findIndex(({ uid }) => uid !== undefined && uid === event.uid);
    const [moved] = from >= 0 ? missing.splice(from, 1) : [];
    if (moved) return [{ ...event, previousId: moved.id }];
    return isNews ? [event] : [];
  });

  const gone = missing
    .filter(({ start }) => changeCounts(start, now))
    .map(({ id, title, start }) => ({ id, title, start, cancelled: true }) as const);
  return [...changes, ...gone];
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

/** Lower-case first names of the people the listener still meets today. */
export function peopleMetToday(events: readonly CalendarEvent[], now: number): string[] {
  const midnight = new Date(now).setHours(24, 0, 0, 0);
  const morning = new Date(now).setHours(0, 0, 0, 0);
  const names = events
    .filter(({ start, end = start + hourMs }) => start >= morning && start < midnight && end > now)
    .flatMap((event) => [
      ...otherAttendees(event).map(({ name }) => name),
      ...(event.organizer && !event.organizerSelf ? [event.organizer] : []),
    ])
    .map((name) => firstWord(name).toLowerCase())
    .filter((name) => name.length > 1);
  return [...new Set(names)];
}

/** The heads-ups that changed events are worth. */
export function calendarChanges(
  known: readonly CalendarEvent[],
  changes: readonly FoundChange[],
  now: number,
): HeadsUp[] {
  return changes.flatMap((change) => {
    const previous = known.find(({ id }) => id === (change.previousId ?? change.id));
    if ('cancelled' in change) return cancelled(change, previous, now) ?? [];
    if (change.allDay) return [];
    return (previous ? changed(change, previous, now) : added(change, now)) ?? [];
  });
}

function cancelled(
  change: Extract<FoundChange, { cancelled: true }>,
  previous: CalendarEvent | undefined,
  now: number,
): HeadsUp | undefined {
  const { start, title } = previous ?? change;
  if (change.declinedByMe || previous?.organizerSelf || previous?.allDay) return undefined;
  if (!title || start === undefined || !changeCounts(start, now)) return undefined;
  const isSoon = start - now <= soonMs;
  const names = previous && attendeeNames(previous);
  return makeHeadsUp({
    id: `cancelled:${change.id}`,
    kind: 'cancelled',
    title,
    fact: [
      `"${title}" ${atTime(start, now)} was cancelled.`,
      ...(names ? [`It was with ${names}.`] : []),
      ...(previous?.organizer ? [`${previous.organizer} organized it.`] : []),
    ].join(' '),
    why: isSoon
      ? `Cancelled ${durationWords(start - now)} before it starts`
      : 'Cancelled, later today',
    major: isSoon,
    at: now,
    eventId: change.id,
    start,
  });
}

const needsAnswer = 'An invitation for something soon needs an answer';

const invitation = ({ title, organizer, start }: CalendarEvent, now: number) =>
  `${organizer || 'Someone'} invited you to "${title}" ${atTime(start, now)}, and you have not answered yet.`;

function added(event: CalendarEvent, now: number): HeadsUp | undefined {
  const { id, title, start } = event;
  if (!changeCounts(start, now) || event.organizerSelf) return undefined;
  const names = attendeeNames(event);
  const isInvitation = event.invitation === true;
  return makeHeadsUp({
    id: `${isInvitation ? 'invite' : 'new'}:${id}`,
    kind: isInvitation ? 'invite' : 'new',
    title,
    fact: isInvitation
      ? invitation(event, now)
      : `"${title}"${names && ` with ${names}`} was just added to your calendar, ${atTime(start, now)}.`,
    why: isInvitation ? needsAnswer : `Added last minute, starts ${relativeTime(start, now)}`,
    major: start - now <= verySoonMs,
    at: now,
    eventId: id,
    start,
  });
}

function changed(event: CalendarEvent, previous: CalendarEvent, now: number): HeadsUp | undefined {
  if (!changeCounts(event.start, now) && !changeCounts(previous.start, now)) return undefined;
  const { id, title, start, organizer } = event;
  let kind: HeadsUp['kind'] = 'changed';
  const sentences: string[] = [];
  const marks: string[] = [];
  const note = (mark: string, sentence: string) => {
    marks.push(mark);
    sentences.push(sentence);
  };

  const place = comparable(event.location);
  if (!event.organizerSelf && Math.abs(start - previous.start) >= minuteMs) {
    kind = 'moved';
    const [from, to] = [previous.start, start].map((time) =>
      heardTime(time, now).replace(/^on /, ''),
    );
    note(`t${start}`, `"${title}" moved from ${from} to ${to}.`);
  }
  if (!event.organizerSelf && place && place !== comparable(previous.location)) {
    kind = 'moved';
    const instead = previous.location ? `, not ${previous.location}` : '';
    note(`p${place}`, `"${title}" is now at ${event.location}${instead}.`);
  }
  if (event.video && !previous.video)
    note('v', `"${title}" now has a ${event.video.provider} link.`);
  for (const name of newlyDeclined(event, previous).slice(0, 2))
    note(`d${name}`, `${name} declined "${title}".`);
  if (organizer && previous.organizer && organizer !== previous.organizer)
    note(`o${organizer}`, `"${title}" is now organized by ${organizer}.`);
  if (event.invitation && !previous.invitation && marks.length === 0) {
    kind = 'invite';
    note('i', invitation(event, now));
  }
  if (marks.length === 0) return undefined;

  const earlier = Math.min(start, previous.start);
  const isMoved = kind === 'moved';
  const major = (isMoved && earlier - now <= soonMs) || start - now <= verySoonMs;
  const why = isMoved
    ? `Moved${major ? `, and it was or is within ${durationWords(earlier - now)}` : ''}`
    : `Changed${major ? ', and it starts very soon' : ''}`;
  return makeHeadsUp({
    id: `${kind}:${id}:${marks.join('|')}`,
    kind,
    title,
    fact: sentences.join(' '),
    why: kind === 'invite' ? needsAnswer : why,
    major,
    at: now,
    eventId: id,
    start,
  });
}

function newlyDeclined(event: CalendarEvent, previous: CalendarEvent): string[] {
  const answers = new Map(previous.attendees?.map(({ name, status }) => [name, status]));
  return (event.attendees ?? [])
    .filter(({ name, self, status }) => {
      const before = answers.get(name);
      return !self && status === 'declined' && before !== undefined && before !== 'declined';
    })
    .map(({ name }) => name);
}
