/*
 * Pins down how a song is known again on this device and on others: by the hash of a stream or
 * file, by tags and length, by its ref and by its published id. The expected hashes are written
 * out, so a change in how they are worked out fails here. The last test covers the likes and plays
 * kept for songs of other devices.
 */
import { expect, it } from 'vitest';
import { aSong } from '../fixture';
import {
  mergeRemoteStats,
  parseRemoteRef,
  type RemoteStats,
  shareHash,
  shareIdOf,
  uniqueShareId,
} from './remote';
import { fileHash, SongIndex } from './songIndex';

it('songs and files have the names that other devices worked out', async () => {
  const stream = aSong('a', { source: 'stream', ref: 'https://radio.example/live.mp3' });
  expect(shareHash(stream)).toBe('s177f3233f646c7');
  expect(await fileHash(new Blob([new Uint8Array(100)]))).toBe('2s-08b1159366c7f90bbc3b73a987c9');
});

it('a song that is there already is found by its file, or by its tags and length', () => {
  const song = aSong('song', { title: 'Été', album: 'One', durationMs: 261_000 });
  const radio = aSong('radio', { source: 'stream', title: 'Live', file: { name: '', hash: 'h' } });
  const index = new SongIndex([song, radio, aSong('marks', { title: '!!!' })]);
  const find = (facts: object) => index.find({ ...song, ...facts })?.id;
  // Accents, case and marks do not count, and a length 1.5 seconds off is still the same song. At
  // 2.5 seconds it is another one.
  expect(find({ title: 'ETE!', durationMs: 262_500 })).toBe('song');
  expect(find({ durationMs: 263_500 })).toBeUndefined();
  // A length of 0 is an unknown one, so the tags decide alone.
  expect(find({ durationMs: 0 })).toBe('song');
  // A title of nothing but marks finds no song, although the index holds one with that very title.
  expect(find({ title: '!!!', album: '' })).toBeUndefined();
  const untagged = { title: 'Track 01', artist: 'Unknown artist', album: 'Unknown album' };
  const first = new SongIndex([aSong('first', { ...untagged, file: { name: '', hash: '1' } })]);
  expect(first.find({ ...untagged, hash: '2' })).toBeUndefined();
  expect(first.find({ ...untagged, hash: '1' })?.id).toBe('first');
  expect(index.find({ ...radio, file: undefined })).toBeUndefined();
  // The other facts are those of `song`, yet the hash wins and finds the radio, which its tags
  // alone did not.
  expect(find({ hash: 'h' })).toBe('radio');
});

// A ref needs exactly one slash with something on both sides, and no space.
it.each([
  ['lap/song_1', { deviceId: 'lap', songId: 'song_1' }],
  ['/song', undefined],
  ['lap/', undefined],
  ['lap/a/b', undefined],
  ['my lap/song', undefined],
])('the song on another device behind %s', (ref, song) => {
  expect(parseRemoteRef(ref)).toEqual(song);
});

it('every published song has an id of its own', () => {
  const song = aSong('a', { shareId: 'fixed' });
  expect(shareIdOf(song)).toBe('fixed');
  expect(shareIdOf({ ...song, shareId: 'not valid' })).toBe(shareHash(song));
  const taken = new Set([shareHash(song)]);
  const second = uniqueShareId(song, taken);
  // `add` changes `taken` itself, so the check below asks for a third id, with the hash and
  // `second` both in use.
  expect(uniqueShareId(song, taken.add(second))).not.toBe(second);
  expect(taken).not.toContain(uniqueShareId(song, taken));
});

it('likes and plays outlast the device they belong to, the newest 20,000 of them', () => {
  const full = Object.fromEntries(
    Array.from({ length: 20_000 }, (_, at): [string, RemoteStats] => [`${at}`, { at, addedAt: 1 }]),
  );
  const merged = mergeRemoteStats(
    full,
    [aSong('liked', { liked: true, playCount: 0 }), aSong('plain', { playCount: 0 })],
    99_999,
  );
  expect(Object.keys(merged)).toHaveLength(20_000);
  expect(merged.liked).toMatchObject({ at: 99_999, liked: true });
  // The plain song has neither a like nor a play and is not kept. Song 0 is the oldest and makes
  // room for the liked one.
  expect([merged.plain, merged[0]]).toEqual([undefined, undefined]);
});
