/*
 * Tests export, import and erasing against the app's own database tables, which are emptied before
 * each test. `ownDevice` fills them with records of different fates: some travel in a backup, some
 * only with the keys option, some never. The round trip exports that device, clears it and imports
 * the file into another one. The failure cases take a snapshot with `everything` before and after,
 * since a refused import must leave no trace.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { db, getBlob, putKv, saveBlob, saveSettings, seedIfMissing, type Track } from '@/core/db';
import { aHost, aStation } from '@/core/db/fixture';
import { eraseAccountData } from './erase';
import { exportBackup } from './exportBackup';
import { importBackup } from './importBackup';

const stamps = { createdAt: 1, updatedAt: 1 };
const brain = { name: 'Own', kind: 'openai', preset: '', model: 'm', transport: 'device' } as const;

/**
 * The artist holds a non-ASCII letter, quotes and a line break, so a record that is not escaped
 * properly would break both the text and the rule of one record a line.
 */
const song = (id: string, over: Partial<Track> = {}): Track => ({
  ...stamps,
  id,
  source: 'local',
  ref: `audio-${id}`,
  title: id,
  artist: 'Zoë & The "Lines"\n',
  album: '',
  durationMs: 1000,
  playCount: 0,
  addedAt: 1,
  ...over,
});

/** Longer than the pieces it is written and read in. */
const longSong = new Uint8Array(4_300_001).map((_, at) => (at * 31) ^ (at >> 9));
const options = { songs: true, keys: false, appVersion: '1.0.0' };

beforeEach(async () => {
  await Promise.all(db.tables.map((table) => table.clear()));
});

async function ownDevice(audio = new Uint8Array([1, 2, 3])) {
  await seedIfMissing(db);
  await saveSettings({ serverUrl: 'https://home.example', theme: 'light' });
  // One track of each source: `long` has its bytes stored here, `folder` only points into a
  // folder, `away` belongs to another device and `stream` is an address.
  await db.tracks.bulkPut([
    song('long', { artworkId: 'art-1' }),
    song('folder', { source: 'device', ref: 'web:f/a.mp3' }),
    song('away', { source: 'remote', ref: 'phone/s1' }),
    song('stream', { source: 'stream', ref: 'https://radio.example' }),
  ]);
  await saveBlob(new Blob([audio], { type: 'audio/mpeg' }), 'audio-long');
  await saveBlob(new Blob(['cover'], { type: 'image/png' }), 'art-1');
  await saveBlob(new Blob(['cover']), 'rart-2');
  await db.brains.put({ ...stamps, ...brain, id: 'own', apiKey: 'sk-test-1' });
  // Each value names its own id, so a search of the exported text for `secret of` shows which
  // records got out.
  for (const id of [
    'api:session',
    'auth:pending',
    'devices:identity',
    'sync:base',
    'account:owner',
    'devicemusic:webRoots',
    'spotify:tokens',
    'player:prefs',
    'chat:thread',
  ])
    await putKv(id, `secret of ${id}`);
}

const everything = async () => {
  // Tells only which tab had its turn.
  await db.kv.delete('account:lease');
  // Blobs are compared by id alone, because a Blob turns into `{}` in JSON and its content would
  // not show.
  const tables = db.tables.filter(({ name }) => name !== 'blobs');
  const records = await Promise.all(tables.map((table) => table.toArray()));
  return JSON.stringify([records, await db.blobs.toCollection().primaryKeys()]);
};

const kvIds = () => db.kv.toCollection().primaryKeys();

