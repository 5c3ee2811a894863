/*
 * Tests how the listener's list takes in, merges, orders and gives up items. Proposals are built
 * by told, for what the listener says, and mailed, for what an email brings, since the source
 * decides whether a closed item may come back. Results are read from the returned operation, the
 * tracker table or the change events. The table is emptied before each test, and due dates are set
 * around one fixed morning.
 */
import { beforeEach, expect, test } from 'vitest';
import { db, type ListItem } from '@/core/db';
import {
  addListItem,
  allListItems,
  countListMentions,
  markListItemDone,
  openListItems,
  putListItem,
  snoozeListItem,
  updateListItem,
  yourListEvents,
} from './list';
import { byListItemDue, listItemText, visibleListItems } from './listItem';
import type { ListProposal } from './listMerge';

const day = 86_400_000;
/**
 * Months count from zero, so this is 9 AM local time on March 4, 2026.
 */
const now = new Date(2026, 2, 4, 9).getTime();

beforeEach(() => db.tracker.clear());

const told = (what: string, more: Partial<ListProposal> = {}): ListProposal => ({
  what,
  kind: 'todo',
  source: { type: 'you', label: 'You' },
  ...more,
});
/**
 * The mail's id becomes part of the item's key, so the same id stands for the same mail read
 * again.
 */
const mailed = (what: string, id: string, more: Partial<ListProposal> = {}): ListProposal => ({
  what,
  kind: 'todo',
  source: { type: 'email', id, label: 'Email from Ana' },
  ...more,
});

test('a mail read twice stays one item, and one ticked off stays done', async () => {
  const first = await addListItem(mailed('Pay the water bill', 'm1'), now);
  // Source, mail id, then the words in alphabetical order without "the".
  expect(first.item.key).toBe('email:m1:bill.pay.water');
  const more = { due: '2026-03-06', who: 'Ana <ana@water.example>' };
  const again = await addListItem(mailed('Pay water bill soon', 'm1', more), now);
  // The due date is filled in on the existing item, and the sender's address is dropped from the
  // name.
  expect(again).toMatchObject({
    op: 'merged',
    item: { id: first.item.id, due: '2026-03-06', who: 'Ana' },
  });
  await markListItemDone(first.item.id, 'you', now);
  // The item is closed and the proposal comes from a mail, so it stays closed.
  expect((await addListItem(mailed('Pay the water bill', 'm1'), now)).op).toBe('skipped');
});

test('what the listener adds again comes back, and not overdue', async () => {
  const lastWeek = now - 7 * day;
  const { item } = await addListItem(
    told('Add milk', { due: '2026-02-25', remindAt: lastWeek + 3_600_000 }),
    lastWeek,
  );
  await markListItemDone(item.id, 'you', lastWeek);
  const changes: unknown[] = [];
  // Listens only around the second add, which keeps the events of adding and ticking off out of
  // the list.
  const stop = yourListEvents.on('change', (change) => changes.push(change));
  const { item: back } = await addListItem(told('Add milk'), now);
  stop();
  // Had last week's due date and reminder stayed, the item would be overdue the moment it came
  // back.
  expect([back.status, back.due, back.remindAt, back.doneAt]).toEqual([
    'open',
    undefined,
    undefined,
    undefined,
  ]);
  // It was merged, not new, yet "added" is set because it went from done to open.
  expect(changes).toEqual([{ item: back, added: true }]);
});

test('the same errand for two people is two items', async () => {
  await addListItem(mailed('book the dentist', 'm1', { who: 'Ana' }), now);
  await addListItem(mailed('book the dentist', 'm2', { who: 'Ben' }), now);
  // "ana Ruiz" counts as the same person as "Ana", so this joins the first item although the mail
  // is another one.
  await addListItem(mailed('book the dentist', 'm3', { who: 'ana Ruiz' }), now);
  expect(await allListItems()).toHaveLength(2);
});

test('small words are enough for an item of its own', async () => {
  await addListItem(told('Be there'), now);
  await addListItem(told('Do it all'), now);
  // Differs only in its capital letter, so it joins the second item.
  await addListItem(told('do it all'), now);
  expect((await allListItems()).map(({ what }) => what).sort()).toEqual(['Be there', 'Do it all']);
});

