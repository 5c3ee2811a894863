import type { CalendarEvent } from '@/core/server';
import { attendeeNames, otherAttendees } from './attendees';
import { atTime } from './phrases';
import { type HeadsUp, makeHeadsUp } from './store';

/** A reminder this late is still one. */
const lateMs = 90_000;

/** How far ahead a check sets reminders: past the next check. */
const horizonMs = 210_000;

/** A timed meeting with others, or a video call, that the listener did not decline. */
const isMeetingWithPeople = (event: CalendarEvent): boolean =>
  !event.allDay &&
  event.myResponse !== 'declined' &&
  (otherAttendees(event).length > 0 || (event.guests ?? 0) > 0 || event.video !== undefined);

/** When the reminder of a meeting is due; nothing when that is not soon. */
export function reminderTime(
  event: CalendarEvent,
  minutesBefore: number,
  now: number,
): number | undefined {
  if (!minutesBefore || !isMeetingWithPeople(event)) return undefined;
  const at = event.start - minutesBefore * 60_000;
  return at >= now - lateMs && at <= now + horizonMs && event.start > now ? at : undefined;
}

const reminderId = ({ id, start }: CalendarEvent): string => `reminder:${id}:${start}`;

export function reminderHeadsUp(
  event: CalendarEvent,
  prepare: readonly string[],
  now: number,
): HeadsUp {
  const { id, title, start, video, location } = event;
  const names = attendeeNames(event);
  const things = prepare.slice(0, 2).map((thing) => thing.replace(/[\s\p{P}]+$/u, ''));
  return makeHeadsUp({
    id: reminderId(event),
    kind: 'reminder',
    title,
    fact: [
      `"${title}"${names && ` with ${names}`} starts ${atTime(start, now)}.`,
      ...(things.length > 0 ? [`To bring or prepare: ${things.join('; ')}.`] : []),
      ...(video ? [`The ${video.provider} link is in the event.`] : []),
      ...(location ? [`It is at ${location}.`] : []),
    ].join(' '),
    why: 'A meeting with guests or a video call is about to start',
    major: false,
    at: now,
    eventId: id,
    start,
  });
}

/** Fires each meeting's reminder at its time. */
export class ReminderTimers {
  readonly #timers = new Map<string, ReturnType<typeof setTimeout>>();

  /** Sets the reminders that are due before the next check, and drops those of events now gone. */
  schedule(
    events: readonly CalendarEvent[],
    minutesBefore: number,
    now: number,
    fire: (event: CalendarEvent) => void,
  ): void {
    const current = new Set(events.map(reminderId));
    for (const [key, timer] of this.#timers) {
      if (current.has(key)) continue;
      clearTimeout(timer);
      this.#timers.delete(key);
    }
    for (const event of events) {
      const at = reminderTime(event, minutesBefore, now);
      const key = reminderId(event);
      if (at === undefined || this.#timers.has(key)) continue;
      this.#timers.set(
        key,
        setTimeout(
          () => {
            // A computer that slept wakes up to meetings that are over.
            if (Date.now() < event.start) fire(event);
          },
          Math.max(0, at - now),
        ),
      );
    }
  }

  clear(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }
}
