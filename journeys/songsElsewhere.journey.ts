/*
 * Plays songs that lie on one device from another, and checks by ear, by digest and by what the
 * server passed on. home links the two devices and fills the library of the kitchen; the tests
 * then act on the train. The two songs differ in pitch, so the sound alone tells which one plays:
 * 440 Hz is Low Tide, 880 Hz is Buoys.
 */
import { createHash } from 'node:crypto';
import type { BrowserContext, Page } from 'playwright-core';
import { inPhone, onDesktop } from '../bench/shells';
import { wav } from '../bench/songs';
import { duration, usualTone } from '../bench/sound';
import type { PlayerEngine } from '../core/player';
import { connect, openDevice, press, setUp, throughServer } from './linked';
import { accountServer, listening, type OpenApp } from './open';

type App = Window & { __tembrel: { player: PlayerEngine } };

/** Two devices are linked first. */
const slow = 180_000;
/**
 * The tests reckon with this length: seconds * 600 is 12,000 ms, or 60% of a song, and seconds *
 * 900 is 18,000 ms, close to its end.
 */
const seconds = 20;
const song = wav({ hz: 440, seconds }, { title: 'Low Tide', artist: 'Harbour' });
const next = wav({ hz: 880, seconds }, { title: 'Buoys', artist: 'Harbour' });

/** A kitchen computer that shares two songs, and a device on the train that sees them. */
async function home({
  before,
}: {
  before?: (page: Page, context: BrowserContext) => Promise<unknown>;
} = {}) {
  const server = await accountServer();
  const kitchen = await openDevice(server, { shares: true });
  await setUp(kitchen);
  const train = await openDevice(server, { before, worker: true });
  await connect(train, kitchen);
  await press(kitchen.page, 'Rename this device');
  await kitchen.page.getByLabel('Name', { exact: true }).fill('Kitchen');
  await press(kitchen.page, 'Save');

  await kitchen.page.goto(`${server.url}/#/library`);
  await train.page.goto(`${server.url}/#/library`);
  // One after the other: the newest stands first in a library, and the other one follows it.
  for (const [title, buffer] of [
    ['Buoys', next],
    ['Low Tide', song],
  ] as const) {
    const file = { name: `${title}.wav`, buffer, mimeType: '' };
    await kitchen.page.locator('input[type=file]').first().setInputFiles(file);
    // Waiting here keeps the second file from overtaking the first.
    await kitchen.page.getByText(title).first().waitFor();
  }
  // These titles have to travel from the other device, hence the longer wait.
  for (const title of ['Buoys', 'Low Tide'])
    await train.page.getByText(title).first().waitFor({ timeout: 30_000 });
  return { server, kitchen, train };
}

const playing = ({ page }: OpenApp) =>
  page.evaluate(() => {
    const { state } = (window as unknown as App).__tembrel.player;
    const { track, status, positionMs } = state;
    return { title: track?.title, ref: track?.ref, positionMs, status };
  });

const seek = ({ page }: OpenApp, ms: number) =>
  page.evaluate((ms) => (window as unknown as App).__tembrel.player.seek(ms), ms);

/** How strong a pitch sounds from now on. */
async function hears({ page, mark, heard }: OpenApp, hz: number) {
  // Only sound after this mark counts, so an earlier song cannot be taken for the present one.
  // Each call lasts at least a second and a half, which slows down a poll.
  const since = await mark();
  await page.waitForTimeout(1500);
  return usualTone(await heard(since), hz, 0, 1.5);
}

const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

