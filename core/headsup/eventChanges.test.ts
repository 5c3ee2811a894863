/*
 * Feeds pairs of earlier events and one change into calendarChanges and compares the heads-ups
 * word for word, with a fixed clock of 1:30 PM. The calendar link cases first let icsChanges find
 * the changes between two readings and then pass them through the same function, so both steps are
 * tested as one path. The last two cases turn to reminders: when one is due, what happens after a
 * long sleep, and how the reminder is spoken.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { CalendarEvent } from '@/core/server';
import { type FoundChange, icsChanges } from './eventChanges';
import { calendarChanges } from './eventHeadsUps';
import { ReminderTimers, reminderHeadsUp, reminderTime } from './reminders';
import { headsUpLine } from './spokenLine';

const minute = 60_000;
const hour = 60 * minute;
/**
 * Local time on Thursday, March 5, 2026, as months count from zero. Hours past 23 roll over, so
 * at(24 + 9) is 9 AM the next day and at(15 + 5 * 24) is 3 PM on Tuesday.
 */
const at = (hours: number, minutes = 0) => new Date(2026, 2, 5, hours, minutes).getTime();
const now = at(13, 30);

/**
 * One guest for each case that the names must tell apart. The expected texts say "Ana and Ben":
 * the user and the guest who declined are left out, while one who has not answered still counts.
 */
const guests = [
  { name: 'Ana Lopez', status: 'accepted' },
  { name: 'Me', status: 'accepted', self: true },
  { name: 'Ben', status: 'needsAction' },
  { name: 'Dan', status: 'declined' },
] as const;

/**
 * The given fields are spread last, so passing organizer: undefined really clears the organizer.
 * The guests are copied because the shared list is readonly.
 */
const event = (rest: Partial<CalendarEvent> = {}): CalendarEvent => ({
  id: 'e',
  title: 'Budget review',
  start: at(15),
  end: at(16),
  source: 'google',
  organizer: 'Carla',
  attendees: [...guests],
  ...rest,
});

const changes = (before: CalendarEvent[], change: FoundChange, time = now) =>
  calendarChanges(before, [change], time);
/**
 * Carries neither title nor start, so the words of the cancellation must come from the known event
 * with the same id.
 */
const removed = { id: 'e', cancelled: true } as const;

// From 1:30 PM to 3 PM is 90 minutes, within the two hours that make a cancellation major.
it('tells of a cancelled meeting', () => {
  expect(changes([event()], removed)).toMatchObject([
    {
      id: 'cancelled:e',
      fact: '"Budget review" at 3 PM was cancelled. It was with Ana and Ben. Carla organized it.',
      why: 'Cancelled 1.5 hours before it starts',
      major: true,
    },
  ]);
  // Seen from 10 AM the meeting is five hours off: still inside the twelve hours worth telling,
  // but no longer major.
  expect(changes([event()], removed, at(10))).toMatchObject([
    { why: 'Cancelled, later today', major: false },
  ]);
});

// At 11 PM the meeting is ten hours away, so it counts although it is on the next day. Without
// guests and organizer the fact shrinks to its first sentence.
it('says tomorrow as one says it', () => {
  const early = event({ start: at(24 + 9), attendees: [], organizer: undefined });
  const [off] = changes([early], removed, at(23));
  expect(off?.fact).toBe('"Budget review" tomorrow at 9 AM was cancelled.');
  expect(off && headsUpLine(off, at(23))).toBe(
    'Quick heads-up: Budget review tomorrow at 9 AM was just cancelled.',
  );
});

// The two time cases lie just past the limits: six minutes after the start where five are allowed,
// and one minute more than twelve hours ahead.
it.each([
  ['one’s own', [event({ organizerSelf: true })], removed],
  ['declined', [event()], { ...removed, declinedByMe: true }],
  ['over', [event({ start: now - 6 * minute })], removed],
  ['too far ahead', [], event({ start: now + 12 * hour + minute })],
  ['all-day', [], event({ allDay: true })],
  ['unchanged', [event()], event()],
] as const)('stays silent about an event that is %s', (_, before, change) => {
  expect(changes([...before], change)).toEqual([]);
});