test('writes made at once all apply', async () => {
  const { item } = await addListItem(told('Call Ana'), now);
  // Each write reads the item inside its own transaction, so none puts back an old copy. The last
  // text is nothing but a link and an address; it cleans to nothing and the old words stay.
  await Promise.all([
    updateListItem(item.id, { what: 'Call Ana https://x.example/a' }),
    updateListItem(item.id, { due: '2026-03-05' }),
    countListMentions([item.id], now),
    updateListItem(item.id, { what: 'www.x.example me@x.example' }),
  ]);
  expect(await allListItems()).toMatchObject([
    { what: 'Call Ana', due: '2026-03-05', mentions: { count: 1 } },
  ]);
  // The old copy has no mentions and the clock says 5, yet the stored count survives and the
  // change time still moves forward.
  const restored = await putListItem(item, 5);
  expect(restored.mentions?.count).toBe(1);
  expect(restored.updatedAt).toBeGreaterThan(now);
});

test('a full list gives up old mail, never what the listener wrote', async () => {
  // Items 0 to 4 are the listener's, the rest are mail, and 0 to 8 have a due date. Item 9 is thus
  // the oldest mail without one.
  const items = Array.from(
    { length: 400 },
    (_, i): ListItem => ({
      ...told(`x${i}x`),
      id: `${i}`,
      status: 'open',
      key: `${i}`,
      createdAt: i,
      updatedAt: i,
      source: { type: i < 5 ? 'you' : 'email', label: '' },
      ...(i < 9 && { due: '2026-03-05' }),
    }),
  );
  // Written past addListItem, so nothing is merged or pruned before item 401 arrives.
  await db.tracker.bulkPut(items);
  await addListItem(told('Call Ana'), now);
  const left = (await allListItems()).map(({ id }) => id);
  expect(left).toHaveLength(400);
  expect(left).not.toContain('9');
});

test('a snoozed item opens by itself, in the order of what is due', async () => {
  const { item } = await addListItem(told('Call Ana', { due: '2026-03-04' }), now);
  await addListItem(told('Water the plants', { due: '2026-03-04T18:00' }), now);
  await addListItem(told('Someday learn Greek'), now);
  await snoozeListItem(item.id, now + 60, now);
  const open = async (at: number) =>
    (await openListItems(at)).map(({ what }) => what.split(' ')[0]);
  expect(await open(now)).toEqual(['Water', 'Someday']);
  // The snooze ends exactly at its time. "Call" has only a date, which counts as 23:59, so it
  // follows "Water" at 18:00; without a due time "Someday" comes last.
  expect(await open(now + 60)).toEqual(['Water', 'Call', 'Someday']);
  const items = (await allListItems()).sort(byListItemDue);
  // In sorted order: one dismissed, one done eight days ago and one done six days ago. Only the
  // last is within the week.
  const shown = [
    { ...items[0], status: 'dismissed' },
    { ...items[1], status: 'done', doneAt: now - 8 * day },
    { ...items[2], status: 'done', doneAt: now - 6 * day },
  ] as ListItem[];
  expect(visibleListItems(shown, now)).toEqual([shown[2]]);
});

test('what is typed repeats only its own words, and what is told only its own numbers', async () => {
  const add = (what: string, due?: string) =>
    addListItem(told(what, due ? { due, dueAllDay: true } : {}), now, { typed: true });
  for (const what of ['Chapter 1', 'Chapter 2', 'Buy milk']) await add(what);
  await add('Buy oat milk', '2026-03-06');
  // Only spaces and capitals differ, so this repeats "Buy milk" and not "Buy oat milk".
  expect(await add(' buy  Milk')).toMatchObject({ op: 'merged', before: { what: 'Buy milk' } });
  expect((await allListItems()).map(({ what, due }) => [what, due]).sort()).toEqual([
    ['Buy milk', undefined],
    ['Buy oat milk', '2026-03-06'],
    ['Chapter 1', undefined],
    ['Chapter 2', undefined],
  ]);
  // Not typed, so the looser match applies, and there a different number still makes a new item.
  expect((await addListItem(told('Chapter 3'), now)).op).toBe('added');
});

test('the listener reads what they typed, hosts read it without signs and links', async () => {
  const text = 'Ask jo@x.example if 3 < 5 pm [sharp]';
  const { item } = await addListItem(told(`${text} `), now, { typed: true });
  expect([item.what, listItemText(item)]).toEqual(['Ask if 3 5 pm sharp', text]);
  expect(await addListItem(told(text), now, { typed: true })).toMatchObject({ op: 'merged' });
  // The typed text no longer matches the new words, so it is not shown any more.
  const reworded = await updateListItem(item.id, { what: 'Ask Jo' });
  expect(reworded && listItemText(reworded)).toBe('Ask Jo');
});
