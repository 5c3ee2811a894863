/*
 * Runs two devices in one process over an in-memory server, the kitchen sharing its music and the
 * phone playing it. The test takes them through connecting, playing a song, a change of the
 * account key in the middle of a read, and being shut out, and checks the bytes played or the
 * message a listener would get. The account's `change` sets the state and then emits, which is
 * what drives `wireLinks`.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { saveBlob } from '@/core/db';
import { createEmitter } from '@/core/flow';
import { isServing, songUrl } from '@/core/music';
import { aSong } from '@/core/music/fixture';
import { devicesStore } from '@/core/server';
import { randomBytes } from '@/core/text';
import { DeviceLinks } from './links/deviceLinks';
import { MemoryServer } from './links/fixture';
import type { DeviceAccount, ListedDevice } from './types';
import { wireLinks } from './wireLinks';

const song = randomBytes(60_000);
const remote = aSong('r', { source: 'remote', ref: 'kitchen/s1', title: 'Waves' });

const device = (id: string): ListedDevice => ({
  id,
  name: id,
  platform: 'desktop',
  status: 'approved',
  serves: id === 'kitchen',
});

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await saveBlob(new Blob([song]), 'audio');
});

function account(server: MemoryServer, id: string) {
  const events = createEmitter<{ change: undefined }>();
  const made = {
    state: { phase: 'pending', devices: [device('kitchen'), device('phone')], me: device(id) },
    keyId: 'first',
    hub: server.connect(id),
    on: events.on,
    canServe: () => id === 'kitchen',
    localSong: async () => aSong('s1', { ref: 'audio' }),
    localArt: async () => undefined,
    setArtFetcher() {},
    setActiveStreams: vi.fn(),
    // Writes to `made`, the object `wireLinks` holds; the spread copy that `account` returns keeps
    // its first `state` and `keyId`.
    change(state: Partial<DeviceAccount['state']>, keyId = 'first') {
      made.state = { ...made.state, ...(state as typeof made.state) };
      made.keyId = keyId;
      events.emit('change');
    },
  };
  return { ...made, made, stop: wireLinks(made) };
}

it('a linked device plays the songs of another one until it is shut out', async () => {
  const server = new MemoryServer();
  const kitchen = account(server, 'kitchen');
  // Wired after the kitchen, so the shared port for remote songs ends up as the phone's; the other
  // way round, `songUrl` would ask the kitchen.
  const phone = account(server, 'phone');
  const problem = () =>
    songUrl(remote).then(
      () => 'plays',
      ({ message }) => message,
    );
  const connect = 'Connect this device in Settings, Your devices, to play music from kitchen';
  devicesStore.setState({ devices: [{ ...device('kitchen'), online: true }] });
  expect(await problem()).toBe(connect);

  phone.change({ phase: 'ready' });
  kitchen.change({ phase: 'ready' });
  const played = await fetch(await songUrl(remote));
  expect(Buffer.compare(new Uint8Array(await played.arrayBuffer()), song)).toBe(0);
  expect(kitchen.setActiveStreams.mock.calls.flat()).toEqual([1, 0]);
  expect(isServing()).toBe(false);

  // The kitchen starts over with a new key, and the server tells the phone nothing.
  const thief = new DeviceLinks({ hub: phone.hub, sharing: () => false });
  thief.start();
  const reading = { data() {}, end() {}, error() {} };
  (await thief.open('kitchen')).read({ song: 's1', start: 0, window: 1 }, reading);
  await vi.waitFor(() => expect(isServing()).toBe(true));
  // The approved ids stay the same here, so the new key alone must end the read.
  kitchen.change({}, 'second');
  await vi.waitFor(() => expect(isServing()).toBe(false));
  thief.stop();

  // The key is given again because the default, "first", would count as another change of key.
  kitchen.change({ devices: [device('kitchen')] }, 'second');
  phone.change({});
  expect(await problem()).toBe("Couldn't reach kitchen");
  // Outside phase "ready" the phone has no links at all, so the message is again the one from
  // before connecting.
  phone.change({ phase: 'join' });
  expect(await problem()).toBe(connect);
  phone.stop();
  kitchen.stop();
});
