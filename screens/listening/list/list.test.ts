/*
 * Checks due texts, snooze choices and groups against fixed moments around one Monday. Times are
 * built from local date parts, so the expected clock times do not depend on the time zone of the
 * machine.
 */
import { expect, it } from 'vitest';
import type { ListItem } from '@/core/db';
import { dueText, snoozeChoices, whenText } from './itemTexts';
import { groupListItems, shownListItems } from './listFilters';

/** Monday, January 5, 2026. */
const at = (hour: number, minute = 0, day = 5) => new Date(2026, 0, day, hour, minute).getTime();
/**
 * The given fields come last and replace the defaults. The id follows `what`, so naming an item is
 * enough to tell it apart.
 */
const item = (fields: Partial<ListItem>): ListItem => ({
  id: fields.what ?? 'x',
  createdAt: 0,
  updatedAt: 0,
  what: 'x',
  kind: 'todo',
  source: { type: 'you', label: 'You added it' },
  status: 'open',
  key: '',
  ...fields,
});

// All rows are read on Monday at 8:40 PM. The bare day is still "Today" then, while 9 AM on that
// same day is overdue unless the item is done. The row with a Z time guards against an all-day
// date slipping to the day before in American time zones.
it.each<[Partial<ListItem>, string | undefined]>([
  [{ due: '2026-01-05' }, 'Today'],
  [{ due: '2026-01-04' }, 'Overdue: yesterday'],
  [{ due: '2026-01-02' }, 'Overdue: Fri, Jan 2'],
  [{ due: '2026-01-08T00:00:00Z', dueAllDay: true }, 'Thu, Jan 8'],
  [{ due: new Date(at(9)).toISOString() }, 'Overdue: today, 9 AM'],
  [{ due: new Date(at(9)).toISOString(), status: 'done' }, 'Today, 9 AM'],
  [{ due: '2026-01-08', remindAt: at(23) }, 'Reminder today, 11 PM'],
  [{ due: '2027-01-04' }, 'Mon, Jan 4, 2027'],
  [{ due: 'soon' }, undefined],
])('%j is due %s', (fields, text) => expect(dueText(item(fields), at(20, 40))?.text).toBe(text));

it('offers a snooze until later today only while today lasts', () => {
  const choices = (now: number) =>
    snoozeChoices(now).map(({ label, until }) => `${label}: ${whenText(until, now)}`);
  // Three hours after 8:40 PM is 11:40 PM, rounded up to 11:45 PM. As the day is a Monday, next
  // week starts seven days on.
  expect(choices(at(20, 40))).toEqual([
    'Later today: today, 11:45 PM',
    'Tomorrow: tomorrow, 9 AM',
    'Next week: Mon, Jan 12, 9 AM',
  ]);
  // On Sunday at 9 PM three hours lead to midnight, which is already Monday, so the first choice
  // drops out. The coming Monday is also tomorrow, so the two that remain name the same moment.
  expect(choices(at(21, 0, 4))).toEqual(['Tomorrow: tomorrow, 9 AM', 'Next week: tomorrow, 9 AM']);
});

it('groups what is open by when it is due, and keeps what was done for a week', () => {
  const now = at(12);
  const items = [
    item({ what: 'anytime' }),
    item({ what: 'tomorrow', due: '2026-01-06', kind: 'bill' }),
    item({ what: 'tonight', remindAt: at(18) }),
    item({ what: 'late', due: '2026-01-01' }),
    item({ what: 'sleeps', status: 'snoozed', snoozedUntil: at(13) }),
    item({ what: 'awake', status: 'snoozed', snoozedUntil: at(11) }),
    item({ what: 'done', status: 'done', doneAt: at(12, 0, 1) }),
    item({ what: 'done long ago', status: 'done', doneAt: at(12) - 8 * 86_400_000 }),
    item({ what: 'gone', status: 'dismissed' }),
  ];
  // Flattens each group to its title followed by its items, so one comparison covers the grouping
  // and both orders.
  const groups = (filter: Parameters<typeof groupListItems>[1]) =>
    groupListItems(shownListItems(items, filter, now), filter, now).map(({ title, items }) => [
      title,
      ...items.map(({ what }) => what),
    ]);
  // "late" is under Today because overdue items belong there. The snooze of "awake" ended an hour
  // ago, so it is back among the open ones, while "sleeps" has an hour to go. The dismissed item
  // appears nowhere.
  expect(groups('all')).toEqual([
    ['Today', 'late', 'tonight'],
    ['Coming up', 'tomorrow'],
    ['Anytime', 'anytime', 'awake'],
    ['Snoozed', 'sleeps'],
  ]);
  expect(groups('bill')).toEqual([['Coming up', 'tomorrow']]);
  // One item was done four days ago, the other eight, which is past the week.
  expect(groups('done')).toEqual([['Done this week', 'done']]);
});
