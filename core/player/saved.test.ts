/*
 * Sends queues, preferences and play counts through the database and looks at what comes back.
 * Saving cuts a long queue to a window, and loading merges that window with the track table, so
 * what a test puts into the table decides which songs survive. The database is deleted and opened
 * again before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { db } from '@/core/db';
import { song, songs, testPlayer } from './player.fixture';
import { loadResume, readPrefs, saveResume } from './saved';

beforeEach(async () => {
  await db.delete();
  await db.open();
});

const byId = (a: { id: string }, b: { id: string }) => a.id.localeCompare(b.id);
/**
 * Streams survive loading without a library record, whereas local songs would be dropped from the
 * empty table.
 */
const numbered = (count: number) =>
  Array.from({ length: count }, (_, n) => song(`${n}`, { source: 'stream' }));

// The window starts at most 100 songs before the current one, but early enough to fill 2000: for
// 4000 of 5000 that is min(3900, 3000) = 3000, which leaves index 1000.
test.each([
  { count: 5000, index: 4000, first: '3000', at: 1000, items: 2000 },
  { count: 5000, index: 2000, first: '1900', at: 100, items: 2000 },
  { count: 2500, index: 50, first: '0', at: 50, items: 2000 },
  { count: 30, index: 29, first: '0', at: 29, items: 30 },
])('a queue of $count at $index comes back around the current song', async (queue) => {
  await saveResume({ items: numbered(queue.count), index: queue.index }, 12_000);
  const back = await loadResume();
  expect(back?.items[0]?.id).toBe(queue.first);
  expect([back?.index, back?.items.length]).toEqual([queue.at, queue.items]);
  expect(back?.items[queue.at]?.id).toBe(`${queue.index}`);
});

test('songs come back as the library has them, in their places, without the deleted ones', async () => {
  const queued = songs('abcabcabc');
  await db.tracks.bulkPut([song('b', { title: 'New title' }), song('c')]);
  // Index 7 is the last b. Without the deleted a, four songs stand before it (b, c, b, c), hence
  // index 4.
  await saveResume({ items: queued, index: 7, original: queued.toSorted(byId) }, 5000);
  const back = await loadResume();
  expect(back).toMatchObject({ index: 4, positionMs: 5000 });
  expect(back?.items.map(({ id }) => id).join('')).toBe('bcbcbc');
  expect(back?.items[4]?.title).toBe('New title');
  // The unshuffled order holds the same objects, or the player would lose its place in it.
  expect(back?.original?.[0]).toBe(back?.items[4]);
});

test('when the current song was deleted, the one in its place starts at its beginning', async () => {
  await db.tracks.bulkPut(songs('ab'));
  // The missing c stood at 2, which is clamped to the last remaining index, 1; its 5000 ms belong
  // to no other song.
  await saveResume({ items: songs('abc'), index: 2 }, 5000);
  expect(await loadResume()).toMatchObject({ index: 1, positionMs: 0 });
});

test('a song counts as played once for each start, and is not edited by it', async () => {
  await db.tracks.bulkPut([song('a', { liked: true, playCount: 2 }), song('b')]);
  const { player, decks } = testPlayer();
  await player.load(songs('ab'));
  expect(await db.tracks.get('a')).toMatchObject({ playCount: 2 });
  const before = Date.now();
  await player.play();
  player.pause();
  // Resuming the same song is no new start, so the count goes from 2 to 3 and not to 4.
  await player.play();
  decks[0].end();
  await vi.waitFor(async () => expect(await db.tracks.get('b')).toMatchObject({ playCount: 1 }));
  const played = await db.tracks.get('a');
  expect(played).toMatchObject({ playCount: 3, liked: true, updatedAt: 0 });
  expect(played?.lastPlayedAt).toBeGreaterThanOrEqual(before);
});

test('preferences of an older version are completed', async () => {
  await db.kv.put({
    id: 'player:prefs',
    value: { volume: 0.3 },
    fetchedAt: 0,
    createdAt: 0,
    updatedAt: 0,
  });
  expect(await readPrefs()).toMatchObject({ volume: 0.3, repeat: 'off', crossfadeMs: 0 });
});
