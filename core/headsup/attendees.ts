import type { CalendarEvent } from '@/core/server';
import { andList, dayKey, firstName, firstWord, hourMs, wordRegex } from '@/core/text';

const maxNames = 3;

/** The people in an event whom the listener will meet there. */
export const otherAttendees = ({ attendees = [] }: Pick<CalendarEvent, 'attendees'>) =>
  attendees.filter(({ self, status }) => !self && status !== 'declined');

/** The first names that the title doesn't tell; empty when there are none. */
export const attendeeNames = (event: Pick<CalendarEvent, 'attendees' | 'title'>): string =>
  andList(
    otherAttendees(event)
      .map(({ name }) => firstName(name))
      // "Lunch with Noor" with Noor.
      .filter((name) => name && !wordRegex([name]).test(event.title))
      .slice(0, maxNames),
  );

/** Lower-case first names of the people the listener still meets today. */
export function peopleMetToday(events: readonly CalendarEvent[], now: number): string[] {
  const today = dayKey(now);
  const names = events
    .filter(({ start, end = start + hourMs }) => dayKey(start) === today && end > now)
    .flatMap((event) => [
      ...otherAttendees(event).map(({ name }) => name),
      ...(event.organizer && !event.organizerSelf ? [event.organizer] : []),
    ])
    .map((name) => firstWord(name).toLowerCase())
    .filter((name) => name.length > 1);
  return [...new Set(names)];
}
