/*
 * Checks how a device's song list is parsed and merged into the tracks held here. The helpers
 * build list entries and run the real planner, and the tracks one plan puts out serve as the held
 * tracks of the next, so the cases follow a library through successive lists. Nothing touches a
 * database: covers, kept stats and other devices are passed in as plain values.
 */
import { expect, it } from 'vitest';
import type { Track } from '@/core/db';
import { mergeRemoteStats, remoteTrackId } from '@/core/music';
import { parseCatalogSong } from './catalogSong';
import { planCatalogMerge } from './mergePlan';

const now = 1000;
const song = (id: string, more: object = {}) => ({
  ...{ id, t: `Title ${id}`, a: 'Ada', al: 'Album', ms: 200_000, s: 5000, m: 'audio/mpeg' },
  ...{ f: `${id}.mp3`, add: 7 },
  ...more,
});

type Options = Partial<Parameters<typeof planCatalogMerge>[0]>;
/**
 * Options are spread last, so a case replaces just the defaults it names. Changed tracks come
 * before added ones in put, which the expected arrays rely on.
 */
const plan = async (songs: unknown[], options: Options = {}) => {
  const { changed, added, ...more } = await planCatalogMerge({
    device: 'desk',
    document: { v: 1, device: 'desk', at: 1, songs },
    ...{ held: [], covers: new Set(), stats: {}, others: [], now },
    ...options,
  });
  return { put: [...changed, ...added], ...more };
};
/**
 * Held tracks come out of the planner itself, so an unchanged song compares as equal; more then
 * lays the listener's own fields on top.
 */
const held = async (songs: unknown[], more: Partial<Track> = {}) =>
  (await plan(songs)).put.map((track) => ({ ...track, ...more }));
const ids = (tracks: readonly Track[]) => tracks.map(({ id }) => id);
const liked = { liked: true, playCount: 3, addedAt: 5, lastPlayedAt: 6 } as const;

it('takes of a stranger’s song only what is as it should be', () => {
  expect(parseCatalogSong({ id: 'a/b' })).toBeUndefined();
  expect(parseCatalogSong({ id: 'x'.repeat(65) })).toBeUndefined();
  expect(parseCatalogSong(null)).toBeUndefined();
  // The blank title falls back, 800 characters are cut to 500, -1 and the string '5' become 0, and
  // 2.4 rounds to 2. A year of 0 and a cover id with a slash are dropped altogether.
  const odd = { id: 'a', t: '  ', a: 'x'.repeat(800), ms: -1, s: '5', y: 0, n: 2.4, art: '../x' };
  expect(parseCatalogSong(odd)).toEqual({
    ...{ id: 'a', t: 'Unknown title', a: 'x'.repeat(500), al: 'Unknown album', ms: 0, s: 0 },
    ...{ m: 'application/octet-stream', f: '', add: 0, n: 2 },
  });
});

it('adds, changes and removes what differs, and leaves the rest alone', async () => {
  const before = await held([song('same'), song('other'), song('gone')], liked);
  const { put, remove } = await plan(
    [song('same'), song('other', { t: 'New' }), song('new'), song('new')],
    {
      held: before,
    },
  );
  // 'same' is missing because likes and plays are no part of the comparison, and the repeated
  // 'new' is added once.
  expect(put).toMatchObject([
    { title: 'New', ...liked },
    { title: 'Title new', playCount: 0 },
  ]);
  expect(remove).toEqual([remoteTrackId('desk', 'gone')]);
  expect((await plan([], { held: before })).remove).toEqual(ids(before));
});

it('gives a song that moved, or came back, what the listener had made of it', async () => {
  const before = await held([song('old')], liked);
  // A new id with the same title, artist, album and size is matched by length: 1.9 seconds off
  // still carries the likes over, 3 seconds off doesn't.
  const moved = song('new', { t: 'Title old', ms: 201_900 });
  expect((await plan([moved], { held: before })).put).toMatchObject([liked]);
  expect((await plan([{ ...moved, ms: 203_000 }], { held: before })).put[0]?.liked).toBeUndefined();

  const id = remoteTrackId('desk', 'old');
  const stats = mergeRemoteStats({}, before, 1);
  const back = await plan([song('old')], { stats });
  expect(back).toMatchObject({ put: [liked], restored: [id] });
  // The device signed out and in: to the account it is a new one.
  const anew = { device: 'desk-again', stats };
  // With no other devices named, what was kept under 'desk' is free to be taken, and restored
  // names the old id. Once 'desk' is among the others, its stats are left for it.
  expect(await plan([song('old')], anew)).toMatchObject({ put: [liked], restored: [id] });
  const other = await plan([song('old')], { ...anew, others: ['desk'] });
  expect(other).toMatchObject({ put: [{ playCount: 0 }], restored: [] });
  // Unliked since it came back: nothing is left that would like it again.
  const unliked = await held([song('old')]);
  // The held track wins over the kept stats, so nothing changes, yet the id is reported as
  // restored.
  expect(await plan([song('old')], { held: unliked, stats })).toMatchObject({
    put: [],
    restored: [id],
  });
});

it('shows a cover once it is here', async () => {
  const songs = [song('a', { art: 'c' }), song('b', { art: 'c' })];
  const first = await plan(songs);
  expect(first.put.map(({ artworkId }) => artworkId)).toEqual([undefined, undefined]);
  expect([...first.missingArt]).toEqual([['c', ['a', 'b']]]);
  // The cover's id is part of the comparison, so its arrival alone makes both songs count as
  // changed.
  const second = await plan(songs, { held: first.put, covers: new Set(['rart-c']) });
  expect(second.put.map(({ artworkId }) => artworkId)).toEqual(['rart-c', 'rart-c']);
  // No covers are passed here: a track that already shows its cover keeps it without a lookup.
  expect((await plan(songs, { held: second.put })).put).toEqual([]);
});
