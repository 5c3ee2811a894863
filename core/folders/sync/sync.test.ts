/*
 * Runs `MusicFolders` against a made-up desktop scanner and the app's own database module. A test
 * sets how many files each folder has, syncs, changes the files or the choices, syncs again, and
 * then compares the number of stored tracks and the engine's state. Engines made from one
 * `computer` share its files and the database but no object state, which lets two of them stand
 * for two tabs.
 */
import { beforeEach, expect, it } from 'vitest';
import { db, listTracks } from '@/core/db';
import type { MusicRoot, MusicScanner, ScannedSong } from '../types';
import { MusicFolders } from './musicFolders';

// The database outlives a test, so songs left from one would spoil the counts of the next.
beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

/**
 * Starts without title or artist and with a duration of 0, so the engine has to call `readTags`.
 * The size differs by number within a folder.
 */
const song = (root: string, n: number): ScannedSong => ({
  ...{ ref: `desktop:${root}/${n}.mp3`, folder: root, name: `${n}.mp3`, path: `${root}/${n}.mp3` },
  ...{ size: 1000 + n, mime: 'audio/mpeg', modifiedAt: 1, durationMs: 0, kind: 'music' },
  needsTags: true,
});

/** Two folders whose files a test changes. */
function computer(counts: Record<string, number>) {
  const files = new Map(
    Object.entries(counts).map(([root, count]) => [
      root,
      Array.from({ length: count }, (_, n) => song(root, n)),
    ]),
  );
  let reads = 0;
  // Kept apart from `files`: a folder can be emptied and still be a root, as with a drive that is
  // away.
  const roots = new Set(files.keys());
  const listRoots = async (): Promise<MusicRoot[]> =>
    [...roots].map((id) => ({ id, label: `/${id}` }));
  const scanner: MusicScanner = {
    platform: 'desktop',
    access: async () => 'granted',
    requestAccess: async () => 'granted',
    // There is no `scanFull`, so an empty folder comes without any word of a gap.
    scan: async () => [...roots].flatMap((root) => files.get(root) ?? []),
    url: async (ref) => ref,
    async readTags(song) {
      reads++;
      // Folder and file name together make each title unique, so no song passes for a duplicate of
      // another. The artist tells later which folder a song came from.
      const title = `${song.folder} ${song.name}`;
      return { ...song, title, artist: song.folder, durationMs: 100_000, needsTags: false };
    },
    roots: listRoots,
    async removeRoot(id) {
      roots.delete(id);
    },
  };
  const folders = () =>
    new MusicFolders({ platform: () => 'desktop', scanner: async () => scanner });
  return { files, folders, reads: () => reads };
}

const titles = async () => (await listTracks()).length;

it('adds once, also from two tabs, and reads nothing again', async () => {
  // 60 songs are more than one batch of 50. Had both tabs read them, the count would be 120.
  const { folders, reads } = computer({ a: 60 });
  const [one, two] = [folders(), folders()];
  await Promise.all([one.load(), two.load()]);
  await Promise.all([one.sync({ fresh: true }), two.sync({ fresh: true })]);
  expect([await titles(), reads()]).toEqual([60, 60]);
});

it('keeps many gone songs until the listener says so, and those that came back', async () => {
  const { folders, files } = computer({ a: 100 });
  const engine = folders();
  await engine.load();
  await engine.sync();
  const all = files.get('a') ?? [];
  // Takes away the first 30 of 100 files. The quiet sync holds them back, so all 100 tracks
  // remain.
  files.set('a', all.slice(30));
  await engine.sync({ quiet: true, fresh: true });
  expect([await titles(), engine.state.held]).toEqual([100, { count: 30 }]);
  // The files return before the listener agrees to the removal, so the yes must no longer cost any
  // song.
  files.set('a', all);
  await engine.settleHeld(true);
  expect(await titles()).toBe(100);
});

it('takes out a removed folder’s songs, and leaves those of a drive that is away', async () => {
  const { folders, files } = computer({ a: 3, b: 60 });
  const engine = folders();
  await engine.load();
  await engine.sync();
  // Folder b lists nothing but is still a root. Removing a may take only its own 3 songs and must
  // leave the 60 of b.
  files.set('b', []);
  await engine.removeRoot('a');
  expect((await listTracks()).every(({ artist }) => artist === 'b')).toBe(true);
  expect(await titles()).toBe(60);
});

it('asks before it removes the few songs of a folder that is suddenly empty', async () => {
  const { folders, files } = computer({ a: 60, b: 3 });
  const engine = folders();
  await engine.load();
  await engine.sync();
  files.set('b', []);
  // Only 3 of 63 songs are gone, yet a sync the listener asked for holds them just as a quiet one
  // does.
  for (const quiet of [true, false]) {
    await engine.sync({ quiet, fresh: true });
    expect([await titles(), engine.state.held]).toEqual([63, { count: 3 }]);
  }
  await engine.settleHeld(true);
  expect(await titles()).toBe(60);
});

it('goes by what was chosen in another tab, and waits for it', async () => {
  const { folders } = computer({ a: 60, b: 3 });
  const [one, two] = [folders(), folders()];
  await Promise.all([one.load(), two.load()]);
  const adding = one.sync();
  const waiting = two.sync();
  // Waits until the first tab is in the midst of adding; only then does the second one's waiting
  // state mean something.
  await expect.poll(() => one.state.activity?.done).toBeGreaterThan(0);
  expect(two.state).toMatchObject({ phase: 'adding', activity: undefined });
  // Stopping the waiting tab ends its own sync with no result, while the first goes on to add all
  // 63.
  two.stop();
  expect(await waiting).toBeUndefined();
  await adding;

  await one.setFolder('b', false);
  await one.sync();
  // The second tab was never told directly that b is left out, and still has to end at 60.
  await two.sync({ quiet: true, fresh: true });
  expect(await titles()).toBe(60);
  await one.turnOff();
  await two.sync({ quiet: true, fresh: true });
  expect(await titles()).toBe(0);
});

it('tells what came in before the storage ran full, and takes up the rest', async () => {
  const { folders } = computer({ a: 120 });
  const engine = folders();
  await engine.load();
  // Counts rows over both syncs and isn't reset: from the 71st on each creation throws, so the
  // second sync finds no room either.
  let written = 0;
  const full = () => {
    if (++written > 70) throw new DOMException('No room', 'QuotaExceededError');
  };
  db.tracks.hook('creating', full);
  await engine.sync();
  await engine.sync({ quiet: true, fresh: true });
  db.tracks.hook('creating').unsubscribe(full);
  const { phase, error, plan } = engine.state;
  // The plan must hold exactly the songs that didn't get in, however many the failed batch left
  // behind.
  expect([phase, error, plan?.add.length]).toEqual([
    'error',
    expect.stringContaining('out of storage'),
    120 - (await titles()),
  ]);
  // With the hook gone there is room again, and the rest comes in without doubling the songs
  // already stored.
  await engine.sync();
  expect(await titles()).toBe(120);
});
