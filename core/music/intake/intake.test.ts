/*
 * Runs the import queue and the playlist import against the real database tables, with small
 * generated songs. The cases cover duplicates, an old text encoding, a full disk, a stop halfway
 * and a playlist that is exported and read back. Each test starts from empty tables, and several
 * import again at the end to show that an earlier run leaves nothing that gets in the way.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { flac, mp3, wav } from '@/bench/songs';
import { db, listPlaylists, listTracks } from '@/core/db';
import { aSong } from '../fixture';
import { playlistFileText } from '../playlists/playlists';
import { importPlaylistFile } from './importFile';
import { ImportQueue } from './importQueue';

const cover = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10);
/**
 * Artist, album and cover are the same for each song, so title alone tells them apart and they can
 * share one picture.
 */
const tags = (title: string) => ({ title, artist: 'Dusk', album: 'Coast', cover });
const file = (name: string, bytes: Uint8Array | string, type = '') => ({
  file: new File([bytes as BlobPart], name, { type }),
});
const blobs = () => db.blobs.toCollection().primaryKeys();

beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

it('takes in each song once, with one picture for the album, then the playlists', async () => {
  const queue = new ImportQueue();
  // Five of the eight count as audio: the hidden file and the text file are passed over, and the
  // playlist is counted apart.
  const songs = [
    file('List.m3u8', 'b.mp3\nunknown.mp3\nMusic/a.mp3\n'),
    file('a.mp3', mp3(tags('A'), 2)),
    file('a copy.mp3', mp3(tags('A'), 2)),
    file('b.mp3', mp3(tags('B'), 2)),
    file('a.flac', flac(tags('a'))),
    file('.hidden.mp3', mp3(tags('C'))),
    file('notes.txt', 'text'),
    file('empty.mp3', ''),
  ];
  // The copy has the same bytes as a.mp3, while the FLAC file differs in bytes and matches by its
  // tags. The empty file is the one that fails.
  expect(await queue.import(songs)).toMatchObject({
    running: false,
    total: 5,
    done: 5,
    added: 2,
    duplicates: 2,
    failed: 1,
    playlists: 1,
  });
  const stored = await listTracks();
  expect(stored.map(({ title }) => title).sort()).toEqual(['A', 'B']);
  // Two songs and the one picture they share.
  expect(await blobs()).toHaveLength(3);
  const [list] = await listPlaylists();
  const titleOf = (id: string) => stored.find((song) => song.id === id)?.title;
  expect(list).toMatchObject({ name: 'List', source: 'm3u' });
  // The order is the playlist's, without the unknown entry. It was picked first, yet finds its
  // songs because playlists wait until the audio is done.
  expect(list?.trackIds.map(titleOf)).toEqual(['B', 'A']);
  expect(await queue.import(songs.slice(1, 4))).toMatchObject({ added: 0, duplicates: 3 });
});

it('reads a playlist that an old Windows program wrote', async () => {
  await db.tracks.put(aSong('cafe', { file: { name: 'Café.mp3' } }));
  // In latin1 the é is a single byte that is not valid UTF-8, so the name matches only if the
  // decoder falls back to another encoding.
  const list = new File([Buffer.from('Café.mp3', 'latin1')], 'old.m3u');
  expect(await importPlaylistFile(list)).toMatchObject({ matched: 1, missing: [] });
});

it('ends on a full disk, and leaves no bytes that no song refers to', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const put = db.blobs.put.bind(db.blobs);
  // The quota error sits in `inner`, so looking at the outer name alone would miss the full disk.
  const full = Object.assign(new Error('full'), {
    name: 'AbortError',
    inner: { name: 'QuotaExceededError' },
  });
  // The pictures still fit.
  const spy = vi
    .spyOn(db.blobs, 'put')
    .mockImplementation(((record: { id: string }) =>
      record.id.startsWith('art-') ? put(record as never) : Promise.reject(full)) as never);
  const queue = new ImportQueue();
  const songs = [...'abcdef'].map((title) => file(`${title}.mp3`, mp3(tags(title))));
  const ended = await queue.import(songs);
  expect(ended).toMatchObject({ storageFull: true, running: false, added: 0 });
  // Two readers may each have a song in hand when the disk fills, so one or two can fail, and the
  // rest are not started.
  expect(ended.failed).toBeLessThan(3);
  // The pictures could be stored, so this shows that they are removed again when their song fails.
  expect(await blobs()).toEqual([]);
  spy.mockRestore();
  // The same queue works again, since a run starts from the idle state and so forgets that storage
  // was full.
  expect(await queue.import(songs)).toMatchObject({ added: 6, failed: 0 });
});

it('stops after the songs that are being read', async () => {
  const queue = new ImportQueue();
  // Stops from within a progress event, while the other reader may still be busy with a song;
  // hence a bound on the number added, not an exact count.
  const off = queue.on('progress', ({ done }) => done === 1 && queue.stop());
  const songs = [...'abcdef'].map((title) =>
    file(`${title}.wav`, wav({ seconds: 0.1 }, tags(title))),
  );
  const ended = await queue.import([...songs, file('List.m3u', 'a.wav')]);
  expect(ended).toMatchObject({ stopped: true, playlists: 0 });
  expect(ended.added).toBeLessThan(4);
  // Left on, the handler would stop the second run after its first song too.
  off();
  // Done counts duplicates as well, so the songs added before the stop are part of the six.
  expect(await queue.import(songs)).toMatchObject({ done: 6 });
});

it('brings an exported playlist back with its radio, its videos and its server songs', async () => {
  const library = [
    aSong('radio', { source: 'stream', ref: 'https://radio.test/', artist: 'Internet radio' }),
    aSong('video', { source: 'youtube', ref: 'v-1' }),
    aSong('served', { source: 'server', ref: 'song 1' }),
    aSong('own', { file: { name: 'own.mp3', path: 'Music/own.mp3' } }),
  ];
  vi.stubGlobal('location', { href: 'https://app.test/' });
  const text = await playlistFileText({ name: 'All' }, library);
  vi.unstubAllGlobals();
  // Radio and video are left out of the library, so their playlist entries find no song at first.
  await db.tracks.bulkPut(library.filter(({ id }) => id !== 'radio' && id !== 'video'));
  const { playlist, missing, streams } = await importPlaylistFile(new File([text], 'x.m3u'));
  // The video is no radio station, although it has an address.
  expect({ streams, missing: missing.map(({ title }) => title) }).toEqual({
    streams: 1,
    missing: ['video'],
  });
  // The station gets a new record on import, so it is looked up by its id rather than compared
  // with "radio".
  const [station, ...others] = playlist.trackIds;
  expect(others).toEqual(['served', 'own']);
  expect(await db.tracks.get(station ?? '')).toMatchObject({ source: 'stream', title: 'radio' });
  // The station is in the library by now, so a second import matches it and adds none.
  expect((await importPlaylistFile(new File([text], 'x.m3u'))).streams).toBe(0);
});
