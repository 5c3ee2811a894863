/*
 * Runs SongCatalog against the database and a mocked server client, from sending this device's
 * list to taking in, keeping and removing another's. The linked helper builds one device with a
 * context that the tests change in place, and its share function seals a list as the kitchen and
 * pulls it. Sealing and opening aren't mocked, so both sides must agree on key, device and
 * revision. The tables and the in-memory library are emptied before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import {
  type CatalogDocument,
  newAccountKey,
  openAccountKey,
  openCatalog,
  sealCatalog,
} from '@/core/account';
import { db, getTrack, saveBlob, tabLock } from '@/core/db';
import { libraryTracks, remoteMetaKey, toggleLike } from '@/core/music';
import { aSong } from '@/core/music/fixture';
import { ApiError } from '@/core/server';
import { encodeUtf8 } from '@/core/text';
import type { DeviceRecord, DevicesApi } from '../account/devicesApi';
import type { CatalogContext } from './context';
import { SongCatalog } from './songCatalog';

const device = (id: string): DeviceRecord => ({
  ...{ id, name: id, platform: 'desktop', publicKey: '', status: 'approved', serves: true },
});

const newRing = () => openAccountKey(newAccountKey());

interface Sent {
  rev: number;
  count: number;
  sealed: Blob;
}

/** This device, and what the server keeps of it and of the kitchen. */
async function linked() {
  const sent: Sent[] = [];
  const context: CatalogContext = {
    userId: 'ada',
    me: device('phone'),
    ring: await newRing(),
    devices: [device('phone')],
    serving: true,
  };
  const client = {
    list: vi.fn(async () => ({ devices: [context.me], relay: true })),
    putCatalog: vi.fn(async (catalog: Sent) => void sent.push(catalog)),
    getCatalog: vi.fn(),
  };
  const catalog = new SongCatalog({
    client: client as unknown as DevicesApi,
    // Read anew on each call, so that a test can swap the ring, the devices or serving between two
    // steps.
    context: () => context,
    platform: () => 'web',
    isOnline: () => true,
    onShared(count, rev) {
      if (rev !== undefined) context.me = { ...context.me, catalog: { rev, count } };
    },
  });
  let rev = 0;
  const share = async (...songs: object[]) => {
    // Each list needs a higher revision than the last: pullDevice skips one that it already knows.
    rev++;
    const document: CatalogDocument = { v: 1, device: 'kitchen', at: 1, songs };
    const json = [JSON.stringify(document)];
    const blob = await sealCatalog(context.ring.catalog, 'kitchen', rev, json);
    const sealed = await blob.text();
    client.getCatalog.mockResolvedValue({ rev, sealed });
    const kitchen = { ...device('kitchen'), catalog: { rev, count: songs.length } };
    context.devices = [context.me, kitchen];
    await catalog.pull();
  };
  return { catalog, client, context, sent, share };
}

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await db.transaction('rw', db.tables, () => Promise.all(db.tables.map((table) => table.clear())));
  // The library is in memory, and hears of it.
  await db.tracks.bulkDelete((await libraryTracks()).map(({ id }) => id));
});

it('sends its songs when they differ from what it sent last', async () => {
  const { catalog, client, context, sent } = await linked();
  await saveBlob(new Blob(['sound'], { type: 'audio/mpeg' }), 'waves');
  await saveBlob(new Blob(['picture'], { type: 'image/png' }), 'sea');
  // Two of the four count: waves has its sound stored and mine belongs to the web platform, while
  // lost has no blob and elsewhere is a desktop's.
  await db.tracks.bulkPut([
    aSong('waves', { ref: 'waves', artworkId: 'sea' }),
    aSong('lost', { ref: 'lost' }),
    aSong('mine', { source: 'device', ref: 'web:1/mine.mp3' }),
    aSong('elsewhere', { source: 'device', ref: 'desktop:1/it.mp3' }),
  ]);
  await catalog.publish();
  await catalog.publish();
  // The second publish found the same hash, and the revision that onShared had written into
  // context.me.
  expect(sent).toMatchObject([{ count: 2 }]);
  const { rev = 0, sealed } = sent[0] ?? {};
  const text = (await sealed?.text()) ?? '';
  const { songs } = await openCatalog(context.ring.catalog, 'phone', rev, text);
  const [mine, waves] = songs.sort((a, b) =>
    (a as { t: string }).t < (b as { t: string }).t ? -1 : 1,
  );
  expect(mine).toMatchObject({ t: 'mine' });
  // The size 5 is the length in bytes of the text stored as its sound.
  expect(waves).toMatchObject({ t: 'waves', s: 5, m: 'audio/mpeg' });
  const { id } = waves as { id: string };
  expect((await catalog.localSong(id))?.id).toBe('waves');
  expect(await catalog.localArt('sea')).toEqual({
    mime: 'image/png',
    bytes: encodeUtf8('picture'),
  });
  // There is a blob by this id, but it is a sound and no listed song's cover.
  expect(await catalog.localArt('waves')).toBeUndefined();
  context.serving = false;
  expect(await catalog.localSong(id)).toBeUndefined();
  context.serving = true;

  // The server knows of a newer list three times, and then no more.
  context.ring = await newRing();
  const stale = new ApiError(409, 'stale_rev', 'Too old');
  // Three refusals use up the three tries of one publish. The new ring above changed the hash;
  // without that, publish would return before sending.
  for (let at = 0; at < 3; at++) client.putCatalog.mockRejectedValueOnce(stale);
  await expect(catalog.publish()).rejects.toThrow(stale);
  await catalog.publish();
  expect(sent).toHaveLength(2);

  // A tab that has not looked since the other one sent it.
  client.list.mockResolvedValueOnce({ devices: [context.me], relay: true });
  context.me = { ...context.me, catalog: undefined };
  await catalog.publish();
  expect(sent).toHaveLength(2);
  catalog.stop();
});

