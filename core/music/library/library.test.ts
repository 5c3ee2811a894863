/*
 * Tests albums, search, sorting and the hiding of copies on small songs that differ only in the
 * facts a case needs. Expected ids often stand in one string, which checks the choice of songs and
 * their order at once. Two tests guard work that is used again: unchanged groups must stay the
 * same objects, and a list sorted after changes must equal one sorted from scratch.
 */
import { describe, expect, it } from 'vitest';
import { aSong, idsOf } from '../fixture';
import { groupAlbums, groupArtists } from './albums';
import { hideCopies, playableCopy } from './copies';
import { sortTracks } from './order';
import { filterTracks, matchesQuery } from './search';

describe('albums', () => {
  const at = (path: string) => ({ file: { name: 'x.mp3', path } });

  // Without an album artist the folder decides, and `a` and `A` are one folder. With one the
  // folder does not matter, nor does the case of the name.
  it.each([
    [
      'two artists in two folders',
      [at('a/1.mp3'), { artist: 'Vale', ...at('b/1.mp3') }],
      ['Dusk', 'Vale'],
    ],
    [
      'two artists in one folder',
      [at('a/1.mp3'), { artist: 'Vale', ...at('A/2.mp3') }],
      ['Various artists'],
    ],
    [
      'one album artist in two folders',
      [
        { albumArtist: 'Dusk', ...at('a/1.mp3') },
        { albumArtist: 'DUSK', artist: 'Vale', ...at('b/1.mp3') },
      ],
      ['Dusk'],
    ],
    ['internet radio', [{ source: 'stream' as const }], []],
  ])('%s', (_, songs, artists) => {
    const albums = groupAlbums(songs.map((more, i) => aSong(`${i}`, more)));
    expect(albums.map(({ artist }) => artist)).toEqual(artists);
  });

  it('are in their order, with the first year and cover there is', () => {
    // The order given differs from the track order on purpose. The year 1999 wins because its song
    // comes first in this list, although `one` with 2001 is the first on the album.
    const songs = [
      aSong('bonus', { title: 'B' }),
      aSong('second disc', { discNo: 2, trackNo: 1, year: 1999, artworkId: 'art-1' }),
      aSong('two', { trackNo: 2, addedAt: 9 }),
      aSong('also bonus', { title: 'a' }),
      aSong('one', { trackNo: 1, year: 2001 }),
    ];
    const [album] = groupAlbums(songs);
    // Songs without a number follow the numbered ones of the first disc, sorted by title without
    // regard to case, and the second disc comes after them.
    expect(album?.tracks.map(({ id }) => id)).toEqual([
      'one',
      'two',
      'also bonus',
      'bonus',
      'second disc',
    ]);
    expect(album).toMatchObject({
      year: 1999,
      artworkId: 'art-1',
      addedAt: 9,
      durationMs: 1_000_000,
    });
  });

  it('are worked out anew only where a song changed', () => {
    const songs = [aSong('a'), aSong('b', { album: 'Hill', artist: 'Vale' })];
    const before = groupArtists(songs);
    // The first song is a new object with the same id, the second the very object from before.
    // Only the artist of the second may be reused.
    const after = groupArtists([aSong('a', { liked: true }), songs[1] as never]);
    expect(after.map((artist, i) => artist === before[i])).toEqual([false, true]);
    expect(after[0]?.albums[0]?.tracks[0]?.liked).toBe(true);
  });
});

describe('a search', () => {
  const songs = [
    aSong('a', { title: 'Déjà Vu', artist: 'Mara', genre: 'Soul' }),
    aSong('b', { title: 'Simple', artist: 'Rook & Vale', album: 'Полёт' }),
  ];
  // Words may come in any order and from different fields, but one song must have them all: `deja
  // simple` matches half of each and finds none. A query without a word leaves the list whole.
  it.each([
    ['soul deja', 'a'],
    ['rook and', 'b'],
    ['ПОЛЁТ', 'b'],
    ['deja simple', ''],
    ['', 'a b'],
    ['!!!', 'a b'],
  ])('for "%s" finds %s', (query, found) => {
    expect(idsOf(filterTracks(songs, query))).toBe(found);
  });
  // Here an empty query matches nothing, unlike in the filter above.
  it('of names finds nothing without a word', () => {
    expect([matchesQuery('Déjà Vu', 'vu'), matchesQuery('Déjà Vu', ' ')]).toEqual([true, false]);
  });
});

