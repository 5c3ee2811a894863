import type { Page } from 'playwright-core';
import { type AccountServer, startAccountServer } from '../../bench/account';
import { addSongs } from '../../bench/addSongs';
import { type OpenApp, openApp } from '../../bench/open';
import { songRecords } from '../../bench/records';
import { wav } from '../../bench/songs';
import { silences } from '../../bench/sound';
import type { AccountSync } from '../../core/account';
import type { DevicesState } from '../../core/devices';
import type { PlayerEngine } from '../../core/player';
import { during, installClock } from './clock';
import { median, ms, print } from './print';

const songs = 50_000;
const covers = 5000;
const largeBytes = 48_000_000;
const rounds = 9;
const login = { email: 'ada@example.com', password: 'a long password' };

interface Manager {
  state: DevicesState;
  setup(): Promise<unknown>;
  join(): Promise<void>;
  pair(id: string): Promise<void>;
  approve(id: string): Promise<void>;
  setServing(on: boolean): Promise<void>;
}

declare const __tembrel: {
  account: { sync: AccountSync };
  devices: { manager: Manager };
  player: PlayerEngine;
};

const inPhase = ({ page }: OpenApp, phase: string) =>
  page.waitForFunction(
    (phase) => '__tembrel' in window && __tembrel.devices?.manager?.state.phase === phase,
    phase,
  );

async function open(server: AccountServer, shares: boolean): Promise<OpenApp> {
  return openApp({
    origin: server.url,
    path: '/#/library',
    worker: true,
    before: async (page, context) => {
      const headers = { 'X-Tembrel': '1' };
      await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
      await page.addInitScript(installClock);
      if (shares) await page.addInitScript(() => localStorage.setItem('tembrel.serveDevices', '1'));
    },
  });
}

declare const benchSongs: typeof songRecords;

/** Songs that need no sound to be listed, albums with covers of their own, and a large file. */
async function fill(page: Page): Promise<void> {
  // Made in the page, which takes a fraction of the time that handing them over does.
  await page.evaluate(`Object.assign(window, { benchSongs: ${songRecords} })`);
  await page.evaluate(
    async ({ songs, covers, largeBytes }) => {
      const open = indexedDB.open('tembrel');
      await new Promise((resolve) => (open.onsuccess = resolve));
      const canvas = new OffscreenCanvas(600, 600);
      const context = canvas.getContext('2d');
      for (let i = 0; i < 400 && context; i++) {
        context.fillStyle = `hsl(${i * 37} 60% 50%)`;
        context.fillRect((i * 131) % 600, (i * 57) % 600, 80, 80);
      }
      const cover = await canvas.convertToBlob({ type: 'image/jpeg' });
      const stamps = { createdAt: 1, updatedAt: 1 };
      const write = async (work: (put: (table: string, record: object) => void) => void) => {
        const transaction = open.result.transaction(['blobs', 'tracks'], 'readwrite');
        work((table, record) => transaction.objectStore(table).put(record));
        await new Promise((resolve) => (transaction.oncomplete = resolve));
      };
      const stored = (id: string, blob: Blob) => {
        return { id, blob, mime: blob.type, size: blob.size, ...stamps };
      };
      const records = benchSongs(songs);
      for (let at = 0; at < songs; at += 5000)
        await write((put) => {
          for (let i = at; i < at + 5000; i++) {
            const file = { name: `${i}.mp3`, size: 4_000_000 + i, mime: 'audio/mpeg' };
            const artworkId = `art-${Math.floor(i / 10) % covers}`;
            put('tracks', { ...records[i], file, artworkId });
            put('blobs', { id: `blob-${i}`, mime: 'audio/mpeg', size: 1, ...stamps });
          }
        });
      await write((put) => {
        for (let i = 0; i < covers; i++) put('blobs', stored(`art-${i}`, cover));
        put('blobs', stored('large', new Blob([new Uint8Array(largeBytes)])));
        const names = { title: 'Large', artist: 'Large', album: 'Large', source: 'local' };
        // The newest, for the oldest of too many are not shared.
        const plays = { durationMs: 1000, playCount: 0, addedAt: Date.now() };
        put('tracks', {
          id: 'large',
          ref: 'large',
          shareId: 'large',
          ...names,
          ...plays,
          ...stamps,
        });
      });
      open.result.close();
    },
    { songs, covers, largeBytes },
  );
}