it('keeps what the listener does with songs while their list comes in, and while they are away', async () => {
  const { catalog, share } = await linked();
  const song = (id: string, t = id) => ({ id, t, a: 'Ada', al: 'Sea', ms: 1000, s: 1 });
  await share(song('s1'), song('s2'));
  expect((await libraryTracks()).map(({ title }) => title).sort()).toEqual(['s1', 's2']);
  const id = 'rmt-kitchen-s1';
  const before = await getTrack(id);
  if (!before) throw new Error('The song did not come');

  // A like between the plan and the writing.
  const bulkGet = vi.spyOn(db.tracks, 'bulkGet');
  // The like is written just before the stored songs are read for the merge, so the result must
  // have the title of the new list and the stored like.
  bulkGet.mockImplementationOnce((async (ids: string[]) => {
    await db.tracks.update(id, { liked: true });
    return Promise.all(ids.map((one) => db.tracks.get(one)));
  }) as never);
  await share(song('s1', 'Waves'), song('s2'));
  bulkGet.mockRestore();
  expect(await getTrack(id)).toMatchObject({ title: 'Waves', liked: true });

  await db.playlists.put({ id: 'mix', name: 'Mix', trackIds: [id], source: 'local' } as never);
  await catalog.removeAll();
  expect(await db.tracks.count()).toBe(0);
  expect(await libraryTracks()).toEqual([]);
  expect((await db.playlists.get('mix'))?.trackIds).toEqual([id]);
  await share(song('s1', 'Waves'));
  expect(await getTrack(id)).toMatchObject({ liked: true });
  expect((await db.kv.get(remoteMetaKey))?.value).toEqual({});
  await toggleLike((await getTrack(id)) ?? before);

  // Another account begins without it.
  await catalog.removeAll();
  await catalog.belongTo('ada');
  // The first claim only sets the owner, as none is stored yet; this one finds ada and deletes the
  // kept stats.
  await catalog.belongTo('ben');
  expect(await db.kv.get(remoteMetaKey)).toBeUndefined();
});

it('goes on with a list where the device had no room for it', async () => {
  const { catalog, share } = await linked();
  const songs = Array.from({ length: 1100 }, (_, n) => ({
    id: `s${n}`,
    t: `${n}`,
    a: 'A',
    al: 'B',
  }));
  const { put } = IDBObjectStore.prototype;
  let written = 0;
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    ...record
  ) {
    // Songs are written 500 at a time: the first batch is stored, the second fails at its 201st
    // put, and 500 remain.
    if (++written > 700) throw new DOMException('No room', 'QuotaExceededError');
    return put.apply(this, record);
  });
  await share(...songs);
  full.mockRestore();
  const arrived = await libraryTracks();
  expect(arrived).toHaveLength(500);
  // What is left is the listener's.
  const estimate = async () => ({ quota: 900_000_000, usage: 890_000_000 });
  // That leaves 10 million bytes free, less than the 20 million that putSongs reserves, so it
  // throws before writing a batch.
  vi.stubGlobal('navigator', { storage: { estimate } });
  await catalog.pull();
  expect(await libraryTracks()).toHaveLength(500);
  vi.unstubAllGlobals();
  if (arrived[0]) await toggleLike(arrived[0]);
  // The failed pulls stored no record, so the same revision is fetched again and the missing 600
  // songs are added.
  await catalog.pull();
  const after = await libraryTracks();
  expect([after.length, after.filter(({ liked }) => liked).length]).toEqual([1100, 1]);
});

it('lets go of its songs while another tab fetches the lists', async () => {
  const { catalog, share } = await linked();
  await share({ id: 's1', t: 'Low Tide' });
  let end = () => {};
  // Holds the lock that pull waits for, until end is called.
  const otherTab = tabLock('song-lists')(() => new Promise<void>((resolve) => (end = resolve)));
  const pulling = catalog.pull();
  // Has to finish while the lock is still held: it aborts the waiting pull, which then resolves.
  // If it waited for the other tab, the test would hang here.
  await catalog.removeAll();
  expect(await libraryTracks()).toEqual([]);
  end();
  await Promise.all([pulling, otherTab]);
});
