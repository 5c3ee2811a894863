/*
 * Runs the playlist changes against the database, emptied before each test, and checks what is
 * stored as well as what is returned. Song ids are written as one text with blanks between them,
 * which make splits and songs joins again.
 */
import { beforeEach, expect, it } from 'vitest';
import { addTracks, db, getPlaylist, savePlaylist } from '@/core/db';
import { aSong } from '../fixture';
import {
  addToPlaylist,
  createPlaylist,
  movePlaylistEntry,
  playlistFromTracks,
  removeFromPlaylist,
  removePlaylistEntry,
  restorePlaylistEntries,
  updatePlaylist,
} from './playlists';

beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

const make = async (ids: string) => (await createPlaylist('Mix', ids.split(' '))).id;
const songs = async (id: string) => (await getPlaylist(id))?.trackIds.join(' ');

it('keeps songs that are away in their places', async () => {
  await addTracks([aSong('a'), aSong('b')]);
  const id = await make('a away b gone a');
  // Index 4 is the second a, which goes to the front; away and gone have no track in the library
  // but keep their order.
  await movePlaylistEntry(id, 4, 0);
  expect(await songs(id)).toBe('a a away b gone');
  await removePlaylistEntry(id, 3, 'b');
  expect(await songs(id)).toBe('a a away gone');
  // A sync moved the entry meanwhile, or took it.
  await removePlaylistEntry(id, 0, 'gone');
  // By now b has left the playlist and index 9 is past its end, so neither call changes anything.
  await removePlaylistEntry(id, 0, 'b');
  await removePlaylistEntry(id, 9);
  expect(await songs(id)).toBe('a a away');
});

it('takes a removal back, also where songs came back by themselves', async () => {
  const id = await make('a b a c d');
  const removal = await removeFromPlaylist(id, ['a', 'd']);
  expect(await songs(id)).toBe('b c');
  await addToPlaylist(id, [aSong('d')]);
  // The removal holds a at 0, a at 2 and d at 4. As d is back, only the two a go into "b c d", in
  // rising order so that each index fits again.
  await restorePlaylistEntries(removal);
  expect(await songs(id)).toBe('a b a c d');
});

it('loses no song of two quick additions, and takes in what the library lacks', async () => {
  await addTracks([aSong('a', { liked: true })]);
  const id = await make('a');
  const found = ['b', 'c', 'b'].map((one) => aSong(one, { source: 'youtube' }));
  const added = await Promise.all([
    addToPlaylist(id, found),
    addToPlaylist(id, [aSong('d'), aSong('a')]),
  ]);
  // The repeated b counts once, and a was there already. The ids are sorted below because either
  // addition may come first.
  expect(added).toEqual([{ added: 2 }, { added: 1 }]);
  expect((await songs(id))?.split(' ').sort()).toEqual(['a', 'b', 'c', 'd']);
  await playlistFromTracks(' ', [aSong('e')]);
  expect(await db.tracks.toCollection().primaryKeys()).toEqual(['a', 'b', 'c', 'd', 'e']);
  // The a passed in above had no like, so the stored song was not overwritten.
  expect((await db.tracks.get('a'))?.liked).toBe(true);
});

it('changes no playlist that follows a service, and says why', async () => {
  const { id } = await savePlaylist({ name: 'Mine', source: 'spotify', trackIds: [] });
  await expect(addToPlaylist(id, [aSong('a')])).rejects.toThrow(
    'Mine: Follows Spotify, change it there',
  );
  // The lock throws before any song is stored, so the library stays empty too.
  expect(await db.tracks.count()).toBe(0);
  await expect(removeFromPlaylist('none', ['a'])).rejects.toThrow('Playlist not found');
  // A blank name keeps the old one, and the lock covers songs, not this change.
  expect(await updatePlaylist(id, { name: '  ' })).toMatchObject({ name: 'Mine' });
});
