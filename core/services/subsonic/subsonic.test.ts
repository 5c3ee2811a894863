/*
 * Runs the address rules, the sign-in and the imports against a small local server and the real
 * database tables. The server plays an older Subsonic one: it asks for a password where a token
 * was sent, and writes some ids and names as numbers. The tests share that one server but start
 * with empty tables, so each signs in for itself. Delays set through peer.order put a sign-out in
 * the middle of an import.
 */
import { afterAll, beforeEach, expect, it } from 'vitest';
import { type Peer, type Reply, startPeer } from '@/bench/peer';
import { db, getKv, getSettings, listTracks } from '@/core/db';
import { normalizeServerAddress } from './address';
import { connectSubsonic, disconnectSubsonic, subsonicClient } from './connection';
import { importSubsonicPlaylist, importSubsonicSongs } from './imports';

// Covers both guesses of the scheme, a kept port, and the page endings that are cut off.
it.each([
  ['music.example.com', 'https://music.example.com'],
  ['nas:4533', 'http://nas:4533'],
  ['192.168.1.20:4533/', 'http://192.168.1.20:4533'],
  ['music.local', 'http://music.local'],
  ['https://a.example/music/app/#/albums', 'https://a.example/music'],
  ['https://a.example/navi/rest/ping.view', 'https://a.example/navi'],
  ['http://a.example/index.html', 'http://a.example'],
])('%s is the server %s', (typed, address) => {
  expect(normalizeServerAddress(typed)).toBe(address);
});

const ok = (more: object): Reply => ({
  json: { 'subsonic-response': { status: 'ok', version: '1.10.2', ...more } },
});
/**
 * Failures travel as plain JSON with a status inside, so the client has to look into the body to
 * see them.
 */
const failed = (code: number, message: string): Reply => ({
  json: { 'subsonic-response': { status: 'failed', error: { code, message } } },
});

const song = { id: 's1', title: 'Low Tide', artist: 'Dusk', duration: 61 };
/** An older server: it knows no tokens, and writes a list of one as the one. */
const peer: Peer = await startPeer(
  {
    '* /rest/ping': ({ query }) => {
      // The first ping carries a token and no p, gets code 10, and so makes the client ask again
      // with the password.
      if (!query.has('p')) return failed(10, 'A required parameter is missing.');
      // 7077 is "pw" in hex, p being 70 and w being 77. Another password gets code 40.
      return query.get('p') === 'enc:7077' ? ok({}) : failed(40, 'Nope');
    },
    '* /rest/getCoverArt': () => ({ status: 404 }),
    '* /rest/getAlbum': () => ok({ album: { id: 7, name: 1989, song: { id: 8, title: 22 } } }),
    '* /rest/getPlaylist': () => ok({ playlist: { id: 'p1', name: 'Evening', entry: song } }),
  },
  { cors: true },
);
afterAll(() => peer.stop());
beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

it('signs in to a server that takes no token, and forgets it when asked', async () => {
  // Goes through both pings: code 10 for the token, then 40 for the password, whose own text is
  // what the listener sees.
  await expect(connectSubsonic({ url: peer.url, username: 'ada', password: 'no' })).rejects.toThrow(
    'Wrong username or password.',
  );
  // A failed sign-in must leave no record behind.
  expect(await getKv('subsonic:auth')).toBeUndefined();

  await connectSubsonic({ url: peer.url, username: 'ada', password: 'pw' });
  expect((await getSettings()).connections.subsonic).toEqual({ url: peer.url, username: 'ada' });
  expect(await subsonicClient()).toBeDefined();
  await disconnectSubsonic();
  expect(await subsonicClient()).toBeUndefined();
});

it('takes songs and albums whose names are numbers', async () => {
  await connectSubsonic({ url: peer.url, username: 'ada', password: 'pw' });
  const client = await subsonicClient();
  // The server writes id 7 and name 1989 as numbers, and its only song as a bare object. The
  // client has to give text and an array.
  const album = await client?.album('7');
  expect(album).toMatchObject({ id: '7', name: '1989' });
  if (!client || !album) throw new Error('Not connected');
  expect(await importSubsonicSongs(client, album.song)).toMatchObject([{ ref: '8', title: '22' }]);
});

it('leaves out what arrives after the listener disconnected', async () => {
  await connectSubsonic({ url: peer.url, username: 'ada', password: 'pw' });
  const client = await subsonicClient();
  if (!client) throw new Error('Not connected');
  // Nine covers with different ids, more than are asked for at once, so some are still waiting
  // when the sign-out comes.
  const covered = Array.from({ length: 9 }, (_, i) => ({ ...song, id: `c${i}`, coverArt: `${i}` }));
  peer.order('* /rest/getCoverArt', { delayMs: 30 });
  await importSubsonicSongs(client, covered);
  // Empties the library after the first import, so a track found at the end can only come from the
  // late one.
  await db.tracks.clear();
  const lift = peer.order('* /rest/getPlaylist', { delayMs: 200 });
  // Not awaited: the playlist's answer takes 200 ms, and the sign-out below happens before it
  // arrives.
  const late = importSubsonicPlaylist(client, 'p1');
  await disconnectSubsonic();
  await expect(late).rejects.toThrow('Connect your music server');
  lift();
  expect(await listTracks()).toEqual([]);
  // A few were asked for at once before it.
  expect(peer.callsTo('* /rest/getCoverArt').length).toBeLessThan(9);
});

it('imports again without copies, and keeps likes, plays and the playlist', async () => {
  await connectSubsonic({ url: peer.url, username: 'ada', password: 'pw' });
  const client = await subsonicClient();
  if (!client) throw new Error('Not connected');
  const video = { id: 'v', title: 'Clip', isVideo: true };
  // Two imports of one song run at the same time and must still end in a single track. The video
  // in the first list has to be dropped.
  const [first] = await Promise.all([
    importSubsonicSongs(client, [video, song], { art: false }),
    importSubsonicSongs(client, [song], { art: false }),
  ]);
  expect(first.map(({ title }) => title)).toEqual(['Low Tide']);
  // Stands for what the listener did with the track. The later imports carry no like and no play
  // count and must not undo these.
  await db.tracks.update(first[0]?.id ?? '', { liked: true, playCount: 12 });

  const { playlist } = await importSubsonicPlaylist(client, 'p1');
  // After the rename the next import still has to find the playlist, so it is not looked up by its
  // name.
  await db.playlists.update(playlist.id, { name: 'Mine' });
  expect((await importSubsonicPlaylist(client, 'p1')).playlist.id).toBe(playlist.id);
  expect(await listTracks()).toMatchObject([{ liked: true, playCount: 12, durationMs: 61_000 }]);
});
