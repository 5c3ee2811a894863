/*
 * Runs the manager against a server kept in memory: list and wrappedKey are what it holds, and the
 * client's functions read and change them. Tests swap single functions to lose an answer or to
 * fail. Managers made by open share that client and the local database, so stopping one and
 * opening another stands for a page loaded anew. The tables are cleared before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { newAccountKey, wrapAccountKey } from '@/core/account';
import { db } from '@/core/db';
import { ApiError } from '@/core/server';
import type { DeviceList, DeviceRecord, DevicesApi } from './devicesApi';
import { DevicesManager } from './manager';
import type { SharedSongs } from './sharedSongs';

/**
 * A single instance, so that tests can check with toBe that the very same error comes through.
 */
const offline = new ApiError(0, 'offline', 'Could not reach the Tembrel server');
const nothing = async () => undefined;
const songs: SharedSongs = {
  ...{
    start() {},
    stop() {},
    rest() {},
    setCoverFetcher() {},
    belongTo: nothing,
    publish: nothing,
  },
  ...{ pull: nothing, forgetPublished: nothing, removeAll: nothing, retryCovers: nothing },
  ...{ localSong: nothing, localArt: nothing },
};

let list: DeviceList;
let client: DevicesApi;
/**
 * The handler that was registered last; calling it tells that manager that the server can be
 * reached again.
 */
let reachable: () => void;
let manager: DevicesManager;
let wrappedKey: string;

/** This device as a page has it; another tab, or a page that was loaded anew, is one more. */
function open(): DevicesManager {
  return new DevicesManager({
    client,
    userId: () => 'ada',
    supported: () => true,
    platform: () => 'web',
    canServe: () => false,
    defaultName: async () => ` ${'Long '.repeat(20)}`,
    baseUrl: () => '',
    onWake: () => () => {},
    onReachable(handler) {
      reachable = handler;
      return () => {};
    },
    singleWindow: false,
    visible: () => true,
    log() {},
    songs: () => songs,
  });
}

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await Promise.all(db.tables.map((table) => table.clear()));
  list = { devices: [], relay: true };
  wrappedKey = '';
  let id = 0;
  const me = () => list.devices.find((device) => device.id === list.me);
  // The list is handed out as a copy. The loading code changes its list in place, and that must
  // not alter what the server holds.
  client = {
    list: vi.fn(async () => structuredClone(list)),
    register: async (device: DeviceRecord) => {
      const made: DeviceRecord = { ...device, id: `device-${++id}`, status: 'pending' };
      list.devices.push(made);
      // From now on the server takes the caller for this device, as it would for a session tied to
      // it.
      list.me = made.id;
      return { device: { ...made } };
    },
    remove: async (gone: string) => {
      list.devices = list.devices.filter((device) => device.id !== gone);
    },
    createKey: async (key: { keyId: string; wrappedKey: string }) => {
      list.key = { id: key.keyId };
      wrappedKey = key.wrappedKey;
      // Whoever makes the key is approved by that, so setup needs no second device.
      Object.assign(me() ?? {}, { status: 'approved' });
    },
    myKey: async () => ({ keyId: list.key?.id ?? '', wrappedKey }),
    // Without a ticket no socket is opened, so these tests run without a line to the hub.
    socketTicket: () => Promise.reject(offline),
  } as unknown as DevicesApi;
  manager = open();
});
afterEach(() => {
  manager.stop();
  vi.useRealTimers();
});

it('is what it was after a start without a server', async () => {
  await manager.start();
  await manager.setup();
  expect(manager.state).toMatchObject({ phase: 'ready', me: { id: 'device-1' } });
  // Twelve times "Long " without the last space makes 59, so the name was cut and has no space
  // left at its end.
  expect(manager.state.me?.name).toHaveLength(59);
  const { keyId } = manager;
  manager.stop();

  manager = open();
  // Only the first load fails. The key still has to be there, from what the earlier manager
  // stored.
  vi.mocked(client.list).mockRejectedValueOnce(offline);
  await manager.start();
  expect(manager.state).toMatchObject({ phase: 'error', error: offline.message });
  // Lists stay open meanwhile.
  expect((await manager.syncKey())?.keyId).toBe(keyId);
  reachable();
  await manager.refresh();
  expect(manager.state).toMatchObject({ phase: 'ready', error: undefined });
  // Without a line to the others, who was there last counts as there.
  const devices = manager.state.devices.map((device) => ({ ...device, online: true }));
  manager.store.setState({ devices });
  await manager.refresh();
  expect(manager.state.devices).toMatchObject([{ online: true }]);
});

it.each([
  ['is away', offline],
  ['starts anew behind a proxy', new ApiError(503, 'http_503', 'Service Unavailable')],
])('leaves the account for good at the next sign-in when the server %s', async (_, failure) => {
  await manager.start();
  await manager.setup();
  const { remove } = client;
  client.remove = () => Promise.reject(failure);
  await manager.leave();
  // The server no longer ties the session to a device, so only the stored note of the one that
  // left can lead to its removal.
  list.me = undefined;
  expect(list.devices).toHaveLength(1);
  client.remove = remove;
  await manager.start();
  // The account still has its key while this device is gone from the list, hence "join" and not
  // "off".
  expect([manager.state.phase, manager.state.devices, list.devices]).toEqual(['join', [], []]);
});

