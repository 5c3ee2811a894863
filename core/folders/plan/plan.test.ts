/*
 * Checks which files `skipReason` leaves out and what `reconcileScan` plans for small libraries
 * and scans. `file` and `stored` build a scanned file and a library song from the same path, so
 * their ref, size and time agree unless a test overrides them. `plan` reduces the result to paths
 * and ids, so that a whole plan is compared at once.
 */
import { expect, it } from 'vitest';
import type { Track } from '@/core/db';
import type { ScannedSong } from '../types';
import { reconcileScan } from './reconcile';
import { skipReason } from './skips';

/**
 * The size follows the length of the name: "moved.mp3" and "fresh.mp3" are both 1009 bytes. No
 * title is set, so matching by tags never comes into play here.
 */
const file = (path: string, more: Partial<ScannedSong> = {}): ScannedSong => {
  const folder = path.slice(0, path.lastIndexOf('/'));
  const name = path.slice(folder.length + 1);
  const facts = { size: 1000 + name.length, modifiedAt: 5, durationMs: 0, mime: 'audio/mpeg' };
  return { ref: `desktop:r/${path}`, path, folder, name, kind: 'music', ...facts, ...more };
};
/**
 * With `lengthV` at 2 the check for a wrong duration stays out of it; size and time alone decide
 * whether a song changed.
 */
const stored = (path: string, more: Partial<Track> = {}): Track => {
  const { ref, name, size, modifiedAt } = file(path);
  return {
    ...{ id: path, source: 'device', ref, title: name, artist: 'Dusk', album: 'Coast' },
    ...{ durationMs: 200_000, playCount: 0, addedAt: 0, createdAt: 0, updatedAt: 0 },
    file: { name, path, size, modifiedAt, lengthV: 2 },
    ...more,
  };
};

it.each([
  ['Music/Podcasts/a.mp3', 'folder'],
  ['WhatsApp Audio/a.mp3', 'folder'],
  ['Music/.trash/a.mp3', 'folder'],
  ['Podcast Favourites/a.mp3', undefined],
  ['Music/a.txt', 'type'],
])('%s is left out for its %s', (path, why) => {
  // The default "audio/mpeg" would let a.txt pass in spite of its ending.
  const mime = path.endsWith('txt') ? 'text/plain' : 'audio/mpeg';
  expect(skipReason(file(path, { mime }))).toBe(why);
});

const options = { platform: 'desktop' } as const;
const plan = async (...args: Parameters<typeof reconcileScan>) => {
  const { add, remove, move, update, duplicates, unreachable } = await reconcileScan(...args);
  return {
    add: add.map(({ path }) => path),
    remove: remove.map(({ id }) => id),
    move: move.map(({ track, song }) => `${track.id} > ${song.path}`),
    ...{ update: update.map(({ track }) => track.id), duplicates, unreachable },
  };
};
const nothing = { add: [], remove: [], move: [], update: [], duplicates: 0, unreachable: 0 };

it('takes up what is new, changed, moved and gone', async () => {
  const library = [stored('A/same.mp3'), stored('A/new tags.mp3'), stored('A/gone.mp3')];
  // "new tags.mp3" differs by its time, 6 against 5. "moved.mp3" matches by name and size, while
  // "fresh.mp3" shares just the size and is new.
  const found = [
    file('A/same.mp3'),
    file('A/new tags.mp3', { modifiedAt: 6 }),
    file('B/moved.mp3'),
    file('A/fresh.mp3'),
  ];
  expect(await plan([...library, stored('A/moved.mp3')], found, options)).toEqual({
    ...nothing,
    add: ['A/fresh.mp3'],
    remove: ['A/gone.mp3'],
    move: ['A/moved.mp3 > B/moved.mp3'],
    update: ['A/new tags.mp3'],
  });
});

it('takes up a copy when the song that it is a copy of is gone', async () => {
  const copy = file('B/copy.mp3');
  // "copy.mp3" has 8 letters, so the signature is "1008:5", the one that the scan yields.
  const record = {
    sig: `${copy.size}:5`,
    why: 'duplicate',
    v: 3,
    of: stored('A/a.mp3').ref,
  } as const;
  const skipped = { [copy.ref]: record };
  const library = [stored('A/a.mp3')];
  const both = [file('A/a.mp3'), copy];
  expect(await plan(library, both, { ...options, skipped })).toEqual({ ...nothing, duplicates: 1 });
  expect(await plan(library, [copy], { ...options, skipped })).toEqual({
    ...nothing,
    add: ['B/copy.mp3'],
    remove: ['A/a.mp3'],
  });
});

it('removes nothing whose file may still exist', async () => {
  const library = [stored('A/a.mp3'), stored('B/b.mp3')];
  expect(await plan(library, [], options)).toEqual(nothing);
  // The ref of A/a.mp3 starts with the unreachable place, so the song is counted and not removed.
  expect(
    await plan(library, [file('B/b.mp3')], { ...options, unreachable: ['desktop:r/A/'] }),
  ).toEqual({ ...nothing, unreachable: 1 });
});
