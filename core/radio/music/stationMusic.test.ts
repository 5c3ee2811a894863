/*
 * Checks which songs a station gets, in what order they play, and how a halt caused by an offline
 * device is noticed. The first group fills the library and reads stationTracks with shuffle off,
 * so the lists can be compared as strings of ids. The second gives playOrder ready-made tracks and
 * seeded chance, without the database. The last test walks an AwayWatch through player states on a
 * fake clock, where the delays decide the outcome.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { aDevice, linkDevices } from '@/bench/devices';
import { addTracks, db, type StationSource, savePlaylist, type Track } from '@/core/db';
import { type StationFocus, setFocus } from '@/core/music';
import { markUnplayable } from '@/core/player';
import { aStation, seeded } from '../fixture';
import { AwayWatch, playOrder, stationTracks } from '.';
import { aTrack as song } from './fixture';

/**
 * Devices that the AwayWatch test counts as out of reach. The watch asks through a callback, so a
 * change here takes effect at its next question.
 */
const away = new Set<string>();
const onLaptop = (id: string, more: Partial<Track> = {}) =>
  song(id, { source: 'remote', ref: `laptop/${id}`, ...more });
const ids = (tracks: readonly Track[]) => tracks.map(({ id }) => id).join(' ');

beforeEach(async () => {
  await Promise.all(db.tables.map((table) => table.clear()));
  linkDevices(undefined, aDevice('laptop'));
});
afterEach(() => {
  away.clear();
  linkDevices();
  // Done here and not at the end of the test, so that a failing one does not leave the others on a
  // clock that stands still.
  vi.useRealTimers();
});

const list = (sources: StationSource[], focus?: StationFocus) =>
  stationTracks(aStation({ sources, shuffle: false }), { focus });

describe('the songs of a station', () => {
  // "copy of a" has the title of a and lies on the laptop, so it must give way to the own copy.
  // The stream is liked but is no song, so it must not show up among the liked ones.
  beforeEach(() =>
    addTracks([
      song('a', { addedAt: 4, liked: true }),
      song('b', { addedAt: 3, artist: 'Vale' }),
      onLaptop('c', { addedAt: 2 }),
      onLaptop('copy of a', { addedAt: 1, title: 'a' }),
      song('radio', { source: 'stream', liked: true }),
    ]),
  );

  it('come from all its sources, once each, with the own copies of other devices’ songs', async () => {
    // The playlist names a song that does not exist and has b twice; "b a" is what should remain.
    const { id: ref } = await savePlaylist({
      name: 'Mix',
      source: 'local',
      trackIds: ['b', 'gone', 'a', 'b'],
    });
    // One stream that exists takes over the whole station, and so does another app, whatever other
    // sources there are. A deleted stream is passed over, and the liked songs play.
    const sources: [StationSource[], string][] = [
      [[{ kind: 'liked' }, { kind: 'library' }], 'a b c'],
      [[{ kind: 'playlist', ref }], 'b a'],
      [[{ kind: 'library' }, { kind: 'stream', ref: 'radio' }], 'radio'],
      [[{ kind: 'stream', ref: 'deleted' }, { kind: 'liked' }], 'a'],
      [[{ kind: 'library' }, { kind: 'anyapp' }], ''],
    ];
    for (const [source, expected] of sources)
      expect(ids((await list(source)).tracks)).toBe(expected);
  });

  it('leave out what does not play now, unless nothing else is there', async () => {
    linkDevices(undefined, aDevice('laptop', { online: false }));
    expect(await list([{ kind: 'library' }])).toMatchObject({ leftOut: ['laptop'] });
    const { id: ref } = await savePlaylist({ name: 'Far', source: 'local', trackIds: ['c'] });
    // The playlist's one song is out of reach and is still returned, while `leftOut` tells which
    // device is missing.
    expect(await list([{ kind: 'playlist', ref }])).toMatchObject({
      tracks: [{ id: 'c' }],
      leftOut: ['laptop'],
    });
    // With a broken and the laptop offline, the library comes down to b. The liked songs consist
    // of a alone, so there the broken song stays.
    await markUnplayable([{ id: 'a' }], 'broken');
    expect(ids((await list([{ kind: 'library' }])).tracks)).toBe('b');
    expect(ids((await list([{ kind: 'liked' }])).tracks)).toBe('a');
  });

  it('are narrowed by a focus, until no song is left for it', async () => {
    const station = aStation({ sources: [{ kind: 'liked' }], shuffle: false });
    const vale: StationFocus = { picks: [{ kind: 'artist', name: 'Vale' }], scope: 'station' };
    await setFocus(station.id, vale);
    // Vale's song is not liked, so the focus finds nothing in the station. It is reported as ended
    // and the station's own songs play.
    expect(await stationTracks(station)).toMatchObject({ tracks: [{ id: 'a' }], focusEnded: vale });
    // The same pick over the whole library does find b.
    await setFocus(station.id, { ...vale, scope: 'library' });
    expect(await stationTracks(station)).toMatchObject({
      tracks: [{ id: 'b' }],
      focus: { scope: 'library' },
    });
    // Null means no focus at all, whereas leaving the option out would read the stored one.
    expect((await stationTracks(station, { focus: null })).focusEnded).toBeUndefined();
  });
});