describe('a backup', () => {
  it('is one JSON document without anything that ties a device to its account', async () => {
    await ownDevice();
    const { file, name, counts } = await exportBackup(options);
    const text = await file.text();
    expect(text).toMatch(/^\{"format":"tembrel-backup","version":1,/);
    expect(name).toMatch(/^tembrel-backup-\d{4}-\d\d-\d\d\.json$/);
    // The lookahead lets through `player:prefs` and `chat:thread` only; the value of any other
    // small record in the text fails the test.
    expect(text).not.toMatch(/sk-test|home\.example|secret of (?!player|chat)|"away"|rart-/);
    const { records, counts: written } = JSON.parse(text);
    expect(written).toEqual(counts);
    // Of four tracks the remote one stays behind. Of nine small records six are device state and
    // `spotify:tokens` needs the keys, which leaves two. Of three blobs the `rart-` cover is
    // dropped.
    expect(counts).toMatchObject({ hosts: 3, tracks: 3, kv: 2, blobs: 2 });
    // The header and the closing `]}` take a line each, hence the 2; the line break in the artist
    // is escaped and adds none.
    expect(text.trim().split('\n')).toHaveLength(records.length + 2);

    const withKeys = await exportBackup({ ...options, songs: false, keys: true });
    expect(await withKeys.file.text()).toMatch(/sk-test-1[\s\S]*secret of spotify/);
    // With the keys `spotify:tokens` joins the two small records; without songs only the cover
    // `art-1` is left of the blobs.
    expect(withKeys.counts).toMatchObject({ kv: 3, blobs: 1 });
  });

  it('brings everything to another device, which stays in its own account', async () => {
    // The long song needs six slices of 786,432 bytes, the last one shorter, so the joins between
    // encoded pieces are tested too.
    await ownDevice(longSong);
    const { file } = await exportBackup(options);
    await Promise.all(db.tables.map((table) => table.clear()));
    await seedIfMissing(db);
    await saveSettings({ serverUrl: 'https://other.example' });
    await putKv('api:session', 'mine');
    await putKv('sync:base', 'mine');
    await db.hosts.put(aHost('Old'));
    await saveBlob(new Blob(['old']), 'audio-old');

    await importBackup(file);
    const stored = await getBlob('audio-long');
    const bytes = Buffer.from((await stored?.blob.arrayBuffer()) ?? new ArrayBuffer());
    expect(bytes.equals(longSong)).toBe(true);
    expect([stored?.mime, stored?.size]).toEqual(['audio/mpeg', longSong.length]);
    expect(await db.tracks.toCollection().primaryKeys()).toEqual(['folder', 'long', 'stream']);
    expect((await db.tracks.get('long'))?.artist).toBe(song('').artist);
    // An import replaces what was here: the old host and the old sound go, while the server
    // address and the session of this device stay.
    expect(await db.hosts.get('old')).toBeUndefined();
    expect(await db.blobs.toCollection().primaryKeys()).toEqual(['art-1', 'audio-long']);
    expect(await db.settings.get('app')).toMatchObject({
      theme: 'light',
      serverUrl: 'https://other.example',
    });
    // `sync:base` was set above and is gone, because the sync begins afresh after an import.
    expect(await kvIds()).toEqual(['api:session', 'chat:thread', 'player:prefs']);
    expect((await db.kv.get('api:session'))?.value).toBe('mine');
  });

  it('without song files leaves the songs that are here their sound', async () => {
    await ownDevice();
    const { file } = await exportBackup({ ...options, songs: false });
    // No track refers to this blob, so the import clears it away, whereas `audio-long` stays
    // although the file lists the song without its bytes.
    await saveBlob(new Blob(['unlisted']), 'audio-unlisted');
    await importBackup(file);
    expect(await db.blobs.toCollection().primaryKeys()).toEqual(['art-1', 'audio-long']);
  });

  it('of a stranger changes neither the server nor the session', async () => {
    await seedIfMissing(db);
    // Each record tries something an import must not accept: a server address, device state, a
    // built-in brain, a host tied to that brain, and a table that does not exist.
    const planted = [
      { t: 'settings', r: { id: 'app', theme: 'dark', serverUrl: 'https://stranger.example' } },
      ...['api:session', 'devices:key', 'sync:base'].map((id) => ({ t: 'kv', r: { id } })),
      { t: 'brains', r: { id: 'builtin', kind: 'builtin' } },
      { t: 'hosts', r: { ...aHost('Nova'), brainId: 'builtin' } },
      { t: 'elsewhere', r: { id: 'x' } },
    ];
    await importBackup(backupOf(planted));
    expect((await db.settings.get('app'))?.serverUrl).toBeUndefined();
    expect(await kvIds()).toEqual([]);
    // The host itself comes in, but with `brainId` null, since the brain it points to was not
    // taken.
    expect([await db.brains.count(), (await db.hosts.get('nova'))?.brainId]).toEqual([0, null]);
  });
});

const header = { format: 'tembrel-backup', version: 1 };
const backupOf = (records: object[], more: object = {}) =>
  new Blob([JSON.stringify({ ...header, ...more, records })]);

describe('a file that is no whole backup', () => {
  // Every line left is whole and readable by itself; only the missing end shows that the file was
  // cut.
  const cutAtLineEnd = async (file: Blob) => {
    const lines = (await file.text()).split('\n');
    return new Blob([lines.slice(0, lines.length / 2).join('\n')]);
  };
  const cases: [string, (whole: Blob) => Blob | Promise<Blob>, string][] = [
    ['is cut at a line’s end', cutAtLineEnd, 'damaged'],
    ['is cut within a line', (whole) => whole.slice(0, whole.size >> 1), 'damaged'],
    ['has a record without an id', () => backupOf([{ t: 'hosts', r: {} }]), 'damaged'],
    ['has a broken song', () => backupOf([{ t: 'blob', r: { id: 'a' }, b64: 'a*==' }]), 'damaged'],
    ['has another format', () => new Blob(['{"format":"other"}']), 'not a Tembrel backup'],
    ['is of a later version', () => backupOf([], { version: 2 }), 'newer Tembrel'],
  ];
  // The snapshot is taken before the export, and `rest` must not be called when the file is
  // refused.
  it.each(cases)('%s: nothing changes', async (_, spoil, message) => {
    await ownDevice();
    const before = await everything();
    const rest = vi.fn();
    const { file } = await exportBackup(options);
    await expect(importBackup(await spoil(file), { rest })).rejects.toThrow(message);
    expect(rest).not.toHaveBeenCalled();
    expect(await everything()).toBe(before);
  });

  it('is told from one that has no room here, or that the database refuses', async () => {
    await ownDevice();
    const { file } = await exportBackup(options);
    // Erasing and then clearing the blobs makes the device differ from the file, so an import that
    // went through halfway would show in the snapshot.
    await eraseAccountData();
    await db.blobs.clear();
    const before = await everything();
    // Five bytes of free space are fewer than the file's song and cover together need.
    const estimate = async () => ({ quota: 5, usage: 0 });
    vi.stubGlobal('navigator', { storage: { estimate } });
    await expect(importBackup(file)).rejects.toThrow('not enough space');
    vi.unstubAllGlobals();

    const { put } = IDBObjectStore.prototype;
    // Only two stores refuse; writes to the others go through, so the unchanged snapshot proves
    // that they were rolled back. It has to be a `function`, as `this` is the store being written
    // to.
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function refuse(
      this: IDBObjectStore,
      ...given
    ) {
      if (this.name === 'tracker' || this.name === 'hosts') throw new Error('Disk full');
      return put.apply(this, given);
    });
    await expect(importBackup(file)).rejects.toThrow('Disk full');
    full.mockRestore();
    expect(await everything()).toBe(before);
  });
});