/** The slowest of the presses that go on until the work is done: from the press to its frame. */
async function pressing(page: Page, until: () => Promise<boolean>): Promise<number> {
  await page.evaluate(() => {
    const presses = { slowest: 0 };
    Object.assign(window, { presses });
    const press = ({ timeStamp }: Event) =>
      requestAnimationFrame(() =>
        setTimeout(() => {
          presses.slowest = Math.max(presses.slowest, performance.now() - timeStamp);
        }),
      );
    addEventListener('click', press, true);
  });
  for (let at = 0; !(await until()); at++) {
    await page
      .getByRole('tab', { name: at % 2 ? 'Songs' : 'Albums' })
      .first()
      .click();
    await page.waitForTimeout(700);
  }
  return page.evaluate(
    () => (window as unknown as { presses: { slowest: number } }).presses.slowest,
  );
}

/** Lets a device of the account in, as the listener does who compares the codes. */
async function connect(a: OpenApp, b: OpenApp): Promise<void> {
  await inPhase(b, 'join');
  await b.page.evaluate(() => __tembrel.devices.manager.join());
  const id = await a.page
    .waitForFunction(
      () => __tembrel.devices.manager.state.devices.find(({ status }) => status === 'pending')?.id,
    )
    .then((found) => found.jsonValue());
  await a.page.evaluate((id = '') => __tembrel.devices.manager.pair(id), id);
  await a.page.waitForFunction(
    (id = '') => __tembrel.devices.manager.state.approvals?.get(id)?.stage === 'code',
    id,
  );
  await a.page.evaluate((id = '') => __tembrel.devices.manager.approve(id), id);
  await inPhase(b, 'ready');
}

/** How many covers the songs of other devices still lack; nothing before their list is there. */
const missingCovers = (page: Page): Promise<number | undefined> =>
  page.evaluate(async () => {
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    const range = IDBKeyRange.bound('devices:pulled:', 'devices:pulled:~');
    const read = open.result.transaction('kv').objectStore('kv').getAll(range);
    await new Promise((resolve) => (read.onsuccess = resolve));
    open.result.close();
    const [pulled] = read.result;
    return pulled && Object.keys(pulled.value.missingArt).length;
  });

declare const bare: { channel: RTCDataChannel };

/** A plain data channel between the same two pages, for comparison. */
async function openBare(a: Page, b: Page): Promise<void> {
  await b.waitForFunction(() => navigator.serviceWorker.controller);
  const describe = async (remote?: RTCSessionDescriptionInit) => {
    const peer = new RTCPeerConnection();
    const opened = remote
      ? new Promise<RTCDataChannel>((resolve) => {
          peer.ondatachannel = ({ channel }) => resolve(channel);
        })
      : Promise.resolve(peer.createDataChannel('bare'));
    const keep = opened.then((channel) => {
      channel.binaryType = 'arraybuffer';
      Object.assign(window, { bare: { channel, peer } });
    });
    if (remote) await peer.setRemoteDescription(remote);
    else await keep;
    await peer.setLocalDescription();
    await new Promise<void>((resolve) => {
      const look = () => peer.iceGatheringState === 'complete' && resolve();
      peer.onicegatheringstatechange = look;
      look();
    });
    if (!remote) Object.assign(window, { barePeer: peer });
    return { type: peer.localDescription?.type ?? 'offer', sdp: peer.localDescription?.sdp };
  };
  const offer = await a.evaluate(describe, undefined);
  const answer = await b.evaluate(describe, offer);
  await a.evaluate(
    (answer) =>
      (window as unknown as { barePeer: RTCPeerConnection }).barePeer.setRemoteDescription(answer),
    answer,
  );
  await a.waitForFunction(() => bare.channel.readyState === 'open');
  await a.evaluate(() => {
    const { channel } = bare;
    channel.bufferedAmountLowThreshold = 131_072;
    // Each time it is asked, it sends as many bytes.
    channel.onmessage = async ({ data }) => {
      const piece = new Uint8Array(65_536);
      for (let left = Number(data); left > 0; left -= piece.length) {
        if (channel.bufferedAmount > 262_144)
          await new Promise((resolve) => (channel.onbufferedamountlow = resolve));
        channel.send(piece);
      }
    };
  });
}

