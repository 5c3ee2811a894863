/*
 * Tests how devices find each other and open links, through an in-memory server or directly. A
 * phone and a kitchen computer are set up with the same options, and more devices can join under
 * an id already in use, as a second tab or a reloaded page would. The tests then disturb the
 * server, the connections or the approvals, and look at the song, the reason for closing or the
 * list of links. Most run on real timers, so the waits are set short.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { type Bytes, concatBytes, randomBytes } from '@/core/text';
import type { DeviceLink } from './deviceLink';
import { DeviceLinks } from './deviceLinks';
import { MemoryServer, memoryDirect } from './fixture';
import type { DeviceLinksOptions } from './linkTable';

/**
 * 400,000 bytes, more than the 262,144 that a song is first granted, so playing it to the end
 * needs at least one further grant. Being random, it can also be searched for in what the server
 * saw.
 */
const song = concatBytes(...Array.from({ length: 8 }, () => randomBytes(50_000)));

/** A phone, and a kitchen computer that shares one song. */
function home(
  options: Partial<DeviceLinksOptions> = {},
  kitchenOptions: Partial<DeviceLinksOptions> = {},
) {
  const server = new MemoryServer();
  const device = (id: string, own: Partial<DeviceLinksOptions>) => {
    const hub = server.connect(id);
    const links = new DeviceLinks({
      hub,
      // Only the kitchen computer shares, unless a test's options replace this for both.
      sharing: () => id === 'kitchen',
      respond: async (_, answer) => {
        answer.head({ total: song.length, start: 0, end: song.length - 1, mime: 'audio/mpeg' });
        await answer.write(song);
        answer.end();
      },
      ...options,
      times: { presenceWaitMs: 0, directHeadStartMs: 20, relayTimeoutMs: 2000, ...options.times },
      ...own,
    });
    links.start();
    return { hub, links };
  };
  return { server, phone: device('phone', {}), kitchen: device('kitchen', kitchenOptions), device };
}

/** The whole song, or the code of what went wrong. */
const play = (link: DeviceLink) =>
  new Promise<Bytes | string>((resolve) => {
    const parts: Bytes[] = [];
    const reading = link.read(
      { song: 's', start: 0 },
      {
        data: (bytes) => {
          parts.push(bytes.slice());
          // Without this the song would stop when the first window is used up, and the promise
          // would stay open.
          reading.consumed(bytes.length);
        },
        end: () => resolve(concatBytes(...parts)),
        error: resolve,
      },
    );
  });

const isSong = (played: Bytes | string) =>
  typeof played !== 'string' && Buffer.compare(played, song) === 0;

describe('a link through the server', () => {
  it('carries a song that the server cannot read', async () => {
    const { server, phone } = home();
    const link = await phone.links.open('kitchen');
    expect(isSong(await play(link))).toBe(true);
    expect(link.kind).toBe('relay');
    const seen = Buffer.concat(server.relayed);
    expect(seen.length).toBeGreaterThan(song.length);
    // Looks for 16 bytes of the song at 40 places. The length check above makes sure that the song
    // did go through the server, so finding nothing means something.
    for (let at = 0; at < song.length; at += 10_000) {
      expect(seen.includes(Buffer.from(song.subarray(at, at + 16)))).toBe(false);
    }
  });

  it.each([
    ['changes', 'relay-bad-frame', (data: Bytes) => [data.with(40, (data[40] ?? 0) ^ 1)]],
    ['repeats', 'relay-replay', (data: Bytes) => [data, data]],
    ['drops', 'relay-gap', () => []],
  ])('ends when the server %s a message, and the next one works', async (_, reason, spoil) => {
    const { server, phone } = home();
    const link = await phone.links.open('kitchen');
    let passed = 0;
    // Messages above 40,000 bytes can only be pieces of the song here, and the third of them is
    // spoiled. The count then runs past 3, so the second link, through the same server, is left
    // alone.
    server.passOn = (data) => (data.length > 40_000 && ++passed === 3 ? spoil(data) : [data]);
    expect(await play(link)).toBe('link_lost');
    expect(link.closeReason).toBe(reason);
    expect(isSong(await play(await phone.links.open('kitchen')))).toBe(true);
  });

  it('goes on from a hidden page, whose timers hardly run', async () => {
    const { phone, kitchen } = home();
    const link = await phone.links.open('kitchen');
    kitchen.hub.bufferedAmount = 300_000;
    // The clock is faked only after the link is open and is not moved on, so the song must finish
    // without a single timer firing. The two pings are what still arrives at the kitchen computer.
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const played = play(link);
    await link.ping();
    kitchen.hub.bufferedAmount = 0;
    await link.ping();
    expect(isSong(await played)).toBe(true);
  });

  it('of a page that was reloaded does not go on being sent a song', async () => {
    const { phone, kitchen, device } = home({ times: { checkMs: 20 } });
    const link = await phone.links.open('kitchen');
    // The reader takes nothing, so the answer stays open after 1000 bytes and the kitchen computer
    // counts it as active.
    link.read({ song: 's', start: 0, window: 1000 }, { data() {}, end() {}, error() {} });
    await vi.waitFor(() => expect(kitchen.links.list()[0]?.active).toBe(1));
    // The same id connects again without a goodbye from the old page. The kitchen computer must
    // end up with one link, and without the answer left over from before.
    await device('phone', {}).links.open('kitchen');
    await vi.waitFor(() => expect(kitchen.links.list()).toMatchObject([{ active: 0 }]));
  });

  it('ends for both when the device that sends misses a word of the one that listens', async () => {
    const { server, phone } = home();
    const link = await phone.links.open('kitchen');
    const creditBytes = 41;
    let dropped = false;
    server.passOn = (data) => {
      // Just the first message of this length is lost; later ones pass. The reader believes it has
      // granted more, so both sides would wait if the loss went unnoticed.
      if (dropped || data.length !== creditBytes) return [data];
      dropped = true;
      return [];
    };
    expect(await play(link)).toBe('link_lost');
  });
});

