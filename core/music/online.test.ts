/*
 * Checks stream links, stations, the synced library and its key over HTTP, with one server for
 * playlist texts and another that acts as the account server. Both run for the whole file and the
 * database is emptied before each test, but the client's configuration lasts from test to test.
 * The order therefore matters: the library test points the client at the account server, and the
 * key test after it relies on that.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { type Peer, startPeer } from '@/bench/peer';
import { addTracks, db, getTrack, listTracks } from '@/core/db';
import { serverClient, serverLibrary } from '@/core/server';
import { artworkUrl, songUrl } from './addresses';
import { aSong } from './fixture';
import { syncServerLibrary } from './intake/serverLibrary';
import { addStream } from './streams/add';
import { resolveStreamLink } from './streams/links';

/**
 * The rtsp entry has to be passed over for the http one after it. A list with #EXT-X- tags is
 * itself the stream, so its link must come back unchanged instead of leading to its first part.
 */
const pages: Record<string, string> = {
  '/radio.pls': '[playlist]\nFile1=rtsp://a.test/1\nFile2=HTTP://radio.test:80/live',
  '/empty.m3u': '#EXTM3U\nsong.mp3',
  '/list.m3u8': '#EXTM3U\nhttps://radio.test/list',
  '/live.m3u8': '#EXTM3U\n#EXT-X-TARGETDURATION:6\nhttps://radio.test/part.ts',
};
/**
 * Read anew at each request, so a test changes the server's library by assigning here.
 */
let songs: object[] = [];
let listed = 0;
let links: Peer;
let server: AccountServer;

beforeAll(async () => {
  links = await startPeer(
    Object.fromEntries(
      Object.entries(pages).map(([path, body]) => [`GET ${path}`, () => ({ body })]),
    ),
  );
  server = await startAccountServer({
    routes: {
      'GET /api/library/tracks': () => {
        listed++;
        return { json: { tracks: songs, streamKey: 'key' } };
      },
      'POST /api/fetch-text': () => ({ json: { text: 'File1=https://radio.test/by-server' } }),
    },
  });
});
afterAll(() => Promise.all([links.stop(), server.stop()]));
beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

it.each([
  ['/radio.pls', 'HTTP://radio.test:80/live'],
  ['/list.m3u8', 'https://radio.test/list'],
  ['/live.m3u8', 'itself'],
  ['/gone.m3u8', 'itself'],
  ['/radio', 'itself'],
])('the link %s leads to %s', async (path, expected) => {
  // No page exists for /gone.m3u8 and /radio, and resolving them gives the address back rather
  // than failing.
  const address = links.url + path;
  expect(await resolveStreamLink(address)).toBe(expected === 'itself' ? address : expected);
});

it('adds a station once, however its address is written', async () => {
  const station = await addStream(`${links.url}/radio.pls`, ' ');
  expect(station).toMatchObject({
    ref: 'http://radio.test/live',
    title: 'radio.test',
    source: 'stream',
  });
  expect((await addStream('http://radio.test/live', 'Again')).id).toBe(station.id);
  expect(await listTracks()).toHaveLength(1);
  expect((await addStream('www.radio.test')).title).toBe('radio.test');
  for (const address of ['ftp://radio.test', 'foo bar'])
    await expect(addStream(address)).rejects.toThrow('Use an http or https address');
  await expect(addStream(`${links.url}/empty.m3u`)).rejects.toThrow(
    'No stream found in that playlist link',
  );
  await expect(addStream(`${links.url}/gone.pls`)).rejects.toThrow('try the direct stream address');
});

it('follows the server’s library, without touching songs that are as before', async () => {
  expect(await syncServerLibrary()).toMatchObject({ available: false });
  server.facts.serverLibrary = true;
  serverClient.configure({ baseUrl: server.url, session: { user: { id: 'u' } } });
  await serverClient.probe();
  // Once probed, the account server supplies a text that the link itself doesn't give.
  expect(await resolveStreamLink(`${links.url}/gone.pls`)).toBe('https://radio.test/by-server');

  songs = [
    { id: 'a', title: 'A', artist: 'Dusk', durationMs: 5 },
    { id: 'b', title: 'B', hasArt: true },
  ];
  expect(await syncServerLibrary()).toMatchObject({ count: 2, added: 2, removed: 0 });
  // These values show after the next sync whether it wrote the unchanged song again.
  await db.tracks.update('srv-a', { liked: true, updatedAt: 7 });
  await addTracks([aSong('own')]);
  // Here a stays, b goes, c and d come, hence count 3, added 2 and removed 1.
  songs = [songs[0] as object, { id: 'c', title: 'C' }, { id: 'd', title: 'D' }];
  expect(await syncServerLibrary()).toMatchObject({ count: 3, added: 2, removed: 1 });
  expect(await getTrack('srv-a')).toMatchObject({ liked: true, updatedAt: 7 });
  expect((await listTracks()).map(({ id }) => id).sort()).toEqual([
    'own',
    'srv-a',
    'srv-c',
    'srv-d',
  ]);
});

it('asks the server once for the key that songs and covers need', async () => {
  const before = listed;
  const served = aSong('a', { source: 'server', ref: 'a b' });
  const [song, cover] = await Promise.all([
    songUrl(served),
    artworkUrl('srv-art:a'),
    songUrl(served),
  ]);
  expect(song).toBe(`${server.url}/api/library/stream/a%20b?k=key`);
  expect(cover).toBe(`${server.url}/api/library/art/a?k=key`);
  // No request at all is right too, since a key may still be held from an earlier test.
  expect(listed - before).toBeLessThan(2);
  await expect(songUrl(aSong('gone'))).rejects.toThrow('Audio file missing for "gone"');
});

it('keeps the key of one server from the next', async () => {
  const other = await startAccountServer({
    routes: { 'GET /api/library/tracks': () => ({ json: { tracks: [], streamKey: 'theirs' } }) },
  });
  serverClient.configure({ baseUrl: other.url, session: { user: { id: 'u' } } });
  // The new server's address carries no key until artworkUrl has asked for one.
  expect(serverLibrary.streamUrl('a')).toBe(`${other.url}/api/library/stream/a`);
  expect(await artworkUrl('srv-art:a')).toBe(`${other.url}/api/library/art/a?k=theirs`);

  // The listing starts for one user and ends after the switch to another, so the key it brings
  // must not be kept.
  const late = serverLibrary.tracks();
  serverClient.configure({ session: { user: { id: 'somebody else' } } });
  await late;
  expect(serverLibrary.streamUrl('a')).toBe(`${other.url}/api/library/stream/a`);
  await other.stop();
});