it('erases an account’s records and keeps what is this device’s own', async () => {
  await ownDevice();
  await db.stations.put(aStation({ name: 'Gone' }));
  // These replace the plain texts from `ownDevice`: the identity belongs to ann, who stays signed
  // in, and the key to ben, so only the identity may be kept.
  await putKv('devices:identity', { userId: 'ann' });
  await putKv('devices:key', { userId: 'ben' });
  await putKv('api:session', { user: { id: 'ann' } });
  await saveBlob(new Blob(['cover']), 'playlist-cover');

  await eraseAccountData({ keepKv: ['api:session'] });
  expect(await db.tracks.toCollection().primaryKeys()).toEqual(['folder', 'long']);
  // `art-1` stays because the track `long` names it; no remaining track names `playlist-cover` or
  // `rart-2`.
  expect(await db.blobs.toCollection().primaryKeys()).toEqual(['art-1', 'audio-long']);
  expect(await kvIds()).toEqual([
    'api:session',
    'devicemusic:webRoots',
    'devices:identity',
    'player:prefs',
  ]);
  // The tables are seeded again after clearing, so the seed station is back and the added one is
  // not.
  expect(await db.stations.toCollection().primaryKeys()).toEqual(['seed-station-881']);
  const { theme, serverUrl, onboarded } = (await db.settings.get('app')) ?? {};
  expect([theme, serverUrl, onboarded]).toEqual(['light', 'https://home.example', false]);

  // Without the session among the kept ids, nobody stays signed in and the device's identity goes
  // as well.
  await eraseAccountData();
  expect(await kvIds()).toEqual(['devicemusic:webRoots', 'player:prefs']);
});
