/*
 * Checks how long marks count, which one goes at the cap, and how another device's marks merge
 * with those stored here. Both tests write real entries, so the stored one is deleted before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { deleteKv } from '@/core/db';
import { songs } from './player.fixture';
import {
  clearUnplayable,
  markUnplayable,
  mergeSyncedMarks,
  unplayableIds,
  unplayableMarks,
} from './unplayable';

const day = 24 * 60 * 60 * 1000;
const now = Date.now();
const [a, b] = [songs('a'), songs('b')];

beforeEach(() => deleteKv('player:unplayable'));

test('a mark counts for 14 days, and the oldest beyond 2,000 goes', async () => {
  // At `now` this mark is one second short of 14 days old and counts; at `now + 1000` it is
  // exactly 14 days old and doesn't.
  await markUnplayable(a, 'Removed', 100, now - 14 * day + 1000);
  await markUnplayable(b, 'Removed', undefined, now - day);
  expect(await unplayableIds(now)).toEqual(new Set('ab'));
  expect(await unplayableIds(now + 1000)).toEqual(new Set('b'));
  // With a and b these make 2,001 marks that all still count, so only the cap can remove a, the
  // oldest.
  await markUnplayable(
    Array.from({ length: 1999 }, (_, n) => ({ id: `${n}` })),
    'Removed',
    undefined,
    now,
  );
  const ids = await unplayableIds(now);
  expect([ids.size, ids.has('a'), ids.has('b')]).toEqual([2000, false, true]);
});

test('marks of another device count where they are newer', async () => {
  await markUnplayable(songs('abc'), 'Here', undefined, now - day);
  await mergeSyncedMarks(
    {
      a: { reason: 'There', at: now },
      b: { reason: 'There', at: now - 2 * day },
      d: { reason: 'There', at: now - 15 * day },
    },
    ['c'],
    now,
  );
  expect(await unplayableMarks(now)).toEqual({
    a: { reason: 'There', at: now },
    b: { reason: 'Here', at: now - day },
  });
  await clearUnplayable('a');
  expect(await unplayableIds(now)).toEqual(new Set('b'));
});