/** A request as the browser's player makes it. */
const read = ({ page }: OpenApp, ref = '', range?: string) =>
  page.evaluate(
    async ([ref, range]) => {
      const answer = await fetch(`/_tb_remote/${ref}`, { headers: range ? { range } : {} });
      const digest = await crypto.subtle.digest('SHA-256', await answer.arrayBuffer());
      // Two digits for each byte, 10 as '0a', so that the text matches the hex digest made in
      // Node.
      const hex = [...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0'));
      return [answer.status, answer.headers.get('content-range'), hex.join('')];
    },
    [ref, range] as const,
  );

listening(
  'the songs of one device play on another, from any place in them',
  async ({ expect }) => {
    const { server, train } = await home();
    // It is pressed before the server has told which devices there are.
    server.order('GET /api/devices', { delayMs: 2000, times: 1 });
    // Reloading makes the app ask for the devices anew, and this time the answer is held back for
    // two seconds.
    await train.page.reload();
    await train.page.getByText('Low Tide').first().dblclick();
    await expect.poll(() => playing(train)).toMatchObject({ title: 'Low Tide', status: 'playing' });
    await expect.poll(() => hears(train, 440)).toBeGreaterThan(0.05);

    const { ref } = await playing(train);
    // A byte range includes its last byte and subarray does not: bytes=100-199 is subarray(100,
    // 200), 100 bytes.
    const part = sha256(song.subarray(100, 200));
    expect(await read(train, ref, 'bytes=100-199')).toEqual([
      206,
      `bytes 100-199/${song.length}`,
      part,
    ]);
    // Without a range the answer is a plain 200 with the whole song and no content-range.
    expect(await read(train, ref)).toEqual([200, null, sha256(song)]);

    // Jumps to 12 of 20 seconds, which leaves eight before the next song.
    await seek(train, seconds * 600);
    await expect.poll(() => hears(train, 440)).toBeGreaterThan(0.05);
    // It plays to its end, and the next one follows.
    await expect.poll(() => hears(train, 880), { timeout: 30_000 }).toBeGreaterThan(0.05);
  },
  slow,
);

for (const [player, shell] of [
  ['the phone', inPhone],
  ['the computer', onDesktop],
] as const) {
  listening(
    `the player of ${player} gets them from the app`,
    async ({ expect }) => {
      const { train } = await home({ before: (_, context) => shell(context) });
      await train.page.getByText('Low Tide').first().dblclick();
      await expect.poll(() => hears(train, 440)).toBeGreaterThan(0.05);
      await seek(train, seconds * 600);
      await expect.poll(() => hears(train, 880), { timeout: 30_000 }).toBeGreaterThan(0.05);
    },
    slow,
  );
}

listening(
  'a song comes whole through a server that spoils what it passes on, and cannot read it',
  async ({ expect }) => {
    const { server, train } = await home({ before: throughServer });
    const { hub } = server.devices;
    let large = 0;
    let spoiled = 0;
    // Gives back the list of messages to send in place of one: an empty list loses it, and two
    // entries double it.
    hub.passOn = (data) => {
      // Small messages pass and are not counted. Of the large ones the 2nd, 5th and 8th are
      // spoiled, and after three everything passes again.
      if (data.length < 10_000 || ++large % 3 !== 2 || spoiled === 3) return [data];
      // In turn: one bit flipped in byte 500, sent twice, dropped. with makes a copy, so the
      // message that came in keeps its bytes.
      const ways = [[Buffer.from(data.with(500, (data[500] ?? 0) ^ 1))], [data, data], []];
      return ways[spoiled++] ?? [data];
    };
    // Marked before the song is started, so the recording holds any silence at the beginning too.
    const since = await train.mark();
    await train.page.getByText('Low Tide').first().dblclick();
    await expect
      .poll(async () => (await playing(train)).positionMs, { timeout: 70_000 })
      .toBeGreaterThan(seconds * 900);
    // Shows that all three kinds of damage really happened; otherwise the song would have had
    // nothing to overcome.
    expect(spoiled).toBe(3);
    // It starts late, and then sounds to its end.
    const sound = await train.heard(since);
    // Silence at the start makes the recording longer than the song, so the last ten seconds are
    // measured from its end.
    const until = duration(sound);
    expect(usualTone(sound, 440, until - 10, until)).toBeGreaterThan(0.05);
    const passedOn = Buffer.concat(hub.received.map(({ bytes }) => bytes ?? Buffer.alloc(0)));
    // At least a song's worth of data went through the server. Without this, the search below
    // could pass by looking through nothing.
    expect(passedOn.length).toBeGreaterThan(song.length);
    // Looks for 16 bytes of the song at 0, 10,007, 20,014 and so on. Finding one would mean that
    // the server saw the song as it is.
    for (let at = 0; at < song.length; at += 10_007) {
      expect(passedOn.includes(song.subarray(at, at + 16))).toBe(false);
    }
  },
  slow,
);
