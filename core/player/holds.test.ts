/*
 * Runs BreakHolds on fake time, which also moves Date.now, the clock its watchdog reads. The first
 * half measures how long a job that never settles goes on under different limits. The second
 * follows two jobs in one run, where the first throws.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BreakHolds } from './holds';
import type { HoldLimits } from './types';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const forever = () => new Promise(() => {});

/** How long a job may go on that never ends, in ms. */
async function endsAfter(limits?: HoldLimits, voiceBusy = false): Promise<number> {
  const holds = new BreakHolds({ voiceBusy: () => voiceBusy, stopVoice() {}, onChange() {} });
  const start = Date.now();
  holds.add(forever, limits);
  let took = 0;
  void holds.run().then(({ reason }) => {
    expect(reason).toBe('timeout');
    took = Date.now() - start;
  });
  await vi.advanceTimersByTimeAsync(700_000);
  return took;
}

test.each<[what: string, limits: HoldLimits | undefined, busy: boolean, ms: number]>([
  ['a silent one', undefined, false, 25_000],
  ['one that speaks', undefined, true, 180_000],
  ['one with too small a limit', { maxMs: 10 }, true, 50],
  ['one with too large a limit', { maxMs: 900_000 }, true, 600_000],
  ['one without an idle limit of its own', { idleMs: 0, maxMs: 10_000 }, false, 10_000],
])('%s that never ends is ended', async (_, limits, busy, ms) => {
  const took = await endsAfter(limits, busy);
  expect(took).toBeGreaterThan(ms);
  // The watchdog looks at most 500 ms apart and wants a limit exceeded, not just reached: with
  // 25,000 ms allowed, the look at 25,000 passes and the one at 25,500 ends the job.
  expect(took).toBeLessThanOrEqual(ms + 500);
});

test('breaks air one after another, also past one that fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const told: unknown[] = [];
  const holds = new BreakHolds({
    voiceBusy: () => false,
    stopVoice() {},
    onChange: (holding) => told.push(holding),
  });
  holds.add(async () => {
    told.push('first');
    throw new Error('No lines');
  });
  holds.add(async () => told.push('second'));
  const run = holds.run();
  // Jobs start from a timer, so awaiting the run before the clock moves would hang.
  await vi.advanceTimersByTimeAsync(10);
  expect(await run).toEqual({ reason: 'done', intro: false });
  expect(told).toEqual([true, 'first', 'second', false]);
});
