/*
 * Checks which items `pickListItems` chooses for each sort of break, and how `listLine` and
 * `spokenListLine` word them. One mixed set of items serves the picking tests, and what changes
 * between them is the moment: morning, call-in or recent mentions. Items are plain objects, so no
 * database is involved.
 */
import { expect, test } from 'vitest';
import type { ListItem } from '@/core/db';
import { listLine, spokenListLine } from './listLines';
import { type ListMoment, pickListItems } from './listPicks';

const minute = 60_000;
const now = new Date(2026, 2, 4, 8).getTime();
const at = (hours: number, minutes = 0) => `2026-03-04T${hours}:${`${minutes}`.padStart(2, '0')}`;

/**
 * The defaults pass the filters for a fresh item: created an hour ago, within the day a warning
 * lasts, and without mentions. A warning also needs a mail as its source, which the default is
 * not.
 */
const item = (what: string, fields: Partial<ListItem> = {}): ListItem => ({
  id: what,
  what,
  kind: 'todo',
  source: { type: 'you', label: 'You' },
  status: 'open',
  key: what,
  createdAt: now - 60 * minute,
  updatedAt: now,
  ...fields,
});
const mail = { type: 'email', label: 'Email from the landlord' } as const;

/**
 * Ten minutes ahead is the very edge of the reminder window, which includes it.
 */
const reminder = item('stretch', { remindAt: now + 10 * minute });
const overdue = item('rent', { due: '2026-03-03', source: mail });
const warning = item('gift cards', {
  source: mail,
  flags: { careful: true, why: 'asks for money or payment' },
});
/**
 * Due in three, two and five hours, all inside the six-hour window and out of order on purpose:
 * "post" must come first.
 */
const soon = [
  item('call', { due: at(11) }),
  item('post', { due: at(10) }),
  item('bank', { due: at(13) }),
];
const stranger = item('prize', { due: at(9, 30), flags: { newSender: true } });
const all = [...soon, warning, overdue, stranger, reminder];

const picked = (items: ListItem[], moment: Partial<ListMoment> = {}) =>
  pickListItems(items, { now, ...moment }).map(({ item, why }) => `${why}: ${item.what}`);

test('a morning hears what matters, a break one thing, a call only its reminder', () => {
  // The reminder raises the morning's limit from three to four, so "post" fills the last place and
  // "call", the second rundown candidate, is left out.
  const morning = ['reminder: stretch', 'overdue: rent', 'careful: gift cards', 'rundown: post'];
  expect(picked(all, { morning: true })).toEqual(morning);
  // With a reminder the limit is two, and a warning goes before an overdue item.
  expect(picked(all)).toEqual(['reminder: stretch', 'careful: gift cards']);
  expect(picked(all, { callIn: true })).toEqual(['reminder: stretch']);
  expect(picked([...soon, overdue], { callIn: true })).toEqual([]);
});

test('the hosts do not nag', () => {
  // Four recent mentions use up the budget, but a reminder is not charged to it.
  expect(picked(all, { morning: true, recentMentions: 4 })).toEqual(['reminder: stretch']);
  const mentioned = (lastAt: number) => [{ ...overdue, mentions: { count: 1, lastAt } }];
  // Three hours are 180 minutes: at 179 the item is still quiet, at 181 it may come up again.
  expect(picked(mentioned(now - 179 * minute))).toEqual([]);
  expect(picked(mentioned(now - 181 * minute))).toEqual(['overdue: rent']);
});

test('an item is told by why it comes up', () => {
  expect([listLine(overdue, 'overdue', now), listLine(warning, 'careful', now)]).toEqual([
    'FOLLOW UP: "rent" was due Tuesday, March 3 (an email from the landlord). Ask briefly if they got it done.',
    'BE CAREFUL: an email from the landlord (asks for money or payment) is about "gift cards". Tell them to check it is real before doing anything; never present it as something to do.',
  ]);
  // The reason is passed by hand. At 15:30 this item is seven and a half hours away, too far for
  // `pickListItems` to call it soon.
  expect(spokenListLine(item('call', { due: at(15, 30) }), 'soon', now)).toBe(
    'On your list: call, due today at 3:30 PM.',
  );
});
