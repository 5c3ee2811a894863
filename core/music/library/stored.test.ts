/*
 * Puts songs, covers and playlists into the database, changes them through the functions of
 * `stored`, and compares what is left in the tables with what the player and the ports were told.
 * All tests share one database, so each table is emptied before every test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { addTracks, db, getTrack, savePlaylist } from '@/core/db';
import { player } from '@/core/player';
import { artworkUrl } from '../addresses';
import { aSong } from '../fixture';
import { musicPorts } from '../ports';
import { addCover, deleteTracks, storageInfo, storeSong, toggleLike } from './stored';

beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

/**
 * Each blob holds its own id as text, which makes its size the length of that id.
 */
const stored = (id: string, artworkId: string) =>
  storeSong({
    track: aSong(id, { artworkId }),
    audio: new Blob([id], { type: 'audio/mpeg' }),
    picture: new Blob([artworkId], { type: 'image/png' }),
  });
const blobs = () => db.blobs.toCollection().primaryKeys();

it('deletes songs with their bytes, but keeps covers that something still shows', async () => {
  for (const [id, art] of [
    ['a', 'both'],
    ['b', 'both'],
    ['c', 'own'],
    ['d', 'list'],
  ] as const)
    await stored(id, art);
  // Four recordings and three covers: "both" is stored once for its two songs.
  expect(await blobs()).toHaveLength(7);
  const { id } = await savePlaylist({
    name: 'Mix',
    source: 'local',
    trackIds: ['a', 'b', 'gone', 'a'],
    coverId: 'list',
  });
  const other = await savePlaylist({ name: 'Other', source: 'local', trackIds: ['b'] });
  // Asked for before the deletion, so that the last check covers a cover whose URL was already
  // handed out.
  const cover = await artworkUrl('own');
  expect(cover).toMatch(/^blob:/);

  // The song that plays next may take long to start.
  vi.spyOn(player, 'removeTracks').mockReturnValueOnce(new Promise(() => {}));
  // The promise above never settles; waiting for the player here would hang the test.
  await deleteTracks(['a', 'c', 'd', 'never there']);
  // Song b still shows "both", and the playlist shows "list" although song d is gone; "own" had
  // only song c.
  expect((await blobs()).sort()).toEqual(['blob-b', 'both', 'list']);
  // Both entries of "a" go, while "gone" stays: only the ids asked for are taken out, not every id
  // without a song.
  expect((await db.playlists.get(id))?.trackIds).toEqual(['b', 'gone']);
  expect(await db.playlists.get(other.id)).toEqual(other);
  expect(await artworkUrl('own')).toBeUndefined();
});

it('likes the song as it is stored, and tells the hosts of likes only', async () => {
  await addTracks([aSong('a', { playCount: 3 })]);
  const journal = vi.spyOn(musicPorts, 'journalLiked').mockRejectedValueOnce(new Error('full'));
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  const updated = vi.spyOn(player, 'updateTracks');
  // The like is put on the stored record, not on the song handed in, so the 3 plays survive. The
  // failed journal only causes a warning.
  const liked = await toggleLike(aSong('a'));
  expect(await getTrack('a')).toMatchObject({ liked: true, playCount: 3 });
  expect(updated).toHaveBeenCalledWith([expect.objectContaining({ id: 'a', liked: true })]);
  expect(warned).toHaveBeenCalledOnce();
  // The song handed in decides the direction: this one carries the like, so it is taken away.
  await toggleLike(liked);
  expect(await getTrack('a')).not.toHaveProperty('liked');
  expect(journal).toHaveBeenCalledOnce();
});

it('shows a cover that came after its song began', async () => {
  await addTracks([aSong('a')]);
  const updated = vi.spyOn(player, 'updateTracks');
  await addCover('art', new Blob(['art']), ['a', 'gone']);
  // "gone" has no record, so it is neither created nor passed to the player.
  expect(updated).toHaveBeenCalledWith([expect.objectContaining({ id: 'a', artworkId: 'art' })]);
});

it('knows the room that songs and covers take', async () => {
  await stored('a', 'art');
  await addTracks([aSong('a', { file: { name: 'a.mp3', size: 1000 } })]);
  // 1000 from the track's `file` and 3 for the cover make 1003; the one byte of audio stored above
  // is not added.
  expect(await storageInfo()).toMatchObject({ libraryBytes: 1000 + 'art'.length });
});