describe('a direct link', () => {
  it('is shared by all who ask at once, and outlives the server', async () => {
    const { phone, kitchen, server } = home({ direct: memoryDirect() });
    const [link, same] = await Promise.all([
      phone.links.open('kitchen'),
      phone.links.open('kitchen'),
    ]);
    expect(link).toBe(same);
    // Two calls at the same moment lead to one offer, and so to one shared link.
    expect(server.signals.map(({ kind }) => kind)).toEqual(['offer']);
    // With both hubs gone, no new link could be arranged, so the song can only come over the one
    // that ensure finds open.
    phone.hub.drop();
    kitchen.hub.drop();
    expect(isSong(await play(await phone.links.ensure('kitchen')))).toBe(true);
    expect(phone.links.list()).toEqual([
      { device: 'kitchen', role: 'player', kind: 'direct', active: 0 },
    ]);
  });

  it('gives way to the server where none forms', async () => {
    const { phone, kitchen } = home({ direct: memoryDirect({ works: false }) });
    const link = await phone.links.open('kitchen');
    expect(link.kind).toBe('relay');
    await vi.waitFor(() => expect(kitchen.links.list()).toHaveLength(1));
  });

  it('of a first tab goes on while a second tab connects', async () => {
    const { phone, kitchen, device } = home({ direct: memoryDirect() });
    const playing = await phone.links.open('kitchen');
    let stopped = false;
    const { cancel } = playing.read(
      { song: 's', start: 0, window: 1000 },
      { data() {}, end() {}, error: () => (stopped = true) },
    );
    const secondTab = device('phone', {});
    await secondTab.links.open('kitchen');
    // The first tab still has an open request, so its link is kept beside the new one although
    // both come from the same id.
    expect([stopped, kitchen.links.list().length]).toEqual([false, 2]);
    cancel();
    const thirdTab = device('phone', {});
    // After the cancel the first link has nothing open, and a further connection from the same id
    // lets it be closed.
    await thirdTab.links.open('kitchen');
    await vi.waitFor(() => expect(playing.closed).toBe(true));
  });
});

describe('no link', () => {
  const song = async (
    options: Partial<DeviceLinksOptions>,
    change: (of: ReturnType<typeof home>) => void = () => {},
  ) => {
    const devices = home(options);
    // Applied once both devices have started and before the phone asks, so the change meets a
    // running setup.
    change(devices);
    return devices.phone.links.open('kitchen').then(
      () => 'open',
      ({ code, message }) => `${code}: ${message}`,
    );
  };

  it('comes about with a device that may or can not have one', async () => {
    expect(
      await Promise.all([
        song({ approved: () => false }),
        song({}, ({ phone }) => phone.hub.drop()),
        song({}, ({ kitchen }) => kitchen.hub.drop()),
        song({ sharing: () => false }),
        song({ sharing: () => false, models: () => true }),
        song({}, ({ server }) => (server.relay = false)),
        song({ times: { relayTimeoutMs: 30 } }, ({ kitchen }) => kitchen.links.stop()),
      ]),
    ).toEqual([
      'not_allowed: The device is not one of your approved devices',
      'no_hub: Not connected to your devices',
      'offline: The device is offline',
      'not_sharing: The device does not share its music',
      'not_sharing: The device does not share its music',
      'unreachable: No direct connection and the server does not relay',
      'unreachable: The device did not answer through the server',
    ]);
  });

  it('is left with a device that was removed, or from before a new start', async () => {
    const removed = new Set<string>();
    const { phone, kitchen } = home(
      { direct: memoryDirect() },
      { approved: (id) => !removed.has(id) },
    );
    const first = play(await phone.links.open('kitchen'));
    removed.add('phone');
    // Changing the set closes nothing by itself; the links ask approved again when told that the
    // peers changed.
    kitchen.links.peersChanged();
    expect(await first).toBe('link_lost');
    // The phone still approves the kitchen computer, so it does try, and the refusal on the other
    // side shows up as a device that can't be reached.
    expect(await phone.links.open('kitchen').catch(({ code }) => code)).toBe('unreachable');
    removed.clear();
    const second = play(await phone.links.open('kitchen'));
    kitchen.links.closeAll();
    expect(await second).toBe('link_lost');
  });
});
