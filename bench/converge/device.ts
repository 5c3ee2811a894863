// One device of the convergence check: the app's own records and sync, without its screens. It runs
// in a thread of its own. Whatever hangs on real time or chance is taken out, so that a run with the
// same seed is the same run.
import 'fake-indexeddb/auto';
import { parentPort } from 'node:worker_threads';
import { deriveSubkey } from '@/core/account/keys';
import { docSnapshot } from '@/core/account/sync/document/snapshot';
import { SyncEngine } from '@/core/account/sync/engine';
import { indexSongs, memberKey, songData, songKey, travels } from '@/core/account/sync/items/songs';
import { setMusicKeyProvider } from '@/core/account/sync/musicKey';
import type { SyncState } from '@/core/account/types';
import {
  db,
  editTime,
  openDatabase,
  type PlaylistRecord,
  type Stamped,
  saveProfile,
  saveSettings,
  stampRecord,
  type Track,
} from '@/core/db';
import {
  addToPlaylist,
  deletePlaylist,
  deleteTracks,
  libraryTracks,
  movePlaylistEntry,
  removeFromPlaylist,
} from '@/core/music';
import { clearUnplayable, markUnplayable, unplayableMarks } from '@/core/player';
import { type AccountSession, serverClient } from '@/core/server';
import { chances } from './chance';
import type {
  DeviceView,
  Edit,
  Edited,
  Order,
  Reply,
  Request,
  Said,
  StoredTables,
  Told,
} from './orders';

/**
 * The device's clock. It moves only with an order or a reply, so all that happens in between has
 * the same time.
 */
let now = 0;
Date.now = () => now;
performance.now = () => 0;
// A signal that does not fire: how long a real answer takes must not decide a run.
AbortSignal.timeout = () => new AbortController().signal;
let chance = chances(0);
const randomValues = (into: Uint8Array) => {
  // A byte array drops the fraction: 0.5 becomes 128, and a number below 1 cannot get past 255.
  for (let at = 0; at < into.length; at++) into[at] = chance() * 256;
  return into;
};
Object.defineProperty(crypto, 'getRandomValues', { value: randomValues });

// There is one tab. The channels of other threads are those of other devices.
const locks = { request: (_name: string, _options: object, work: () => unknown) => work() };
Object.defineProperty(globalThis, 'navigator', { value: { locks }, configurable: true });
globalThis.BroadcastChannel = class {
  postMessage() {}
  close() {}
  addEventListener() {}
} as unknown as typeof BroadcastChannel;

const say = (said: Said) => parentPort?.postMessage(said);

/** Until all that was begun has come to its end. */
async function settle(): Promise<void> {
  // Turns of the event loop are counted instead of milliseconds, so a slow computer waits for as
  // many as a fast one. Work that needs more than 20 turns would not be done yet.
  for (let turns = 0; turns < 20; turns++) await new Promise((next) => setImmediate(next));
}

let writes = 0;
/**
 * The open requests by their number, each with what resolves it. The reply takes its entry out
 * again.
 */
const waiting = new Map<number, (reply: Reply) => void>();
let requests = 0;

// Sends the request to the main thread as a message and stays pending until a reply with the same
// number comes. Between the two the main thread can give this device other orders.
globalThis.fetch = async (input, { method = 'GET', headers, body } = {}) => {
  const nth = ++requests;
  const { pathname, search } = new URL(`${input}`);
  const request: Request = {
    method,
    path: pathname,
    search,
    headers: lowerCase(headers as Record<string, string>),
    body: `${body ?? ''}`,
  };
  // Counts attempts, so a write whose line is cut counts as well.
  if (method !== 'GET') writes++;
  // Lets the device's other work finish first, so that it always stands at the same point when the
  // main thread hears of the request.
  await settle();
  const reply = await new Promise<Reply>((resolve) => {
    waiting.set(nth, resolve);
    say({ nth, request });
  });
  // The same kind of error that a real fetch throws when the network fails, so the app takes its
  // usual path for being offline.
  if (!reply) throw new TypeError('The line is dead');
  return answerOf(reply);
};

/**
 * Node's own server gives header names in lower case, and the bench's routes get them here without
 * passing through one.
 */
const lowerCase = (headers: Record<string, string> = {}) =>
  Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]));

/** As much of a response as the app looks at: the real one takes long to load in each thread. */
const answerOf = ({ status, body }: NonNullable<Reply>) =>
  ({ ok: status < 300, status, statusText: '', json: async () => JSON.parse(body) }) as Response;

