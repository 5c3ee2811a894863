/*
 * Checks how long `waitForMetadata` waits for an element that stays silent, and with which words
 * it gives up. `outcome` starts one wait, reports a remote song as slow at the given seconds, and
 * returns the result with the time it took. The clock is fake, so the seconds are exact.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { aDevice, linkDevices } from '@/bench/devices';
import { waitForMetadata } from './element';
import { song } from './player.fixture';
import { setDevicesLogger, setRemoteStatus } from './remoteSongs';

const log: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  log.length = 0;
  linkDevices(undefined, aDevice('abcdefghij', { name: 'Laptop' }));
  setDevicesLogger((line) => log.push(line));
});
afterEach(() => {
  vi.useRealTimers();
  linkDevices();
  setDevicesLogger();
});

/** What comes of a wait for an element that never tells anything, and after how many seconds. */
async function outcome(source: 'local' | 'stream' | 'remote', slowAt: number[] = []) {
  // No metadata at the start and no event later, so only the time limits can settle the wait.
  const element = Object.assign(new EventTarget(), { readyState: 0, error: null });
  const start = Date.now();
  const ref = 'abcdefghij/song';
  let end = '';
  const tell = (what: string) => {
    end = `${what} after ${(Date.now() - start) / 1000} s`;
  };
  void waitForMetadata(element, song('a', { source, ref }), new AbortController().signal).then(
    () => tell('loaded'),
    (error: Error) => tell(error.message),
  );
  for (const second of slowAt) {
    setTimeout(() => setRemoteStatus(ref, 'slow'), second * 1000);
  }
  // Well past the longest wait in the table, 45 s.
  await vi.advanceTimersByTimeAsync(100_000);
  return end;
}

// The wait is 20 s, and a slow report starts it anew: 15 + 20 = 35. Reports can't stretch it
// without end: the one at 44 would give 64, but the wait stops at 45.
test.each<[source: Parameters<typeof outcome>[0], slowAt: number[], end: string]>([
  ['local', [], 'The song took too long to load after 20 s'],
  ['stream', [], 'loaded after 20 s'],
  ['remote', [], "Couldn't reach Laptop after 20 s"],
  ['remote', [15], 'Laptop took too long to read this song from its music folder after 35 s'],
  [
    'remote',
    [15, 30, 44],
    'Laptop took too long to read this song from its music folder after 45 s',
  ],
])('a silent %s song, slow at %j s: %s', async (source, slowAt, end) => {
  expect(await outcome(source, slowAt)).toBe(end);
});

test('the devices log tells of a remote song that was given up', async () => {
  await outcome('remote', [1]);
  // Slow at 1 s plus 20 s gives 21000 ms. The log shows only the first eight characters of the
  // device's id.
  expect(log).toEqual(['remote song abcdefgh/song gave up at the player after 21000 ms (slow)']);
});