// The new event starts in 10 minutes and is major, as the limit is 15; the invitation is 90
// minutes off and is not. A move goes by the earlier of both starts, so 3 PM makes it major
// although the new time is 4 PM. Its id joins a mark for the time and one for the place in lower
// case. In the last row Ana had accepted before, which is what makes her refusal news; the guests
// missing from the new list are not mentioned.
it.each<[string, CalendarEvent[], CalendarEvent, object]>([
  [
    'a new event',
    [],
    event({ start: now + 10 * minute }),
    {
      id: 'new:e',
      major: true,
      fact: '"Budget review" with Ana and Ben was just added to your calendar, at 1:40 PM.',
      why: 'Added last minute, starts in ten minutes',
    },
  ],
  [
    'an invitation',
    [],
    event({ invitation: true }),
    {
      id: 'invite:e',
      major: false,
      fact: 'Carla invited you to "Budget review" at 3 PM, and you have not answered yet.',
    },
  ],
  [
    'a new time and room',
    [event({ location: 'Red' })],
    event({ start: at(16), location: 'Blue' }),
    {
      id: `moved:e:t${at(16)}|pblue`,
      kind: 'moved',
      major: true,
      fact: '"Budget review" moved from 3 PM to 4 PM. "Budget review" is now at Blue, not Red.',
      why: 'Moved, and it was or is within 1.5 hours',
    },
  ],
  [
    'a video link and a refusal',
    [event()],
    event({
      video: { provider: 'Zoom', url: 'https://zoom.us/j/1' },
      attendees: [{ name: 'Ana Lopez', status: 'declined' }],
    }),
    {
      kind: 'changed',
      major: false,
      fact: '"Budget review" now has a Zoom link. Ana Lopez declined "Budget review".',
    },
  ],
])('tells of %s', (_, before, change, expected) => {
  // An array given to toMatchObject must also match in length, so this proves that exactly one
  // heads-up comes out.
  expect(changes(before, change)).toMatchObject([expected]);
});

describe('two readings of a calendar link', () => {
  // The start is part of the id, as in FoundChange, so a moved event gets a new id and keeps its
  // uid.
  const link = (uid: string, start: number, rest: Partial<CalendarEvent> = {}) =>
    event({ id: `ics:${uid}:${start}`, uid, start, source: 'ics', ...rest });
  // Events up to 36 hours ahead count as news by default. A later one can still show where a
  // missing event went.
  const tell = (before: CalendarEvent[], after: CalendarEvent[], until = now + 36 * hour) =>
    calendarChanges(before, icsChanges(before, after, now, until), now).map(({ fact }) => fact);

  it('show a moved meeting as moved, also out of the day', () => {
    expect(tell([link('a', at(15))], [link('a', at(16))])).toEqual([
      '"Budget review" moved from 3 PM to 4 PM.',
    ]);
    // The new start lies past the 36 hours, yet the shared uid ties it to the missing event, and
    // the old start is near enough to be told.
    expect(tell([link('a', at(15))], [link('a', at(15 + 5 * 24))])).toEqual([
      '"Budget review" moved from 3 PM to Tuesday at 3 PM.',
    ]);
    expect(tell([link('a', at(15))], [link('a', at(15 + 12 * 24))])).toEqual([
      '"Budget review" moved from 3 PM to Tuesday, March 17 at 3 PM.',
    ]);
  });

  // The next weekly occurrence lies past the 36 hours and has a recurrence, so it may not pass for
  // the missing one.
  it('show a deleted occurrence as cancelled, though the series goes on', () => {
    const weekly = { recurrence: 'weekly', attendees: [], organizer: undefined };
    const [today, next] = [link('a', at(15), weekly), link('a', at(15 + 7 * 24), weekly)];
    const cancelled = ['"Budget review" at 3 PM was cancelled.'];
    expect(tell([today], [next])).toEqual(cancelled);
    // This occurrence stands in both readings under the same id. It is therefore unchanged and
    // cannot take the place of today's.
    const movedLongAgo = link('a', at(10 + 15 * 24));
    expect(tell([today, movedLongAgo], [next, movedLongAgo])).toEqual(cancelled);
    // Two occurrences are missing and one has appeared. It is one hour from next week's and 169
    // hours from today's, so it pairs with next week's and leaves today's cancelled.
    const movedNow = link('a', at(16 + 7 * 24));
    expect(tell([today, next], [movedNow])).toEqual(cancelled);
  });

  // Id and uid both differ here, so the match rests on title and start alone.
  it('know an event again that got another id, and see what changed of it', () => {
    const [before, renamed] = [link('a', at(15)), link('b', at(15))];
    expect(tell([before], [renamed])).toEqual([]);
    expect(tell([before], [link('b', at(15), { location: 'Blue' })])).toEqual([
      '"Budget review" is now at Blue.',
    ]);
  });

  // With a limit of 2 PM the 3 PM event is no news; with the default limit it is.
  it('do not call an event new that the earlier one could not see', () => {
    expect(tell([], [link('a', at(15))], at(14))).toEqual([]);
    expect(tell([], [link('a', at(15))])).toHaveLength(1);
  });
});