it('sorts by what was played, and numbers by their value', () => {
  const songs = [
    aSong('10', { playCount: 1, lastPlayedAt: 5 }),
    aSong('9', { playCount: 4 }),
    aSong('newest', { addedAt: 7 }),
  ];
  expect(idsOf(sortTracks(songs, 'title'))).toBe('9 10 newest');
  expect(idsOf(sortTracks(songs, 'plays'))).toBe('9 10 newest');
  // Played songs come first: `10` was played at 5 and stands before `newest`, added at 7 but never
  // played.
  expect(idsOf(sortTracks(songs, 'recent'))).toBe('10 newest 9');
});

it('a large list that has changed is sorted as if it were new', () => {
  // The 2000 songs share 500 titles, four songs to each, so the order among equal titles is tested
  // as well.
  const song = (n: number) => aSong(`${n}`, { title: `Song ${(n * 7919) % 500}`, addedAt: n % 90 });
  const songs = Array.from({ length: 2000 }, (_, n) => song(n));
  // The result is not needed. The call makes the next sort meet a list much like one already
  // sorted.
  sortTracks(songs, 'title');
  const changed = songs.map((one, n) => (n % 40 ? one : { ...one, title: `Other ${n}` }));
  // Drops the first 200 songs and adds 50, which leaves 1,850, among them 45 with a new title.
  const after = [...changed.slice(200), ...Array.from({ length: 50 }, (_, n) => song(n + 5000))];
  const sorted = sortTracks(after, 'title');
  expect(sorted).toHaveLength(after.length);
  // Copies are songs that it has never seen.
  expect(sorted).toEqual(sortTracks(structuredClone(after), 'title'));
});

describe('songs that other devices have too', () => {
  const away = (device: string, id: string, more = {}) =>
    aSong(`${device}-${id}`, { title: id, source: 'remote', ref: `${device}/${id}`, ...more });
  // `phone-a` is 300 seconds long and so counts as another recording than `a`. `phone-c` has
  // another title than `c`, but the same file hash.
  const songs = [
    away('laptop', 'a'),
    away('phone', 'b'),
    away('laptop', 'b'),
    away('phone', 'c', { title: 'renamed', file: { name: 'c.mp3', hash: 'same' } }),
    away('phone', 'a', { durationMs: 300_000 }),
    aSong('a'),
    aSong('c', { file: { name: 'c.mp3', hash: 'same' } }),
  ];
  const available = (ref: string) => ref.startsWith('laptop');

  it('are shown once, from a device within reach', () => {
    const shown = hideCopies(songs, { available });
    // `phone-b` comes first in the list, yet `laptop-b` is shown, since only the laptop is within
    // reach.
    expect(idsOf(shown.tracks)).toBe('laptop-b phone-a a c');
    expect(Object.fromEntries(shown.alsoOn)).toEqual({
      a: ['laptop'],
      c: ['phone'],
      'laptop-b': ['phone'],
    });
    // Without `available` only copies of own songs are hidden, so both copies of `b` stay: 7 songs
    // less 2.
    expect(hideCopies(songs).tracks).toHaveLength(5);
  });

  it('play from the copy that is there', () => {
    const copies = songs.map((song) => playableCopy(song, songs, available)?.id);
    // The undefined one is `phone-a`: its device is out of reach and no other copy matches its
    // length. `phone-c` plays from the listener's own `c`.
    expect(copies).toEqual(['a', 'laptop-b', 'laptop-b', 'c', undefined, 'a', 'c']);
  });
});
