/*
 * Checks that a key fixes its notes, and that the finished sound has its full length, peak and
 * silent end.
 */
import { expect, test } from 'vitest';
import { chimeTones, stationChime } from './chime';

test('a key always gives the same three notes', () => {
  expect(chimeTones('abc').map(({ at, freq }) => [at, Math.round(freq)])).toEqual([
    [0, 622],
    [0.17, 831],
    [0.34, 988],
  ]);
});

test.each(['seed-station-881:88.1', 'abc'])('the chime of %s is as loud as any', async (key) => {
  const bytes = await stationChime(key).arrayBuffer();
  // A 44-byte header, then 1.7 s × 44,100 = 74,970 samples of two bytes each.
  expect(bytes.byteLength).toBe(149_984);
  const samples = new Int16Array(bytes, 44);
  const [low, high] = [Math.min(...samples), Math.max(...samples)];
  expect(low === -16_384 || high === 16_383).toBe(true);
  expect([low >= -16_384, high <= 16_383, samples.at(-1)]).toEqual([true, true, 0]);
});
