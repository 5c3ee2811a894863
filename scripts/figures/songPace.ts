/*
 * Compares how fast a song of 48 MB comes from one device to another with how fast a plain data
 * channel carries as many bytes between the same pages. The first device gets the song straight
 * into its database, shares it and lets the second one in. The runs then take turns, and the
 * median of their ratios is printed, so the machine's own speed largely cancels out.
 */
import type { Page } from 'playwright-core';
import { startAccountServer } from '../../bench/account';
import { median, print } from './print';
import { connect, inPhase, login, type Manager, openDevice } from './twoDevices';

const largeBytes = 48_000_000;
const rounds = 9;

declare const __tembrel: { devices: { manager: Manager } };
declare const bare: { channel: RTCDataChannel };

/** A plain data channel between the same two pages, for comparison. */
async function openBare(a: Page, b: Page): Promise<void> {
  await b.waitForFunction(() => navigator.serviceWorker.controller);
  // Runs in both pages: without `remote` it makes the offer, with it the answer. It is sent over
  // as text, so it can use only its argument and what the page has.
  const describe = async (remote?: RTCSessionDescriptionInit) => {
    const peer = new RTCPeerConnection();
    const opened = remote
      ? new Promise<RTCDataChannel>((resolve) => {
          peer.ondatachannel = ({ channel }) => resolve(channel);
        })
      : Promise.resolve(peer.createDataChannel('bare'));
    // The offering side has its channel at once. On the answering side it arrives only after the
    // answer was taken, so waiting for it there would never end.
    const keep = opened.then((channel) => {
      channel.binaryType = 'arraybuffer';
      Object.assign(window, { bare: { channel, peer } });
    });
    if (remote) await peer.setRemoteDescription(remote);
    else await keep;
    await peer.setLocalDescription();
    // Once gathering is complete the description holds all candidates, and one exchange of offer
    // and answer is enough.
    await new Promise<void>((resolve) => {
      const look = () => peer.iceGatheringState === 'complete' && resolve();
      peer.onicegatheringstatechange = look;
      // Gathering may have ended before the handler was set, and then no event would come.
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
      // Whole pieces only: 48,000,000 bytes take 733 pieces of 65,536, which is 37,888 bytes too
      // many. The receiver therefore waits for `left <= 0` and not for exactly 0.
      for (let left = Number(data); left > 0; left -= piece.length) {
        // Above 256 KiB waiting it pauses until 128 KiB are left, which keeps the queue bounded
        // without letting it run dry.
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
    // This runs in the page, where `largeBytes` is not known, so the number stands here again and
    // must change with it.
    if (size !== 48_000_000) throw new Error(`Only ${size} bytes came`);
    return performance.now() - from;
  }, ref);

/** The share of a bare channel's pace at which a song comes; by turns, since single runs differ. */
async function pace(a: Page, b: Page, ref: string): Promise<number> {
  await openBare(a, b);
  const ratios: number[] = [];
  // Ten rounds run and nine count: round 0 only warms both ways up. Nine is odd, so the median is
  // a ratio that was measured.
  for (let round = 0; round <= rounds; round++) {
    const plain = await bareMs(b);
    const song = await songMs(b, ref);
    // Time of the bare channel over time of the song: 900 ms against 1,000 ms gives 0.9, a pace of
    // 90 %.
    if (round > 0) ratios.push(plain / song);
  }
  return median(ratios);
}

/** A large song on its way from one device to another. */
export async function measureSongPace(appDir: string): Promise<void> {
  const server = await startAccountServer({ appDir });
  const user = server.users.add({ name: 'Ada', ...login });
  const a = await openDevice(server, true);
  await inPhase(a, 'off');
  await addLarge(a.page);
  // The song was written past the app, which reads it from the database when it starts again.
  await a.page.reload();
  await inPhase(a, 'off');
  await a.page.evaluate(() => __tembrel.devices.manager.setup());
  const [listed] = server.devices.of(user.id).devices;
  // `listed` is fetched once and looked at again and again, so this ends only because the server
  // changes that same object when the catalogue arrives.
  while (!listed?.catalog?.count) await a.page.waitForTimeout(100);
  const b = await openDevice(server, false);
  await connect(a, b);
  const ref = await a.page.evaluate(() => `${__tembrel.devices.manager.state.me?.id}/large`);
  const share = await pace(a.page, b.page, ref);
  print(
    'a large song, of a bare channel’s pace',
    `${Math.round(share * 100)} %`,
    '',
    ' (90 % or more)',
  );
  await a.close();
  await b.close();
  await server.stop();
}

const addLarge = (page: Page): Promise<void> =>
  page.evaluate(async (size) => {
    // No version and no upgrade handler: the app must have made the database and its stores
    // before.
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    const write = open.result.transaction(['blobs', 'tracks'], 'readwrite');
    const record = { id: 'large', createdAt: 1, updatedAt: 1 };
    const names = { title: 'Large', artist: 'Large', album: 'Large', source: 'local' };
    const track = { ...record, ...names, ref: 'large', shareId: 'large', durationMs: 1000 };
    write.objectStore('tracks').put({ ...track, playCount: 0, addedAt: 1 });
    write.objectStore('blobs').put({ ...record, blob: new Blob([new Uint8Array(size)]), size });
    // Only a completed transaction has stored the records; the reload that follows must not come
    // sooner.
    await new Promise((resolve) => (write.oncomplete = resolve));
    open.result.close();
  }, largeBytes);
