/*
 * One example covers the singular, a regular and a special plural, a name list cut after three,
 * and zero counts, which must leave no line at all.
 */
import { expect, test } from 'vitest';
import { joinSummaryLines } from './joinSummaryLines';

test('says what would be added, and names what has a name', () => {
  const adds = {
    stations: ['Night', 'Morning'],
    hosts: ['Nova', 'Ada', 'Ben', 'Cleo', 'Dan'],
    songs: 1,
    playlists: 0,
    brains: 0,
    voices: 0,
    stt: 0,
    memories: 2,
    tracker: 1,
    profile: true,
  };
  expect(joinSummaryLines(adds)).toEqual([
    '2 stations: Night, Morning',
    '5 hosts: Nova, Ada, Ben and 2 more',
    '1 song',
    '2 things your hosts remember',
    '1 item in Your list',
    'Your profile (name, about you)',
  ]);
});