async function readTables(): Promise<StoredTables> {
  const stored: StoredTables = {};
  // One transaction over all tables, so that no change can fall between reading two of them.
  await db.transaction('r', db.tables, async () => {
    for (const table of db.tables) stored[table.name] = await table.toArray();
  });
  return stored;
}

let state: SyncState = { status: 'off' };
/**
 * The engine tells its news through `publish`, which keeps the last value of each field in
 * `state`; `run` reads its outcome from there.
 */
const engine = new SyncEngine({
  publish: (change) => {
    state = { ...state, ...change };
  },
  // Runs come when they are ordered, and not by themselves.
  state: () => ({ ...state, status: 'off' }),
  notify: () => {},
});

async function open({ seed, session, stored, key }: Extract<Order, { do: 'open' }>) {
  // Comes first, so that whatever draws random values while opening already uses the seed.
  chance = chances(seed);
  if (stored) {
    await db.open();
    // Rows go back just as `readTables` gave them, before the app opens its database and sees
    // them.
    for (const table of db.tables) await table.bulkPut((stored[table.name] ?? []) as Stamped[]);
  }
  await openDatabase();
  serverClient.configure({ baseUrl: 'http://server.example', session: session as AccountSession });
  // The key is in place before the engine starts, so a device that has one does not begin without
  // it.
  await giveKey(key);
  // Only to hear of changes: there is no server yet.
  await engine.start();
}

async function giveKey(key: { deviceId: string } | undefined): Promise<void> {
  // Each device derives from the same 32 bytes and so gets the same subkey; they differ in their
  // `deviceId` alone. Without a key the provider is set to undefined.
  const subkey = key && (await deriveSubkey(new Uint8Array(32).fill(7), 'sync'));
  setMusicKeyProvider(
    key && subkey && (() => ({ keyId: 'the-key', key: subkey, deviceId: key.deviceId })),
  );
}

async function run(): Promise<{ status: string; error?: string; writes: number }> {
  // Set back here, so the number given at the end belongs to this run only.
  writes = 0;
  serverClient.available = true;
  await engine.run(true);
  // When the engine asks how to join, there is no listener to answer, so adding is chosen for
  // them. The status is read after that.
  if (state.status === 'choice') await engine.chooseJoin('add');
  return { status: state.status, ...(state.error && { error: state.error }), writes };
}

/**
 * For each table the field that an edit writes its token into. `view` reads the same field, so the
 * two stay in step through this list.
 */
const lists = {
  hosts: 'tagline',
  stations: 'description',
  brains: 'preset',
  voices: 'preset',
  sttProviders: 'preset',
  playlists: 'description',
  memories: 'text',
  tracker: 'what',
} as const;
type List = keyof typeof lists;

/** One of the records that are here, by a number between 0 and 1. */
const pick = <T>(all: readonly T[], chance: number): T | undefined =>
  all[Math.floor(chance * all.length)];

/**
 * Makes one change and tells the story what it was. The chance comes with the order and hides the
 * generator of the same name, so choosing a record uses up none of the device's own random values.
 */
async function edit({ what, how, chance, token }: Edit): Promise<Edited | undefined> {
  if (what === 'profile') {
    const before = (await db.profile.get('me'))?.about;
    await saveProfile({ about: token });
    return { record: 'profile', before, after: token };
  }
  if (what === 'settings') {
    const before = (await db.settings.get('app'))?.activeStationId;
    // A chance of 0.1 takes notion, 0.5 youtube and 0.9 spotify.
    const [service = ''] = ['notion', 'youtube', 'spotify'].slice(Math.floor(chance * 3));
    // Switches one service on or off, on a copy of the connections. Settings thus change in two
    // places with one edit.
    await saveSettings(({ connections: { ...connections } }) => {
      if (service in connections) delete connections[service as 'notion'];
      else connections[service as 'notion'] = { connected: true };
      return { activeStationId: token, connections };
    });
    return { record: 'settings', before, after: token };
  }
  if (what === 'songs') return editSong(how, chance, token);
  if (what === 'marks') {
    // Only songs that travel are marked, as `view` shows the marks of no others.
    const song = pick((await libraryTracks()).filter(travels), chance);
    if (song && how === 'delete') await clearUnplayable(song.id);
    else if (song) await markUnplayable([song], token);
    return undefined;
  }
  if (what === 'members') return editMembers(how, chance);
  return editRecord(what as List, how, chance, token);
}

