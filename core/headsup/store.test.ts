/*
 * Checks the stored list of heads-ups, the claims on them, the daily note allowance and the choice
 * of when one airs. The clock stands at a fixed `now`, and the key-value table is emptied before
 * each test. Claims live in the memory of the store module and are not emptied, so a test that
 * claims an id has to release it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { db } from '@/core/db';
import {
  addHeadsUps,
  claimHeadsUp,
  countHeadsUpNote,
  type HeadsUp,
  listHeadsUps,
  makeHeadsUp,
  markHeadsUpsAired,
  pendingHeadsUps,
  releaseHeadsUp,
  snoozeLastHeadsUp,
} from './store';
import { headsUpTiming } from './timing';

const minute = 60_000;
const hour = 60 * minute;
const now = new Date(2026, 2, 5, 15).getTime();

const found = (id: string, rest: Partial<HeadsUp> = {}) =>
  makeHeadsUp({ id, kind: 'new', title: id, fact: '', why: '', major: false, at: now, ...rest });

beforeEach(async () => {
  // Fakes Date alone; real timers keep running for the database and whatever else waits on them.
  vi.useFakeTimers({ now, toFake: ['Date'] });
  await db.kv.clear();
});
afterEach(() => vi.useRealTimers());

const pendingIds = async () => (await pendingHeadsUps(now)).map(({ id }) => id);

it('keeps each heads-up once, also when two checks add at the same time', async () => {
  const added = await Promise.all([
    addHeadsUps([found('a'), found('a'), found('b')]),
    addHeadsUps([found('b'), found('c')]),
  ]);
  // `a` is doubled within one call and `b` across two. The second call sees what the first stored,
  // so it adds `c` alone.
  expect(added.map((list) => list.map(({ id }) => id))).toEqual([['a', 'b'], ['c']]);
  expect(await listHeadsUps()).toHaveLength(3);
});

it('offers only what is still worth saying', async () => {
  await addHeadsUps([
    found('fresh'),
    found('stale', { at: now - 3 * hour - 1 }),
    found('running', { start: now - 11 * minute }),
    found('off', { kind: 'cancelled', start: now - 20 * minute }),
    found('begun', { kind: 'reminder', start: now }),
    found('soon', { kind: 'reminder', start: now + minute }),
  ]);
  // `stale` is a millisecond past three hours, `running` began 11 minutes ago where 10 are
  // allowed, and `begun` starts right now, too late for a reminder. `off` began 20 minutes ago but
  // stays, being a cancellation.
  expect(await pendingIds()).toEqual(['fresh', 'off', 'soon']);
  expect([claimHeadsUp('fresh'), claimHeadsUp('fresh')]).toEqual([true, false]);
  expect(await pendingIds()).toEqual(['off', 'soon']);
  releaseHeadsUp('fresh');
  await markHeadsUpsAired(['off'], 'break', 'It is off.');
  // `fresh` is back because a claim only hides it and leaves its state pending.
  expect(await pendingIds()).toEqual(['fresh', 'soon']);
});

it('snoozes the one that aired last, while the listener can mean it', async () => {
  await addHeadsUps([found('a'), found('b')]);
  await markHeadsUpsAired(['a'], 'breakin');
  vi.setSystemTime(now + minute);
  await markHeadsUpsAired(['b'], 'breakin');
  // `b` aired at minute 1, so at minute 17 it is 16 minutes old and past the limit of 15. At
  // minute 16 it is exactly 15, which still counts.
  expect(await snoozeLastHeadsUp(now + 17 * minute)).toBeUndefined();
  expect(await snoozeLastHeadsUp(now + 16 * minute)).toMatchObject({ id: 'b', state: 'snoozed' });
  expect(await listHeadsUps()).toMatchObject([{ state: 'aired' }, { state: 'snoozed' }]);
});

it('lets brains write forty notes a day', async () => {
  const notes = await Promise.all(Array.from({ length: 41 }, () => countHeadsUpNote()));
  expect(notes.filter(Boolean)).toHaveLength(40);
  expect(await countHeadsUpNote(now + 24 * hour)).toBe(true);
});

describe('a heads-up airs', () => {
  const major = { major: true, kind: 'cancelled' } as const;
  const reminder = { major: false, kind: 'reminder' } as const;
  const quiet = { breakInsLastHour: 0 };
  // The rows sit on the limits: 90,000 ms of song left means waiting for its end, one more means
  // breaking in. Three break-ins in the last hour are enough to hold back the next.
  it.each([
    ['nextBreak', { major: false, kind: 'new' } as const, quiet],
    ['breakin', major, { ...quiet, songLeftMs: 90_001 }],
    ['afterSong', major, { ...quiet, songLeftMs: 90_000 }],
    ['afterSong', reminder, { breakInsLastHour: 3 }],
    ['afterSong', major, { ...quiet, breakIn: 'after' }],
    ['nextBreak', major, { ...quiet, breakIn: 'off', breakAfterSong: true }],
    ['afterSong', reminder, { ...quiet, breakIn: 'off', breakAfterSong: true }],
  ] as const)('%s: %j with %j', (timing, headsUp, state) => {
    expect(headsUpTiming(headsUp, state)).toBe(timing);
  });
});