describe('the order of play', () => {
  const seven = [...'abcdefg'].map((id) => song(id));
  // Seeded chance makes a failing order come up again on the next run.
  const order = (tracks: Track[], shuffle: boolean, after?: string) =>
    playOrder({ tracks, leftOut: [] }, shuffle, { after, random: seeded(7) });

  it('repeats few songs, and none twice in a row', () => {
    for (let n = 2; n <= 7; n++) {
      const played = order(seven.slice(0, n), true, 'a');
      expect(played.length).toBeGreaterThanOrEqual(60);
      // The song that played before is put in front, so a repeat across that seam is caught too.
      expect(
        ['a', ...played.map(({ id }) => id)].filter((id, i, all) => id === all[i + 1]),
      ).toEqual([]);
    }
    // Seven songs fill nine whole rounds, 63 in all, as eight would give 56 and stay below the 60
    // checked above.
    expect(order(seven, true)).toHaveLength(63);
    expect(order([], true)).toEqual([]);
  });

  it('goes on behind the song that plays, also when it is the only one', () => {
    expect(ids(order(seven, false, 'e').slice(0, 5))).toBe('f g a b c');
    // A song that is not in the list gives no place to go on from, so play starts at the top.
    expect(ids(order(seven, false, 'other').slice(0, 2))).toBe('a b');
    expect(order(seven.slice(0, 1), false, 'a').length).toBeGreaterThanOrEqual(60);
  });

  it('keeps albums in their order and takes turns with the artists', () => {
    // Handed over out of order on purpose. Disc goes before track number, and the song without a
    // number comes last on its disc, ahead of d2.
    const album = [
      song('bonus', { title: 'Bonus' }),
      song('d2', { discNo: 2, trackNo: 1 }),
      song('t2', { trackNo: 2 }),
      song('t1', { trackNo: 1 }),
    ];
    const tracks = [
      ...album,
      song('v1', { artist: 'Vale', album: 'Hill' }),
      song('v2', { artist: 'Vale', album: 'Hill' }),
    ];
    const coast = { kind: 'album', name: 'Coast' } as const;
    const played = (picks: StationFocus['picks'], after?: string) =>
      ids(
        playOrder({ tracks, leftOut: [], focus: { picks, scope: 'station' } }, false, {
          after,
        }).slice(0, 6),
      );
    expect(played([coast])).toBe('t1 t2 bonus d2 t1 t2');
    expect(played([coast], 't2')).toBe('bonus d2 t1 t2 bonus d2');
    const both = [{ kind: 'artist', name: 'Vale' } as const, coast];
    // The picks alternate and each goes round by itself: Vale is back at v1 while the album has
    // just reached its third song.
    expect(played(both)).toBe('v1 t1 v2 t2 v1 bonus');
    // Since t1 came from the album, it is Vale's turn, and the album goes on with t2.
    expect(played(both, 't1')).toBe('v1 t2 v2 bonus v1 d2');
  });
});

it('knows that the music stopped for want of an offline device, and when it is back', () => {
  vi.useFakeTimers({ now: 100_000 });
  const onBack = vi.fn();
  const watch = new AwayWatch({ onBack, available: (id) => !away.has(id) });
  // Plays, meets an offline song, and stops `ms` later; tells whether the watch blames the device
  // for it.
  const stopsAfter = (ms: number) => {
    watch.state('playing');
    watch.offline();
    vi.advanceTimersByTime(ms);
    watch.state('idle');
    return watch.halted;
  };
  watch.built({ tracks: [onLaptop('c')], leftOut: [] });
  // The laptop is still within reach here, so the stop has another reason.
  expect(stopsAfter(2000)).toBe(false);
  away.add('laptop');
  // Five seconds between the offline song and the stop are too many to link the two; the two
  // seconds below are not.
  expect(stopsAfter(5000)).toBe(false);
  expect(stopsAfter(2000)).toBe(true);
  expect(onBack).not.toHaveBeenCalled();
  away.clear();
  vi.advanceTimersByTime(4000);
  expect(onBack).toHaveBeenCalledOnce();
  // Once the device is back, no timer may be left running.
  expect(vi.getTimerCount()).toBe(0);
});