async function editRecord(
  list: List,
  how: Edit['how'],
  chance: number,
  token: string,
): Promise<Edited | undefined> {
  const table = db.table<Stamped & Record<string, unknown>, string>(list);
  const field = lists[list];
  if (how === 'add') {
    const id = `${list}-${token}`;
    const extra = list === 'playlists' ? { trackIds: [], source: 'local' } : {};
    await table.put({ ...stampRecord({ id, name: token, ...extra }), [field]: token });
    return { record: `${list}:${id}`, after: token };
  }
  // Sorted, so that the same chance finds the same record whatever the order in the table. Records
  // whose name is still sealed are left alone.
  const all = (await table.toCollection().sortBy('id')).filter(({ nameSealed }) => !nameSealed);
  const found = pick(all, chance);
  if (!found) return undefined;
  const { id } = found;
  const before = found[field] as string | undefined;
  const record = `${list}:${id}`;
  if (how === 'delete') {
    if (list === 'playlists') await deletePlaylist(id);
    else await table.delete(id);
    // The row is gone by now, so the time is worked out from the record as it was read.
    return { record, before, at: editTime(found) };
  }
  // Taken once, so that the record and the story have the very same time.
  const at = editTime(found);
  await table.put({ ...found, [field]: token, updatedAt: at });
  return { record, before, after: token, at };
}

async function editSong(
  how: Edit['how'],
  chance: number,
  token: string,
): Promise<Edited | undefined> {
  if (how === 'add') {
    // One in four is a file, which stays on its device.
    const source = chance < 0.25 ? 'local' : 'stream';
    // The same few stations are found on every device.
    const station = chance < 0.5 ? token : `station-${Math.floor(chance * 20)}`;
    // A chance of 0.1 gives a file and 0.4 a stream, both with a ref of their own; 0.62 gives
    // station-12, which other devices may add too. Only station-10 to station-19 can come up.
    const ref = `http://radio.example/${station}`;
    if ((await libraryTracks()).some((song) => song.ref === ref)) return undefined;
    // The id holds the token, so two devices have different ids for the same station. The story
    // therefore names the song by its `songKey`.
    const song = stampRecord<Omit<Track, keyof Stamped> & Partial<Stamped>>({
      id: `id-${token}`,
      source,
      ref,
      title: token,
      artist: '',
      album: '',
      durationMs: 0,
      playCount: 0,
      addedAt: now,
      genre: token,
    });
    await db.tracks.put(song);
    // A song that stays here is stored but not told, since no other device will ever show it.
    return travels(song) ? { record: `songs:${songKey(song)}`, after: token } : undefined;
  }
  const songs = (await libraryTracks()).filter(travels);
  const song = pick(
    songs.toSorted((a, b) => (songKey(a) < songKey(b) ? -1 : 1)),
    chance,
  );
  if (!song) return undefined;
  const record = `songs:${songKey(song)}`;
  const before = song.genre;
  if (how === 'delete') {
    await deleteTracks([song.id]);
    return { record, before, at: editTime(song) };
  }
  // Turns the like around. An unliked song has no such field at all, rather than one that says
  // false.
  const { liked, ...rest } = song;
  const updatedAt = editTime(song);
  await db.tracks.put({ ...rest, ...(!liked && { liked: true }), genre: token, updatedAt });
  return { record, before, after: token };
}

async function editMembers(how: Edit['how'], chance: number): Promise<Edited | undefined> {
  const lists = (await db.playlists.toCollection().sortBy('id')).filter((one) => !one.nameSealed);
  const playlist = pick(lists, chance);
  const songs = await libraryTracks();
  if (!playlist) return undefined;
  const { id, trackIds } = playlist as PlaylistRecord;
  // The chance has already chosen the playlist, so its later digits choose the place: 0.5 times 97
  // is 48.5, which leaves 0.5, and of 4 songs that is place 2.
  const at = Math.floor(((chance * 97) % 1) * trackIds.length);
  const keyOf = async (trackId: string) => {
    const key = memberKey(trackId, await indexSongs(songs), undefined);
    // Other members cannot be named alike on all devices, so the story is not told of them.
    return key.startsWith('stream:') ? key : undefined;
  };
  // Asked for after the change, so it is the time that the change itself has written.
  const timeOf = async () => (await db.playlists.get(id))?.updatedAt ?? 0;
  if (how === 'edit') {
    // A new order loses and adds nothing, so the story hears nothing; the comparison of the views
    // still sees it.
    await movePlaylistEntry(id, at, 0);
    return undefined;
  }
  if (how === 'delete') {
    // An empty playlist has nothing at place 0, and the edit comes to nothing.
    const removed = trackIds[at];
    if (!removed) return undefined;
    await removeFromPlaylist(id, [removed]);
    const song = await keyOf(removed);
    return song ? { record: `playlists:${id}`, removed: song, at: await timeOf() } : undefined;
  }
  const song = pick(songs, (chance * 31) % 1);
  // A song that is already in the list is not added twice, and an empty library gives no song.
  if (!song || trackIds.includes(song.id)) return undefined;
  await addToPlaylist(id, [song]);
  const added = await keyOf(song.id);
  return added
    ? { record: `playlists:${id}`, added, at: await timeOf(), songAt: song.updatedAt }
    : undefined;
}

