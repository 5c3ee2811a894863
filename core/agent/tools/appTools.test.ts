/*
 * Runs the list and memory tools as a turn would, with the arguments of the call and the words the
 * listener said, then reads the tables to see what changed. The date is faked at Tuesday, March 3,
 * 2026, 10 AM, so "tomorrow" and "Friday" have fixed answers. Tests run several tools in a row,
 * because undo depends on the changes made before it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { db } from '@/core/db';
import {
  addListItem,
  allCards,
  allListItems,
  forgetEverything,
  openListItems,
} from '@/core/memory';
import type { TurnKind } from '../types';
import { runTool } from './tools.fixture';

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 10) });
  await Promise.all([db.kv.clear(), db.tracker.clear(), db.memories.clear()]);
});
afterEach(() => void vi.useRealTimers());

async function run(name: string, args: object, said: string, turn?: TurnKind) {
  const result = await runTool(name, args, said, { turn });
  // Moves the clock on by a second, so that changes made in a row don't share one time.
  vi.setSystemTime(Date.now() + 1_000);
  return { ...result, content: result.content as Record<string, unknown> };
}
/**
 * Gives the spoken reply, or undefined when there is nothing left to take back.
 */
const undo = async () => (await run('undo_change', {}, 'undo that')).said;
/**
 * Cuts a due time down to the minute; a whole day, at ten characters, stays as it is.
 */
const items = async () => (await openListItems()).map(({ what, due }) => [what, due?.slice(0, 16)]);

test('adds a reminder once, in the listener’s words, and takes each change back', async () => {
  const what = 'to call my sister tomorrow';
  const said = 'remind me to call my sister tomorrow at 9 AM';
  expect(await run('list_add', { what, due: 'tomorrow at 9 AM' }, said)).toMatchObject({
    said: "Okay, it's on your list: Call your sister, with a reminder Wednesday, March 4 at 9 AM.",
  });
  // The same reminder again changes nothing and reports no effect, so it is no step for undo
  // either.
  const again = await run('list_add', { what, due: 'tomorrow at 9 AM' }, said);
  expect(again.content).toMatchObject({ status: 'already_on_the_list' });
  expect(again.effect).toBeUndefined();

  // Another day for the same task moves the item that is there and adds no second one.
  const friday = { what, due: 'Friday' };
  await run('list_add', friday, 'remind me to call my sister on Friday');
  expect(await items()).toEqual([['Call your sister', '2026-03-06']]);
  // Two changes were made, so two undos work, newest first: Friday goes back to Wednesday at nine,
  // then the item leaves the list. The third finds nothing.
  expect(await undo()).toBe('Okay, "Call your sister" is back on Your list the way it was.');
  expect(await items()).toEqual([['Call your sister', '2026-03-04T09:00']]);
  expect(await undo()).toBe('Okay, I took "Call your sister" back off Your list.');
  expect(await undo()).toBeUndefined();
});

// Each row has the tool, its arguments, what the listener said, and a pattern that the refusal
// must match.
test.each([
  ['list_add', { what: 'Follow up' }, 'remind me to call the bank', /own words/],
  ['list_add', { what: 'things' }, 'can you add things to my list?', /asked a question/],
  ['list_add', { what: 'call the bank', due: 'soonish' }, 'call the bank soonish', /which day/],
  ['list_complete', { item: 'call' }, 'mark call as done', /fits: "Call (mom|dad)" \(.+\), "Call/],
  ['list_edit', { item: 'Call mom' }, 'change call mom', /Say what to change/],
  ['list_dismiss', { item: 'the boat' }, 'drop the boat', /Nothing on Your list matches/],
  ['memory_remember', { text: 'You hate jazz' }, 'remember I like tea', /own words/],
  ['memory_forget', { text: 'that' }, 'forget that', /nothing recent/],
])('%s %o after "%s" changes nothing', async (tool, args, said, why) => {
  const source = { type: 'you', label: 'You' } as const;
  // Two items that both start with "Call" make the bare word "call" fit more than one, which the
  // row for `list_complete` needs.
  await addListItem({ what: 'Call mom', kind: 'todo', source });
  await addListItem({ what: 'Call dad', kind: 'todo', source });
  const before = await allListItems();
  const result = await run(tool, args, said);
  expect(result.ok).toBe(false);
  expect(result.content.error).toMatch(why);
  // Compares whole rows, so a changed field would show as well as an added or lost item.
  expect(await allListItems()).toEqual(before);
  expect(await allCards()).toEqual([]);
});

test('clears a due day and snoozes until the morning', async () => {
  await run('list_add', { what: 'pay rent', due: 'Friday' }, 'add pay rent due Friday');
  const said = 'clear the day of pay rent and push it to Monday';
  // One call does both: "none" takes the due day away, and the snooze is set beside it.
  const { content } = await run(
    'list_edit',
    { item: 'pay rent', due: 'none', snooze_until: 'Monday' },
    said,
  );
  expect(content.status).toBe('snoozed');
  const [item] = await allListItems();
  expect(item?.due).toBeUndefined();
  // The Monday after Tuesday, March 3 is March 9, and the snooze ends at eight in the morning.
  expect(item?.snoozedUntil).toBe(new Date(2026, 2, 9, 8).getTime());
});

test('a memory told anew goes back to what it said; a forgotten one comes back', async () => {
  await run(
    'memory_remember',
    { text: 'my sister Ana likes tea' },
    'remember my sister Ana likes tea',
  );
  const [first] = await allCards();
  const told = 'remember my sister Ana likes green tea';
  // Nearly the same fact, so it replaces the card's text: there is still one card, and undo brings
  // the old wording back.
  await run('memory_remember', { text: 'my sister Ana likes green tea' }, told);
  expect(await allCards()).toHaveLength(1);
  await undo();
  expect((await allCards()).map(({ text }) => text)).toEqual([first?.text]);

  // "That" stands for the memory touched last. In the table above nothing was recent, and the same
  // word was refused.
  await run('memory_forget', { text: 'that' }, 'forget that');
  expect(await allCards()).toEqual([]);
  expect(await undo()).toBe("Okay, I'll remember it again: your sister Ana likes tea.");

  // What the listener had forgotten for good stays forgotten.
  await run('memory_forget', { text: 'sister' }, 'forget my sister');
  // Wipes everything between the forgetting and the undo, which must then not bring the sister's
  // card back.
  await forgetEverything();
  await undo();
  expect(await allCards()).toEqual([]);
});
