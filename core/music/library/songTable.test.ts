/*
 * Runs SongTable against the test database's own `tracks` table and checks both ways in which its
 * list gets out: on request through `current()`, and by `onChange`, whose lists gather in `told`.
 * Nothing is read or watched until a test first asks for the list, so songs added before that come
 * in with the first read and later ones as changes. Stopping the table after each test keeps its
 * watcher and timer out of the next one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  addTracks,
  db,
  deleteByPrefix,
  putMany,
  TembrelDatabase,
  type Track,
  watchKeys,
} from '@/core/db';
import { SongTable } from './songTable';

/**
 * The number is `addedAt` too, so the highest one comes first in the list.
 */
const song = (n: number) =>
  ({ id: `song-${n}`, title: `Song ${n}`, addedAt: n, source: 'local', playCount: 0 }) as Track;

let table: SongTable;
let told: (readonly Track[])[];

beforeEach(async () => {
  await db.tracks.clear();
  told = [];
  table = new SongTable({ table: db.tracks, onChange: (tracks) => told.push(tracks), pauseMs: 40 });
});
afterEach(() => table.stop());

const ids = async () => (await table.current()).map(({ id }) => id);

it('reads only what changed, keeps the other songs as they are, and tells once', async () => {
  // More than two pages of 2000: the first read takes 2000, 2000 and 500, and the short page ends
  // it.
  await addTracks(Array.from({ length: 4500 }, (_, n) => song(n)));
  const before = await table.current();
  expect(before).toHaveLength(4500);
  expect(before[0]?.id).toBe('song-4499');
  await vi.waitFor(() => expect(told).toHaveLength(1));

  // The clock was an hour ahead, and is set.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000);
  // `toldAt` now lies an hour ahead; unless the delay is clamped to the pause of 40 ms, the second
  // telling comes far too late for `waitFor`.
  await db.tracks.update('song-7', { playCount: 1 });
  await vi.waitFor(() => expect(told).toHaveLength(2));
  clock.mockRestore();
  const after = told[1] ?? [];
  // Compared as objects, not by content: whatever `oncePer` worked out is lost with a replaced
  // object.
  expect(after.filter((one, i) => one !== before[i]).map(({ id }) => id)).toEqual(['song-7']);
  // Newest first, song 7 stands at 4499 - 7 = 4492.
  expect(after[4492]?.playCount).toBe(1);
});

it('has what was just written, and tells a burst of changes a few times', async () => {
  expect(await ids()).toEqual([]);
  await vi.waitFor(() => expect(told).toHaveLength(1));
  for (let n = 0; n < 50; n++) {
    await addTracks([song(n)]);
    expect((await ids())[0]).toBe(`song-${n}`);
  }
  await db.transaction('rw', db.tracks, async () => {
    await db.tracks.delete('song-49');
    await db.tracks.update('song-0', { addedAt: 99 });
  });
  expect((await ids()).slice(0, 2)).toEqual(['song-0', 'song-48']);
  await db.tracks.clear();
  expect(await ids()).toEqual([]);
  await vi.waitFor(() => expect(told.at(-1)).toEqual([]));
  // Every `ids()` call catches up at once, but a telling that is already due is not scheduled
  // again, so over 50 changes share fewer tellings.
  expect(told.length).toBeLessThan(30);
});

it('misses no change made while it reads for the first time', async () => {
  await addTracks([song(1), song(2)]);
  // Not awaited, so that the writes below can fall into the first read. The watcher is set before
  // that read begins and marks both songs as stale for the next call.
  const first = table.current();
  await Promise.all([db.tracks.delete('song-1'), addTracks([song(3)])]);
  await first;
  expect(await ids()).toEqual(['song-3', 'song-2']);
});

it('follows the other tabs', async () => {
  expect(await ids()).toEqual([]);
  const otherTab = new TembrelDatabase();
  const stop = watchKeys(otherTab.tracks, () => {});
  await otherTab.tracks.put(song(5));
  // Word from the other connection comes some time after its write, so the list is asked for again
  // and again.
  await vi.waitFor(async () => expect(await ids()).toEqual(['song-5']));
  stop();
  otherTab.close();
});

it('takes over what is written in bulk, and only once it is stored', async () => {
  await addTracks([song(1)]);
  await table.current();
  const read = vi.spyOn(db.tracks, 'bulkGet');
  await putMany(db.tracks, [song(2), { ...song(1), title: 'Changed' }]);
  expect((await table.current()).map(({ title }) => title)).toEqual(['Song 2', 'Changed']);
  const undone = db.transaction('rw', db.tracks, async () => {
    await putMany(db.tracks, [song(3)]);
    throw new Error('The disk is full');
  });
  await expect(undone).rejects.toThrow('The disk is full');
  expect(await ids()).toEqual(['song-2', 'song-1']);
  await deleteByPrefix(db.tracks, 'song-2');
  expect(await ids()).toEqual(['song-1']);
  // The first read doesn't use `bulkGet`, only `catchUp` does: the written records, and the
  // deletion too, must have come with the news of the change.
  expect(read).not.toHaveBeenCalled();

  // Of a song that was changed in both ways the last change counts.
  await db.transaction('rw', db.tracks, async () => {
    await putMany(db.tracks, [song(1)]);
    await db.tracks.update('song-1', { title: 'Last' });
  });
  // The second change to a waiting key drops the record known from the bulk write, so the song is
  // read anew; otherwise "Song 1" would stand here.
  expect((await table.current())[0]?.title).toBe('Last');
  read.mockRestore();
});
