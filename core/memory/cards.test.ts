/*
 * Exercises the stored side of the memory against the real tables: adding, editing, replacing and
 * forgetting cards. The tables are emptied before each test, because the tests share one database
 * and reuse the id `m_1`.
 */
import { beforeEach, expect, test } from 'vitest';
import { db, getKv, putKv } from '@/core/db';
import { addCard, allCards, editCard, forgetEverything, putCard, replaceCards } from './cards';
import { memoryEvents } from './events';
import { memoryCard } from './fixtures';

beforeEach(() => Promise.all([db.memories.clear(), db.journal.clear(), db.kv.clear()]));

const card = memoryCard('m_1', 'You play the cello');

test('what two writers add at once becomes one card', async () => {
  const changes: unknown[] = [];
  const stop = memoryEvents.on('change', (change) => changes.push(change));
  const cello = { text: 'You play the cello', kind: 'about', source: 'callin' } as const;
  // The transactions queue, so the second call already finds the first card and merges into it.
  // That is why the events show one addition and one update.
  await Promise.all([addCard(cello), addCard({ ...cello, text: 'You play cello' })]);
  stop();
  const [stored, ...others] = await allCards();
  expect(others).toEqual([]);
  expect(changes).toMatchObject([{ added: true }, { added: false, card: stored }]);
});

test('only new words count as an edit', async () => {
  // The spaces around the text are trimmed before comparing, so `editedAt` stays unset, while
  // `false` and null take the pin and the end away.
  await putCard({ ...card, pinned: true, expiresAt: 9 });
  const same = await editCard('m_1', {
    text: ' You play the cello ',
    pinned: false,
    expiresAt: null,
  });
  expect(same).toEqual({ ...card, updatedAt: expect.any(Number) });
  expect(await editCard('m_1', { text: 'You play the viola' }, 5)).toMatchObject({ editedAt: 5 });
  expect(await editCard('m_2', { pinned: true })).toBeUndefined();
});

test('an edit follows the rules for what may be kept', async () => {
  await putCard(card);
  // An edit may bring in a sensitive topic, which is marked and not refused; a secret throws.
  // Plain words afterwards clear the mark.
  expect((await editCard('m_1', { text: 'You had surgery' }))?.sensitive).toBe(true);
  await expect(editCard('m_1', { text: 'Your PIN is 4711' })).rejects.toThrow('never kept');
  expect((await editCard('m_1', { text: 'You play the viola' }))?.sensitive).toBeUndefined();
});

test('a brain does not undo what the listener changed while it thought', async () => {
  await putCard(card);
  await editCard('m_1', { pinned: true });
  // `card` is the copy from before the pin, so its `updatedAt` no longer matches the stored one.
  // Had it matched, the card would have been deleted, as nothing is put in its place.
  expect(await replaceCards([card])).toBe(false);
  expect(await allCards()).toHaveLength(1);
});

test('nothing forgotten can be undone back', async () => {
  await putCard(card);
  const kept = { id: 'c2', undo: { op: 'list-remove', id: 'x' } };
  // Entries that undo a memory change are taken out of the log, while the unrelated `list-remove`
  // has to survive.
  await putKv('agent:changes', [
    { id: 'c1', undo: { op: 'memory-restore', card } },
    kept,
    { id: 'c3', undo: { op: 'memory-remove', id: 'm_1' } },
  ]);
  await putKv('memory:upkeep', { consolidatedAt: 1 });
  await forgetEverything();
  expect(await allCards()).toEqual([]);
  expect((await getKv('agent:changes'))?.value).toEqual([kept]);
  expect(await getKv('memory:upkeep')).toBeUndefined();
});
