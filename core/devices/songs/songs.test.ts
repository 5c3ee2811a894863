/*
 * Plays songs and covers from one device to another with both ends in memory. home joins a
 * kitchen, whose MusicServer answers requests, to a phone, whose RemoteSongs asks, over a
 * MemoryServer and a direct link held in memory. play then reads as a shell's player would and
 * collects the events and bytes, while follow lets a test tell the player's states that steer
 * reading ahead and waiting. The list asked shows which requests really reached the kitchen.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { saveBlob, type Track } from '@/core/db';
import { aSong } from '@/core/music/fixture';
import { type PlayerStatus, remoteStatus } from '@/core/player';
import { type Bytes, concatBytes, randomBytes } from '@/core/text';
import { DeviceLinks } from '../links/deviceLinks';
import { MemoryServer, memoryDirect } from '../links/fixture';
import { MusicServer, type MusicSources } from './musicServer';
import { RemoteSongs } from './remoteSongs';
import type { BridgeAnswer } from './types';

const piece = randomBytes(50_000);
/**
 * Twenty pieces of 50,000 bytes, each XORed with its own number, make 1,000,000 bytes in which no
 * two pieces are alike. Bytes from the wrong piece are noticed that way, which a plain repeat
 * would hide.
 */
const song = concatBytes(...Array.from({ length: 20 }, (_, at) => piece.map((byte) => byte ^ at)));
const songRef = 'kitchen/s1';

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The track that home makes has 'audio' as its ref, so the kitchen serves this blob, and saving
  // another under that name changes the song.
  await saveBlob(new Blob([song]), 'audio');
});
afterEach(() => vi.restoreAllMocks());

/** A phone that plays what the kitchen shares. */
function home(options: Partial<MusicSources> = {}) {
  const server = new MemoryServer();
  const direct = memoryDirect();
  const times = { presenceWaitMs: 0 };
  const track: Track = aSong('s1', { ref: 'audio', file: { name: 's1.mp3', mime: 'audio/mpeg' } });
  const music = new MusicServer({
    sharing: () => true,
    approved: () => true,
    song: async (id) => (id === 's1' ? track : undefined),
    art: async () => undefined,
    onActive() {},
    ...options,
  });
  const asked: string[] = [];
  const hub = server.connect('kitchen');
  const kitchen = new DeviceLinks({
    hub,
    sharing: () => true,
    respond: (request, answer, link) => {
      // Notes a read by its range, such as '0-524287', or '524288-' when the end is open.
      asked.push(
        request.kind === 'read' ? `${request.body.start}-${request.body.end ?? ''}` : 'art',
      );
      return music.respond(request, answer, link);
    },
    direct,
    times,
  });
  // The phone has no respond and shares nothing, as it does the asking here.
  const links = new DeviceLinks({
    hub: server.connect('phone'),
    sharing: () => false,
    direct,
    times,
  });
  kitchen.start();
  links.start();
  return { songs: new RemoteSongs(links), links, kitchen, hub, asked, track };
}

/** Has the songs follow a player, whose states the test tells. */
function follow(songs: RemoteSongs, followingTrack?: Track) {
  // Does nothing until songs.follow registers its handler through on, which happens before follow
  // returns.
  let tell: (state: never) => void = () => {};
  const on = (_: string, handler: typeof tell) => {
    tell = handler;
    return () => {};
  };
  songs.follow({ followingTrack, on });
  return (track: Track, status: PlayerStatus) => tell({ track, status } as never);
}

/** What a shell's player gets of a request. */
async function play(
  songs: RemoteSongs,
  start: number,
  end?: number,
  own: Partial<BridgeAnswer> = {},
) {
  const parts: Bytes[] = [];
  const events: string[] = [];
  const answer: BridgeAnswer = {
    head: (head) => void events.push(`${head.start}-${head.end}/${head.total} ${head.mime}`),
    chunk: (bytes) => void parts.push(bytes),
    end: () => void events.push('end'),
    fail: (code, message) => void events.push(`${code}: ${message}`),
    ...own,
  };
  await songs.read({ req: 'r', song: songRef, start, end }, answer, new AbortController().signal);
  return { events, bytes: concatBytes(...parts) };
}

/**
 * The end is exclusive here but inclusive in play, so a read up to 700,000 is compared up to
 * 700,001.
 */
const isPart = (bytes: Bytes, start: number, end = song.length) =>
  Buffer.compare(bytes, song.subarray(start, end)) === 0;

