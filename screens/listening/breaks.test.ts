/*
 * Checks the sentence about the songs around a break: with both, one or none, and for a call-in,
 * which names just the song before it.
 */
import { expect, test } from 'vitest';
import type { BreakRecord, SongSummary } from '@/core/db';
import { breakSongsText } from './breaks';

const tide = { title: 'Low Tide', artist: 'Lamps' } as SongSummary;
const sunday = { title: 'Sunday', artist: '' } as SongSummary;

test.each<[string, Partial<BreakRecord>]>([
  ['After Low Tide · Lamps, before Sunday', { songBefore: tide, songAfter: sunday }],
  ['After Sunday', { songBefore: sunday }],
  ['Before Low Tide · Lamps', { songAfter: tide }],
  ['', {}],
  ['During Sunday', { topics: ['callin'], songBefore: sunday, songAfter: tide }],
  ['', { topics: ['callin'], songAfter: tide }],
])('"%s"', (text, around) => {
  // The spread comes last, so a case can replace the empty topics; without that default,
  // `includes` would fail on undefined.
  expect(breakSongsText({ topics: [], ...around } as unknown as BreakRecord)).toBe(text);
});
