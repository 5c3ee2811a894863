/*
 * Turns changes of calendar events into heads-ups, or into nothing when a change is not worth a
 * word. Each change is matched with the known version of its event, both versions pass through
 * eventForHosts, and the result goes to the cancelled, changed or added case. Those cases check
 * the time window with changeCounts, word the fact and the reason, and decide whether the heads-up
 * is major. Nothing is stored here: the known events must still be those from before the change,
 * or there is no difference left to find.
 */
import type { CalendarEvent } from '@/core/server';
import { minuteMs, relativeTime } from '@/core/text';
import { attendeeNames } from './attendees';
import { changeCounts, comparable, type FoundChange } from './eventChanges';
import { eventForHosts, safeText } from './forHosts';
import { atTime, durationWords, heardTime } from './phrases';
import { type HeadsUp, makeHeadsUp } from './store';

/**
 * Limit for cancelled and moved events to be major, counted inclusively: a start exactly two hours
 * away is still soon.
 */
const soonMs = 120 * minuteMs;
/**
 * The stricter limit for additions and smaller changes, which matter less until the meeting is
 * about to start.
 */
const verySoonMs = 15 * minuteMs;

/** The heads-ups that changed events are worth. */
export function calendarChanges(
  known: readonly CalendarEvent[],
  changes: readonly FoundChange[],
  now: number,
): HeadsUp[] {
  const byId = new Map(known.map((event) => [event.id, event]));
  return changes.flatMap((change) => {
    // The earlier id goes first, because an event from a calendar link can change its id when it
    // moves. Looking up the new id would make a moved meeting seem newly added.
    const known = byId.get(change.previousId ?? change.id);
    const previous = known && eventForHosts(known);
    if ('cancelled' in change) {
      const title = safeText(change.title, 120);
      // For a known event the result of eventForHosts decides, so an event it withholds stays
      // unmentioned even if the change brings a title of its own. For an unknown one the title
      // must be left after safeText.
      const isSafe = known ? previous : title;
      return (isSafe && cancelled({ ...change, title }, previous, now)) || [];
    }
    const event = eventForHosts(change);
    if (!event || event.allDay) return [];
    return (previous ? changed(event, previous, now) : added(event, now)) ?? [];
  });
}

function cancelled(
  change: Extract<FoundChange, { cancelled: true }>,
  previous: CalendarEvent | undefined,
  now: number,
): HeadsUp | undefined {
  // The earlier version wins as a whole, since a cancellation may come with nothing but an id.
  const { start, title } = previous ?? change;
  if (change.declinedByMe || previous?.organizerSelf || previous?.allDay) return undefined;
  // Without a title or a start there is nothing to say, and changeCounts drops what began over
  // five minutes ago or lies more than twelve hours ahead.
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

/**
 * An empty organizer counts like a missing one and becomes "Someone".
 */
const invitation = ({ title, organizer, start }: CalendarEvent, now: number) =>
  `${organizer || 'Someone'} invited you to "${title}" ${atTime(start, now)}, and you have not answered yet.`;

function added(event: CalendarEvent, now: number): HeadsUp | undefined {
  const { id, title, start } = event;
  if (!changeCounts(start, now) || event.organizerSelf) return undefined;
  // An empty string when there is nobody to name. The template below relies on that, as it would
  // print undefined as a word.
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
  // One start inside the window is enough. A meeting moved from this afternoon to next week is
  // told for its old time, and one moved into today for its new time.
  if (!changeCounts(event.start, now) && !changeCounts(previous.start, now)) return undefined;
  const { id, title, start, organizer } = event;
  let kind: HeadsUp['kind'] = 'changed';
  const sentences: string[] = [];
  const marks: string[] = [];
  // Each difference leaves a mark beside its sentence. The marks become part of the id, so the
  // same change found again gets the same id and a further change gets another.
  const note = (mark: string, sentence: string) => {
    marks.push(mark);
    sentences.push(sentence);
  };

  const place = comparable(event.location);
  // Shifts under a minute are ignored. Time and place are skipped for the user's own events, while
  // the differences further down are still told.
  if (!event.organizerSelf && Math.abs(start - previous.start) >= minuteMs) {
    kind = 'moved';
    // Drops a leading "on", so that the sentence reads "to Tuesday at 3 PM".
    const [from, to] = [previous.start, start].map((time) =>
      heardTime(time, now).replace(/^on /, ''),
    );
    note(`t${start}`, `"${title}" moved from ${from} to ${to}.`);
  }
  // Compared without regard to case and spacing, so "Room  4" and "room 4" are one place. A
  // location that was removed is no news.
  if (!event.organizerSelf && place && place !== comparable(previous.location)) {
    kind = 'moved';
    const instead = previous.location ? `, not ${previous.location}` : '';
    note(`p${place}`, `"${title}" is now at ${event.location}${instead}.`);
  }
  if (event.video && !previous.video)
    note('v', `"${title}" now has a ${event.video.provider} link.`);
  // At most two refusals are named, which keeps the spoken text short.
  for (const name of newlyDeclined(event, previous).slice(0, 2))
    note(`d${name}`, `${name} declined "${title}".`);
  // Both names must be known: an organizer who merely appears or disappears is not a handover.
  if (organizer && previous.organizer && organizer !== previous.organizer)
    note(`o${organizer}`, `"${title}" is now organized by ${organizer}.`);
  // Comes last because it applies just when nothing else was noted; otherwise it would replace a
  // kind such as moved.
  if (event.invitation && !previous.invitation && marks.length === 0) {
    kind = 'invite';
    note('i', invitation(event, now));
  }
  if (marks.length === 0) return undefined;

  // The earlier start decides how urgent a move is. At 1:30 PM a move from 3 PM to 4 PM is major,
  // as 3 PM is 90 minutes away, though 4 PM alone would be past the two hours.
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
  // Guests are matched by name, and of two with the same name the later answer counts. Without an
  // earlier guest list the map is empty and nobody is reported.
  const answers = new Map(previous.attendees?.map(({ name, status }) => [name, status]));
  return (event.attendees ?? [])
    .filter(({ name, self, status }) => {
      // Undefined means the guest was not on the earlier list. Someone who is added and has
      // already declined is therefore no news.
      const before = answers.get(name);
      return !self && status === 'declined' && before !== undefined && before !== 'declined';
    })
    .map(({ name }) => name);
}