describe('a song of another device', () => {
  const whole = () => new Response(song);
  const part =
    (from: number, headers = {}) =>
    () =>
      new Response(song.slice(from), { status: 206, headers });
  // An answer that begins 10,000 bytes before the 100,000 asked for, so the kitchen has to skip
  // those.
  const rest = { 'content-range': `bytes 90000-999999/1000000` };

  // Without a function the song comes from the stored blob; with one, fetch is replaced and the
  // track is a file of a music folder.
  it.each<[string, (() => Response) | undefined]>([
    ['the database', undefined],
    ['a folder that gives the whole file', whole],
    [
      'a folder that gives the part',
      part(100_000, { 'content-range': 'bytes 100000-999999/1000000' }),
    ],
    ['a folder that gives a little more', part(90_000, rest)],
    ['a folder that does not say which part it gives', part(100_000)],
  ])('comes byte by byte from %s', async (_, file) => {
    if (file) vi.spyOn(globalThis, 'fetch').mockImplementation(async () => file());
    const track = aSong('s1', {
      source: 'device',
      file: { name: 's1', mime: 'audio/mpeg', size: song.length },
    });
    const { songs } = home(file && { song: async () => track, deviceUrl: async () => '/song' });
    const { events, bytes } = await play(songs, 100_000, 700_000);
    expect(events).toEqual(['100000-700000/1000000 audio/mpeg', 'end']);
    expect(isPart(bytes, 100_000, 700_001)).toBe(true);
    expect(remoteStatus(songRef)?.state).toBe('streaming');
  });

  it.each<[string, Partial<MusicSources>, number]>([
    ['not_found: This song is not shared from this device', { song: async () => undefined }, 0],
    ['not_found: The file is not on this device any more', { song: async () => aSong('gone') }, 0],
    ['bad_range: That part of the file does not exist', {}, song.length],
    ['not_sharing: This device does not share its music right now', { sharing: () => false }, 0],
    [
      'not_sharing: This device does not share its music with that device',
      { approved: () => false },
      0,
    ],
    [
      'read_timeout: The music folder took more than 0 s to open the file',
      {
        song: async () => aSong('s1', { source: 'device' }),
        deviceUrl: async () => '/song',
        limits: { fileStartMs: 20 },
      },
      0,
    ],
  ])('fails with %s', async (failure, sources, start) => {
    // A fetch that never settles lets the read_timeout row run into its limit of 20 ms, which the
    // message rounds to 0 s. The other rows fail before they need a file.
    vi.spyOn(globalThis, 'fetch').mockImplementation(() => new Promise(() => {}));
    const { events } = await play(home(sources).songs, start);
    expect(events).toEqual([failure]);
    // The part before the colon is the code, which has to arrive in the song's status as well.
    expect(remoteStatus(songRef)).toMatchObject({ state: 'failed', code: failure.split(':')[0] });
  });

  it('is one of six at most, while covers still come', async () => {
    const cover = { mime: 'image/png', bytes: randomBytes(100) };
    const { links, kitchen, songs } = home({ art: async () => cover });
    const link = await links.open('kitchen');
    const events: string[] = [];
    const handlers = { data() {}, end() {}, error: (code: string) => events.push(code) };
    // The handlers never report bytes as consumed, so with a window of 10 the first six reads stay
    // open and the seventh is turned away as busy.
    for (let n = 0; n < 7; n++) link.read({ song: 's1', start: 0, window: 10 }, handlers);
    await vi.waitFor(() => expect(events).toEqual(['busy']));
    const { type, size } = (await songs.fetchCover('kitchen', 'a1')) ?? {};
    expect([type, size]).toEqual(['image/png', 100]);
    expect(kitchen.list()[0]?.active).toBe(6);
  });

  it('gets no cover that is larger than covers go out', async () => {
    const cover = { mime: 'image/png', bytes: new Uint8Array(300_000) };
    const { songs } = home({ art: async () => cover });
    expect(await songs.fetchCover('kitchen', 'a1')).toBeUndefined();
  });
});