const bareMs = (page: Page): Promise<number> =>
  page.evaluate(
    (size) =>
      new Promise<number>((resolve) => {
        const { channel } = bare;
        const from = performance.now();
        let left = size;
        channel.onmessage = ({ data }) => {
          left -= data.byteLength;
          if (left <= 0) resolve(performance.now() - from);
        };
        channel.send(`${size}`);
      }),
    largeBytes,
  );

const songMs = (page: Page, ref: string): Promise<number> =>
  page.evaluate(async (ref) => {
    const from = performance.now();
    const { size } = await (await fetch(`/_tb_remote/${ref}`)).blob();
    if (size !== 48_000_000) throw new Error(`Only ${size} bytes came`);
    return performance.now() - from;
  }, ref);

/** The share of a bare channel's pace at which a song comes; by turns, since single runs differ. */
async function pace(a: Page, b: Page, ref: string): Promise<number> {
  await openBare(a, b);
  const ratios: number[] = [];
  for (let round = 0; round <= rounds; round++) {
    const plain = await bareMs(b);
    const song = await songMs(b, ref);
    if (round > 0) ratios.push(plain / song);
  }
  return median(ratios);
}

/** A large library on one device, and what it is to another that gets to know it. */
export async function measureDevices(appDir: string): Promise<void> {
  const server = await startAccountServer({ appDir });
  const user = server.users.add({ name: 'Ada', ...login });
  const a = await open(server, true);
  await inPhase(a, 'off');
  await a.page.evaluate(() => __tembrel.devices.manager.setup());
  await a.page.evaluate(() => __tembrel.devices.manager.setServing(false));
  await fill(a.page);
  await a.page.reload();
  await inPhase(a, 'ready');
  await a.page.waitForTimeout(5000);
  const [listed] = server.devices.of(user.id).devices;
  const published = () => (listed?.catalog?.count ?? 0) >= songs;
  const publishing = await during(a.page, async () => {
    await a.page.evaluate(() => __tembrel.devices.manager.setServing(true));
    while (!published()) await a.page.waitForTimeout(100);
  });
  print('the list is made and sent: the page blocked for', ms(publishing.blockedMs), '50 ms');

  const b = await open(server, false);
  await addSongs(b.page, { tone: wav({ seconds: 600 }) });
  await b.page.reload();
  await inPhase(b, 'join');
  await b.page.getByText('tone').first().dblclick();
  await b.page.waitForFunction(() => __tembrel.player.state.status === 'playing');
  await b.page.waitForTimeout(1000);
  const since = await b.mark();
  const from = Date.now();
  await connect(a, b);
  let slowest = 0;
  let listMs = 0;
  const sending = await during(a.page, async () => {
    slowest = await pressing(b.page, async () => {
      const missing = await missingCovers(b.page);
      if (missing !== undefined) listMs ||= Date.now() - from;
      return missing === 0;
    });
  });
  print('another device has the list after', ms(listMs));
  print('  and the last cover after', ms(Date.now() - from));
  print('  its slowest answer to a press', ms(slowest), '200 ms');
  const silent = silences(await b.heard(since), 0.02).map(({ from, to }) => (to - from) * 1000);
  print('  its music was silent for', ms(Math.max(0, ...silent)), '0 ms');
  print('  the page that sends blocked for', ms(sending.blockedMs), '50 ms');

  const ref = await a.page.evaluate(() => `${__tembrel.devices.manager.state.me?.id}/large`);
  const share = await pace(a.page, b.page, ref);
  print(
    'a large song, of a bare channel’s pace',
    `${Math.round(share * 100)} %`,
    '',
    ' (90 % or more)',
  );

  await b.page.goto(`${server.url}/#/settings/account`);
  const out = Date.now();
  await b.page.getByRole('button', { name: 'Sign out', exact: true }).click();
  await b.page.getByText('Signed out', { exact: true }).waitFor();
  print('signing out there takes', ms(Date.now() - out), '3 s');
  await a.close();
  await b.close();
  await server.stop();
}