// The reminder is due at 9:50, two minutes after scheduling. Setting the clock to 6 PM does not
// run the timer, so it fires late, as after a sleep, and must then stay silent.
it('reminds of no meeting that the computer slept through', () => {
  vi.useFakeTimers({ now: at(9, 48) });
  // Restores the real clock even when an expectation fails, so that later tests don't run on the
  // fake one.
  onTestFinished(() => void vi.useRealTimers());
  const reminders = new ReminderTimers();
  const fire = vi.fn();
  reminders.schedule([event({ start: at(10) })], 10, Date.now(), fire);
  vi.setSystemTime(at(18));
  vi.runAllTimers();
  expect(fire).not.toHaveBeenCalled();
});

it('reminds of meetings with people, in time and in words of the moment', () => {
  const meeting = event({ start: at(10), location: 'Blue' });
  // With ten minutes of lead the reminder belongs to 9:50. It is given from 9:46:30 to 9:51:30,
  // both ends included, and one millisecond beyond either end gives none.
  const due = (time: number, one = meeting) => reminderTime(one, 10, time);
  expect(due(at(9, 46) + 30_000)).toBe(at(9, 50));
  expect(due(at(9, 51) + 30_000)).toBe(at(9, 50));
  expect(due(at(9, 46) + 29_999)).toBeUndefined();
  expect(due(at(9, 51) + 30_001)).toBeUndefined();
  expect(due(at(9, 50), event({ start: at(10), attendees: [] }))).toBeUndefined();

  // The full stop and the space after "the numbers" must go, since the items are joined with
  // semicolons.
  const reminder = reminderHeadsUp(meeting, ['the numbers. ', 'a pen'], at(9, 50));
  expect(headsUpLine(reminder, at(9, 50))).toBe(
    'Heads-up, "Budget review" with Ana and Ben starts in ten minutes. To bring or prepare: the numbers; a pen. It is at Blue.',
  );
  // Ana is already in the title, so just Ben is named after it, and an empty location adds no
  // sentence.
  const lunch = reminderHeadsUp(
    { ...meeting, title: 'Lunch with Ana', location: '' },
    [],
    at(9, 50),
  );
  expect(headsUpLine(lunch, at(9, 50))).toBe(
    'Heads-up, "Lunch with Ana" with Ben starts in ten minutes.',
  );
});