it('stays linked while a proxy answers for a server that starts anew', async () => {
  const notFound = new ApiError(404, 'http_404', 'Not Found');
  // No devices are known yet, so this 404 is taken for a server without the feature. The same
  // answer after setup only adds an error and leaves the phase at "ready".
  vi.mocked(client.list).mockRejectedValueOnce(notFound);
  await manager.start();
  expect(manager.state.phase).toBe('unsupported');
  await manager.refresh();
  await manager.setup();
  vi.mocked(client.list).mockRejectedValueOnce(notFound);
  await manager.refresh();
  expect(manager.state).toMatchObject({ phase: 'ready', error: notFound.message });
});

it.each([
  ['its answer is lost', true, 'a recovery key'],
  ['it is gone before it answers', false, offline.message],
])('has the key that it gave to a server when %s', async (_, isBack, outcome) => {
  const { createKey } = client;
  // The server keeps the key, but the caller sees a failure. getKey then decides whether setup can
  // learn that the key arrived.
  client.createKey = async (key) => {
    await createKey(key);
    client.getKey = () => (isBack ? Promise.resolve(key) : Promise.reject(offline));
    throw offline;
  };
  await manager.start();
  const made = await manager.setup().then(
    () => 'a recovery key',
    ({ message }) => message,
  );
  expect(made).toBe(outcome);
  // Whether setup succeeded or failed, a page loaded anew has to end up with the key that the
  // server holds.
  manager.stop();
  manager = open();
  await manager.start();
  expect(manager.state.phase).toBe('ready');
  expect(manager.keyId).toBe(list.key?.id);
});

it('asks anew, as often as once a minute, while the server approves it by itself', async () => {
  // No manager here holds this key, so nobody can have approved the device after a check.
  list.key = { id: 'a key' };
  await manager.start();
  expect(manager.state.phase).toBe('join');
  await manager.join();
  // Faked only after the join, and only these, so that other work the code waits for goes on in
  // real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const approve = async () => {
    const me = list.devices[0] as DeviceRecord;
    me.status = 'approved';
    // The server wraps a key of its own choosing for the device. It opens, but no check between
    // devices stands behind it.
    wrappedKey = await wrapAccountKey(newAccountKey(), 'a key', me.id, me.publicKey);
    await manager.refresh();
  };
  const state = () => [
    manager.state.phase,
    list.devices.map(({ id, status }) => `${id} ${status}`),
  ];
  await approve();
  // The first such approval makes the device ask anew at once, and device-2 replaces device-1. The
  // second comes within the minute, so device-2 stays as it is until the timer brings device-3.
  expect(state()).toEqual(['pending', ['device-2 pending']]);
  expect(manager.state.pairingError).toBe('That approval could not be checked. Approve again.');
  await approve();
  expect(state()).toEqual(['pending', ['device-2 approved']]);
  await vi.advanceTimersByTimeAsync(60_000);
  // The load that the timer starts waits for real work as well, so its result is polled for.
  await vi.waitFor(() => expect(state()).toEqual(['pending', ['device-3 pending']]));
  expect(manager.keyId).toBeUndefined();
});

it('sets up anew after a start over that was cut off, and sounds no alarm', async () => {
  await manager.start();
  await manager.setup();
  client.deleteKey = async () => {
    // The server has deleted the key and noted who did it, but the answer is lost. As device-1 is
    // this device, the next load gives "off" instead of "reset".
    Object.assign(list, { key: undefined, reset: { by: 'device-1', at: 1 } });
    throw offline;
  };
  await expect(manager.resetKey()).rejects.toBe(offline);
  expect(manager.state.phase).toBe('off');
  await manager.setup();
  expect(manager.state.phase).toBe('ready');
});

it('takes no key back that the account has replaced, though the server repeats all it once said', async () => {
  await manager.start();
  await manager.setup();
  // The server's state while the first key was in force, kept so that it can be played back later.
  const before = structuredClone(list);
  // Another device starts over.
  list.key = { id: 'a new key' };
  await manager.refresh();
  expect(manager.state.phase).toBe('reset');
  client.register = async () => {
    // The server returns to its old list, in which this device is approved under the old key. The
    // manager must stay pending and hold no key.
    list = before;
    return { device: structuredClone(before.devices[0] as DeviceRecord) };
  };
  await manager.join();
  expect(manager.state.phase).toBe('pending');
  expect(manager.keyId).toBeUndefined();
});

it('is one device in all its tabs', async () => {
  await manager.start();
  // Opened before the setup, so it can know of the key only through the shared database and its
  // own refresh.
  const other = open();
  await other.start();
  await manager.setup();
  await other.refresh();
  expect(other.state).toMatchObject({ phase: 'ready', me: { id: 'device-1' } });
  expect(other.keyId).toBe(manager.keyId);
  // The cleanup after each test stops only the manager in the shared variable.
  other.stop();
});
