/*
 * Covers narrowing a station to chosen artists and albums: how a pick matches a song, how picks
 * are searched, how they are stored and announced, and how an offer to narrow is settled. Matching
 * and searching run on made-up songs. The storage and offer tests go through the database and
 * follow the events that listeners receive.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { db, putKv } from '@/core/db';
import { aSong } from '../fixture';
import {
  acceptFocusOffer,
  addPick,
  clearFocus,
  currentFocusOffer,
  declineFocusOffer,
  getFocus,
  offerFocus,
  onFocusChange,
  onFocusOffer,
  removePick,
} from './focus';
import { type FocusPick, focusLabel, trackMatchesPick } from './match';
import { searchPicks } from './search';

const dusk: FocusPick = { kind: 'artist', name: 'Dusk' };
const hill: FocusPick = { kind: 'album', name: 'Hill', artist: 'Vale' };
const minute = 60_000;

// A station's focus is stored in this table, so clearing it lets every test begin without one.
beforeEach(() => db.kv.clear());

it.each<[string, FocusPick, boolean]>([
  ['a guest of the title', { kind: 'artist', name: 'rook' }, true],
  ['both guests as one', { kind: 'artist', name: 'Rook & Ada' }, true],
  ['the album artist', { kind: 'artist', name: 'Léa' }, true],
  ['part of a name', { kind: 'artist', name: 'Du' }, false],
  ['an album by a guest', { kind: 'album', name: 'COAST', artist: 'Ada' }, true],
  ['an album by anyone', { kind: 'album', name: 'Coast', artist: 'Various artists' }, true],
  ['another’s album of that name', { kind: 'album', name: 'Coast', artist: 'Vale' }, false],
  ['no name', { kind: 'album', name: '!' }, false],
])('a pick of %s', (_, pick, expected) => {
  // The guests appear only in the title and the album artist only in its own field, so a match on
  // the artist field alone would miss them.
  const song = aSong('a', { title: 'Left (ft. Rook & Ada) [Live]', albumArtist: 'Lea' });
  expect(trackMatchesPick(song, pick)).toBe(expected);
});

it('finds artists and albums, best first', () => {
  const songs = [
    aSong('1', { artist: 'Vale feat. Coaster', album: 'Hill' }),
    aSong('2', { artist: 'The Coast', album: 'West Coast' }),
    aSong('3', { artist: 'The Coast', album: 'West Coast', artworkId: 'art' }),
    aSong('4', { file: { name: 'a', path: 'x/a' } }),
    aSong('5', { artist: 'Rook', file: { name: 'b', path: 'x/b' } }),
    aSong('6', { source: 'stream', artist: 'Coast FM' }),
  ];
  const { artists, albums } = searchPicks(songs, 'coast');
  // "Coaster" begins with the query and comes before "The Coast" despite having fewer songs. The
  // stream's "Coast FM" is left out.
  expect(artists.map(({ pick, count }) => `${pick.name} ${count}`)).toEqual([
    'Coaster 1',
    'The Coast 2',
  ]);
  // Songs 4 and 5 have different artists but lie in one folder, so they form one album by various
  // artists. West Coast takes its picture from the one song that has it.
  expect(albums).toMatchObject([
    { pick: { name: 'Coast' }, sub: 'Various artists', count: 2 },
    { pick: { name: 'West Coast' }, artworkId: 'art' },
    { pick: { name: 'Hill' }, sub: 'Vale feat. Coaster' },
  ]);
  expect(searchPicks(songs, '', 2).artists).toHaveLength(2);
});

it('keeps what a station is narrowed to, and tells of every change', async () => {
  const changes = vi.fn();
  const off = onFocusChange(changes);
  // Sent at once to show that no addition overwrites another. The last names Hill without an
  // artist and adds no second pick, nor does it undo the library scope.
  await Promise.all([
    addPick('s', dusk),
    addPick('s', hill, 'library'),
    addPick('s', { ...hill, artist: undefined }),
  ]);
  const focus = await getFocus('s');
  expect(focus && focusLabel(focus)).toBe(
    'Playing only Dusk and the album Hill, from your library',
  );
  await removePick('s', dusk);
  await clearFocus('s', 'ended');
  off();
  // Three additions and one removal each report "set", even the addition that changed no pick.
  expect(changes.mock.calls.map(([{ why }]) => why)).toEqual(['set', 'set', 'set', 'set', 'ended']);
  expect(changes).toHaveBeenLastCalledWith({
    stationId: 's',
    why: 'ended',
    was: { picks: [hill], scope: 'library' },
  });
  // A stored value with an unknown kind of pick reads as no focus.
  await putKv('station:focus:s', { picks: [{ kind: 'mood', name: 'x' }] });
  expect(await getFocus('s')).toBeUndefined();
});

it('has one open offer, for a quarter of an hour', async () => {
  // Events without an outcome are passed over, so the list holds just how offers ended.
  const ends: string[] = [];
  const off = onFocusOffer(({ outcome }) => outcome && ends.push(outcome.is));
  await addPick('s', dusk);
  offerFocus('s', [dusk], false, 0);
  // Replaces the first offer, which ends as "gone".
  const { id } = offerFocus('s', [hill], true, 0);
  expect(await acceptFocusOffer('another', 0)).toBeUndefined();
  // Exactly 15 minutes is still in time; one millisecond more, as tried below, is too late. The
  // wrong id before this left the offer open.
  expect(await acceptFocusOffer(id, 15 * minute)).toMatchObject({
    focus: { picks: [dusk, hill], scope: 'library' },
  });
  offerFocus('s', [dusk], false, 0);
  expect(currentFocusOffer(15 * minute + 1)).toBeUndefined();
  offerFocus('s', [dusk], false);
  expect(declineFocusOffer()?.picks).toEqual([dusk]);
  off();
  expect(ends).toEqual(['gone', 'yes', 'gone', 'no']);
});