/** What the listener has on this device, in a form that is equal on all of them. */
async function view(deviceId: string | undefined): Promise<DeviceView> {
  const { doc } = await docSnapshot();
  const tracks = await libraryTracks();
  const index = await indexSongs(tracks);
  const records: DeviceView['records'] = {
    profile: doc.profile,
    settings: doc.settings,
  };
  for (const list of Object.keys(lists) as List[])
    for (const record of doc[list]) records[`${list}:${record.id}`] = record;
  for (const [key, track] of index.byKey) {
    // Left out because they belong to the device: two that add the same station have their own id
    // and time for it.
    const { id: _, addedAt, createdAt, ...data } = songData(track);
    records[`songs:${key}`] = data;
  }
  const members: DeviceView['members'] = {};
  for (const { id, trackIds } of await db.playlists.toArray())
    members[`playlists:${id}`] = trackIds.map((trackId) => memberKey(trackId, index, deviceId));
  // The marks are stored by the local id, so they are put under the song's key to be comparable.
  for (const [id, { at, reason }] of Object.entries(await unplayableMarks(now))) {
    const track = index.byId.get(id);
    if (track && travels(track)) records[`marks:${songKey(track)}`] = { at, reason };
  }
  const tokens = Object.fromEntries(
    Object.entries(records).flatMap(([key, record]) => {
      const fields = record as Record<string, unknown> | undefined;
      // Only the part before the first colon counts, as the key of a song can have more of them:
      // `songs:stream:` and so on is of the kind songs, and its token is in `genre`.
      const [kind = ''] = key.split(':');
      const field =
        { profile: 'about', settings: 'activeStationId', songs: 'genre' }[kind] ??
        lists[kind as List];
      // Marks have no such field, and a profile may not be there yet; both are left out of the
      // tokens.
      return field && fields ? [[key, fields[field] as string | undefined]] : [];
    }),
  );
  return { records, members, tokens };
}

/** All that is stored of what has this text in it, a line each. */
async function trace(text: string): Promise<string[]> {
  const lines: string[] = [];
  const add = (name: string, record: unknown) => {
    const line = JSON.stringify(record);
    if (line.includes(text)) lines.push(`${name} ${line}`);
  };
  const index = await indexSongs(await libraryTracks());
  for (const [name, records] of Object.entries(await readTables()))
    for (const record of records as Stamped[]) {
      if (name === 'playlists') {
        const { trackIds, ...rest } = record as PlaylistRecord;
        // The ids in a playlist mean nothing elsewhere. With the keys in their place, a search for
        // a song's key finds the lists that hold it.
        add(name, { ...rest, songs: trackIds.map((id) => memberKey(id, index, undefined)) });
      } else if (name !== 'kv') add(name, record);
      else {
        const { id, value } = record as unknown as { id: string; value: unknown };
        // A stored list is taken apart, so that only the entries with the text are printed and not
        // the whole list.
        for (const entry of Array.isArray(value) ? value : [value]) add(id, entry);
      }
    }
  return lines;
}

async function follow(order: Order): Promise<unknown> {
  // An order sets the clock as it says, even back. A reply, further down, can only move it on.
  now = order.at;
  switch (order.do) {
    case 'open':
      return open(order);
    case 'edit':
      return edit(order.edit);
    case 'run':
      return run();
    case 'key':
      return giveKey(order.key);
    case 'view':
      return view(order.deviceId);
    case 'store':
      return readTables();
    case 'trace':
      return trace(order.text);
  }
}

parentPort?.on('message', (told: Told) => {
  // Replies to open requests and new orders come over the same port. A reply has no answer of its
  // own: the run that waited for it goes on and speaks next.
  if ('reply' in told) {
    now = Math.max(now, told.at);
    // A number that nothing waits for is passed over.
    waiting.get(told.nth)?.(told.reply);
    waiting.delete(told.nth);
    return;
  }
  const { nth, order } = told;
  // Not held back until the order before is done: an edit has to get through while a run waits for
  // its reply.
  follow(order)
    .then(async (answer) => {
      // What the order set going in the background ends before the answer, so the main thread's
      // next step finds the device at rest.
      await settle();
      say({ nth, answer });
    })
    .catch((error) => say({ nth, failed: String(error?.stack ?? error) }));
});
