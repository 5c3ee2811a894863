/*
 * Checks that devices of one account end up alike, by chance and by script. The devices' code is
 * built once and shared by all tests, while each run has a server and devices of its own. The
 * seeded runs leave the checking to `converge`; the scripted ones go through `play` and compare
 * what each device holds in the end.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { converge, Server } from './converge';
import type { DeviceView, Edit } from './orders';
import { buildDevice, Device, type DeviceCode } from './thread';

let code: DeviceCode;
beforeAll(async () => {
  code = await buildDevice();
}, 60_000);
// When the build failed there is no code to remove, and the build's own error stays the one that
// shows.
afterAll(() => code?.remove());

// One without a key, one with, one where a device gets it late; `npm run converge` tries many more.
it.each([6, 7, 11])(
  'three devices end up with the same, and lose nothing: seed %i',
  async (seed) => {
    // `converge` gives a text for what went wrong and undefined when all is well. Seeds 7 and 11
    // are odd and so run with wrong clocks, seed 6 with right ones.
    expect(await converge(seed, 8, { code: code.file })).toBeUndefined();
  },
  120_000,
);

/**
 * Plays "A add songs; A syncs; B syncs, meanwhile edit members" with one device for each name, an
 * hour apart, and gives the only playlist as each of them has it in the end. "A unlocks" gives it the
 * account key.
 */
async function play(script: string) {
  const server = new Server();
  let at = Date.UTC(2026, 0, 1);
  const devices = new Map<string, Device>();
  const edit = async (device: Device, [how, what = '']: string[]) => {
    // The token starts with the device's name, so a description tells in the end who wrote it. The
    // fixed chance makes the choice of a record repeatable.
    const edit: Edit = { how: how as Edit['how'], what, chance: 0.3, token: `${device.name}${at}` };
    await device.tell(at, { do: 'edit', edit });
  };
  for (const step of script.split('; ')) {
    // "B syncs, meanwhile add members" becomes B, syncs, meanwhile, add, members; the edit is what
    // follows the first two words after the name.
    const [name = '', ...words] = step.split(/,? /);
    at += 3_600_000;
    let device = devices.get(name);
    if (!device) {
      const session = server.signIn();
      device = new Device({
        ...{ name, skewMs: 0, seed: 1 },
        ...{ code: code.file, session, serve: server.serve },
      });
      devices.set(name, device);
      await device.open(at);
    }
    if (words[0] === 'unlocks') {
      await device.tell(at, { do: 'key', key: { deviceId: `dev${name}` } });
      continue;
    }
    if (words[0] !== 'syncs') {
      await edit(device, words);
      continue;
    }
    device.begin(at, { do: 'run' });
    // Brings the device to its first request. The edit of "meanwhile" then happens while that
    // request is unanswered, which is the overlap the script is after.
    await device.goesOn();
    if (words[1]) await edit(device, words.slice(2));
    while (device.asks) {
      device.reply(at, await server.serve(device.asks.request));
      await device.goesOn();
    }
  }
  const lists = new Map<string, unknown>();
  for (const [name, device] of devices) {
    const { records, members } = await device.tell<DeviceView>(at, {
      do: 'view',
      deviceId: undefined,
    });
    // Members and records share the key `playlists:` with the id, so the description is found by
    // the key of the members.
    const [id = '', songs] = Object.entries(members)[0] ?? [];
    const { description } = (records[id] ?? {}) as { description?: string };
    lists.set(name, { songs: songs?.length, description });
    await device.close();
  }
  return Object.fromEntries(lists);
}

/**
 * Leaves A and B with the same playlist and its one song, the common ground from which each script
 * goes apart.
 */
const shared = 'B add songs; B add playlists; B add members; B syncs; A syncs; B syncs';

it.each([
  [
    'deleted here, edited elsewhere later: it comes back with its songs',
    'B delete playlists; A edit playlists; A syncs; B syncs; A syncs',
    { songs: 1, by: 'A' },
  ],
  [
    'described elsewhere, and given a song here while the answer was on its way',
    'B add songs; A edit playlists; A syncs; B syncs, meanwhile add members; B syncs; A syncs',
    { songs: 2, by: 'A' },
  ],
  [
    'described without the key while others sealed it, and added a song: it has the description later',
    'B add songs; B unlocks; A edit playlists; B add members; B syncs; A syncs; A syncs; A unlocks; A syncs; B syncs',
    { songs: 2, by: 'A' },
  ],
  [
    'described without the key, and later by who sealed it',
    'B unlocks; A edit playlists; B edit playlists; B syncs; A syncs; A unlocks; A syncs; B syncs',
    { songs: 1, by: 'B' },
  ],
])(
  'a playlist %s',
  async (_, script, { songs, by }) => {
    const whole = { songs, description: expect.stringMatching(by) };
    expect(await play(`${shared}; ${script}`)).toEqual({ A: whole, B: whole });
  },
  60_000,
);
