/*
 * Runs `raceLinks` on a faked clock, where each row scripts when the direct and the relay way work
 * or fail. One helper plays both ways: it rejects when its attempt is stopped and asks `claim`
 * before it resolves. The outcome is one text of winner or error code and elapsed time, so a wrong
 * winner and a wrong moment both fail the row.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { LinkError, type LinkErrorReason } from './linkError';
import { type LinkTry, raceLinks } from './raceLinks';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** After so many ms it works, or fails for this reason. */
type Way = [afterMs: number, outcome: 'works' | LinkErrorReason];

describe('connecting in two ways', () => {
  // A relay's time counts from its own start. Ready after 500, it wins at 3500 behind the head
  // start of 3000, but at 1500 when the direct way fails at 1000.
  it.each<[string, { direct: Way; relay?: Way; relays?: boolean }, string]>([
    ['takes a quick direct link alone', { direct: [2900, 'works'] }, 'direct after 2900'],
    [
      'takes the server when it is ready first',
      { direct: [9000, 'works'], relay: [500, 'works'] },
      'relay after 3500',
    ],
    [
      'keeps the direct link that was ready first',
      { direct: [3200, 'works'], relay: [500, 'works'] },
      'direct after 3200',
    ],
    [
      'asks the server as soon as a direct link is impossible',
      { direct: [1000, 'unreachable'], relay: [500, 'works'] },
      'relay after 1500',
    ],
    [
      'ends at once with a device that shares nothing',
      { direct: [4000, 'not_sharing'], relay: [5000, 'works'] },
      'not_sharing after 4000',
    ],
    [
      'tells of the used up server only when the direct link has failed too',
      { direct: [9000, 'unreachable'], relay: [100, 'relay_limit'] },
      'relay_limit after 9000',
    ],
    [
      'waits for the direct link where the server has failed',
      { direct: [9000, 'works'], relay: [100, 'unreachable'] },
      'direct after 9000',
    ],
    [
      'has one way where the server stopped passing on',
      { direct: [4000, 'unreachable'], relays: false },
      'unreachable after 4000',
    ],
    [
      'ends when everything closes',
      { direct: [90_000, 'works'], relay: [90_000, 'works'] },
      'no_hub after 60000',
    ],
  ])('%s', async (_, { direct, relay, relays = true }, outcome) => {
    const startedAt = Date.now();
    const close = new AbortController();
    setTimeout(() => close.abort(new LinkError('no_hub', 'Closed')), 60_000);
    const go = (name: string, way: Way | undefined, { stop, claim }: LinkTry) =>
      new Promise<string>((resolve, reject) => {
        // A plain error has no `code`, so a relay that is tried against the rules shows up as
        // 'undefined' in the outcome.
        if (!way) return reject(new Error('Not to be tried'));
        stop.signal.addEventListener('abort', () => reject(stop.signal.reason));
        setTimeout(() => {
          if (way[1] !== 'works') reject(new LinkError(way[1], ''));
          else if (claim()) resolve(name);
        }, way[0]);
      });
    const race = raceLinks({
      direct: (attempt) => go('direct', direct, attempt),
      relay: (attempt) => go('relay', relay, attempt),
      relays: () => relays,
      headStartMs: 3000,
      signal: close.signal,
    });
    // Attached before the clock moves, so a rejection finds its handler and the time is read when
    // the race ends, not after the full 100,000 ms.
    const ended = race
      .catch(({ code }) => code)
      .then((how) => `${how} after ${Date.now() - startedAt}`);
    await vi.advanceTimersByTimeAsync(100_000);
    expect(await ended).toBe(outcome);
  });
});