describe('the next song', () => {
  /** Its beginning was read ahead while another one played. */
  async function ready(home: { songs: RemoteSongs; asked: string[] }) {
    const next = aSong('next', { source: 'remote', ref: songRef });
    const tell = follow(home.songs, next);
    // The state is told three times, but the pair of current and next song stays the same, so a
    // single read of the first 524,288 bytes is expected.
    for (let n = 0; n < 3; n++) tell(aSong('now'), 'playing');
    await vi.waitFor(() => expect(home.asked).toEqual(['0-524287']));
  }

  it('starts from what was read ahead and goes on from there', async () => {
    const house = home();
    await ready(house);
    // Bytes 100 to 5000 lie within what was read ahead, so the kitchen gets no further request.
    const first = await play(house.songs, 100, 5000);
    expect(isPart(first.bytes, 100, 5001)).toBe(true);
    expect(house.asked).toHaveLength(1);
    const { events, bytes } = await play(house.songs, 100_000);
    expect(events).toEqual(['100000-999999/1000000 audio/mpeg', 'end']);
    expect(isPart(bytes, 100_000)).toBe(true);
    // The read from 100,000 takes its bytes up to 524,287 from what is held and asks the kitchen
    // just for the rest.
    expect(house.asked.slice(1)).toEqual(['524288-']);
  });

  it('that changed meanwhile is read afresh at the next try', async () => {
    const house = home();
    await ready(house);
    await play(house.songs, 0, 10);
    // One byte shorter, the song no longer fits the beginning that was read ahead. Joining the two
    // would give a broken song, so the first play fails, and the next one reads the new song from
    // its start.
    await saveBlob(new Blob([song.slice(1)]), 'audio');
    const { events } = await play(house.songs, 0);
    expect(events.at(-1)).toBe('read_failed: The song changed on the other device');
    expect((await play(house.songs, 0)).events).toEqual(['0-999998/999999 audio/mpeg', 'end']);
  });
});

describe('a link that breaks', () => {
  it('before the song begins is made once more', async () => {
    const { songs, links, kitchen, track } = home({
      song: async () => {
        // breaks counts how many of the coming lookups cut the link. With 1 the second attempt
        // succeeds; with 2 that attempt is cut too, and the failure reaches the player.
        if (breaks-- > 0) kitchen.closeAll();
        return track;
      },
    });
    let breaks = 1;
    expect((await play(songs, 0)).events.at(-1)).toBe('end');
    // Drops the link that the first play left open, so the second play begins without one.
    links.closeAll();
    breaks = 2;
    expect((await play(songs, 0)).events).toEqual([
      'link_lost: The connection to the device was lost',
    ]);
  });

  it('in the middle of a song is waited for, since the player has music left', async () => {
    const { songs, hub } = home();
    const track = aSong('now', { source: 'remote', ref: songRef });
    const tell = follow(songs);
    hub.connected = false;
    // While the status is 'loading' the song has not begun, so the read fails without waiting for
    // the hub.
    tell(track, 'loading');
    expect((await play(songs, 600_000)).events).toEqual(['offline: The device is offline']);
    // From 'playing' on the song counts as begun, and the read waits through the 100 ms until the
    // hub is connected again.
    tell(track, 'playing');
    setTimeout(() => (hub.connected = true), 100);
    expect((await play(songs, 600_000)).events.at(-1)).toBe('end');
  });

  it('in the middle of the song ends the read, after what has come', async () => {
    const { songs, kitchen } = home();
    const sizes: number[] = [];
    const { events } = await play(songs, 0, undefined, {
      chunk: (bytes) => {
        // push gives the new length, so the link is cut at the second chunk. The head is out by
        // then, and the read fails instead of starting over.
        if (sizes.push(bytes.length) === 2) kitchen.closeAll();
      },
    });
    expect(events).toEqual([
      '0-999999/1000000 audio/mpeg',
      'link_lost: The connection to the device was lost',
    ]);
  });

  it('is not looked for when the player has let go', async () => {
    const { songs, kitchen } = home();
    const { events } = await play(songs, 0, undefined, {
      chunk: () => Promise.reject(new Error('The player let go of the song')),
    });
    // The one event is the head. No failure is told to a player that has let go, and the kitchen's
    // count of active reads has to fall back to 0.
    expect(events).toHaveLength(1);
    await vi.waitFor(() => expect(kitchen.list()[0]?.active).toBe(0));
  });
});

describe('a song read whole', () => {
  it('has one address, unless it is too big to hold', async () => {
    const { songs, asked } = home();
    // Two downloads at once and a third afterwards share one address and one request to the
    // kitchen.
    const [first, same] = await Promise.all([
      songs.whole.download(songRef),
      songs.whole.download(songRef),
    ]);
    expect([first === same, await songs.whole.download(songRef)]).toEqual([true, first]);
    expect(asked).toHaveLength(1);
    expect(isPart(new Uint8Array(await (await fetch(first)).arrayBuffer()), 0)).toBe(true);
    // Stopping clears the songs held, so the next download really reads again and is measured
    // against its own limit.
    songs.stop();
    // The limit is inclusive: 1,000,000 bytes pass with a limit of 1,000,000 and are too big with
    // 999,999.
    const exactly = songs.whole.download(songRef, { maxBytes: song.length });
    await expect(exactly).resolves.toMatch(/^blob:/);
    songs.stop();
    const tooBig = songs.whole.download(songRef, { maxBytes: song.length - 1 });
    await expect(tooBig).rejects.toMatchObject({ code: 'too_big' });
  });
});
