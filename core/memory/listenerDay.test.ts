/*
 * Pins the edges of the date windows around noon on March 4, 2026. The yearly cases show which
 * year's occurrence counts as nearest, and the last test puts events, reminders and notes just
 * inside and just outside their limits.
 */
import { expect, test } from 'vitest';
import { activeNotes, dueReminders, lifeEventWhen, upcomingLifeEvents } from './listenerDay';

const now = new Date(2026, 2, 4, 12).getTime();
const minute = 60_000;
const event = (date: string, yearly = true) => ({ id: date, title: 'Day', date, yearly });

test.each([
  ['1990-03-04', true, { when: 'today', years: 36 }],
  ['2026-03-03', false, { when: 'yesterday' }],
  ['2026-03-09', true, { when: 'in 5 days' }],
  ['2020-02-29', true, { when: '3 days ago', years: 6 }],
  ['2001-12-31', true, { when: '63 days ago', years: 24 }],
])('%s (yearly: %s) is %o', (date, yearly, expected) => {
  // Leaves `event` and `daysAway` out, so the rows compare just the wording and the years. In 2026
  // February 29 rolls over to March 1, hence "3 days ago".
  const { event: _, daysAway, ...when } = lifeEventWhen(event(date, yearly), now) ?? {};
  expect(when).toEqual(expected);
});

test('the days around now, the nearest first', () => {
  const events = ['2000-03-12', '2000-03-11', '2000-03-02', '2000-03-03', 'soon'].map((date) =>
    event(date),
  );
  // March 12 is eight days off and March 2 two days back, both just outside; "soon" is no date and
  // drops out.
  expect(upcomingLifeEvents(events, now).map(({ daysAway }) => daysAway)).toEqual([-1, 7]);
  const reminder = (minutes: number) => ({
    id: '',
    text: `${minutes}`,
    at: now + minutes * minute,
  });
  const due = dueReminders([-61, 179, -59, 180].map(reminder), now);
  // Both ends are strict, so a reminder exactly 180 minutes ahead is not due yet.
  expect(due.map(({ text }) => text)).toEqual(['-59', '179']);
  const notes = [
    { id: '1', text: ' Feed the cat ' },
    { id: '2', text: ' ' },
    { id: '3', text: 'Old', until: now },
  ];
  expect(activeNotes(notes, now)).toEqual(['Feed the cat']);
});
