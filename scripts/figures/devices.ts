/*
 * Measures what a library of 50,000 songs costs two devices of one account. The first device is
 * filled while it serves nothing, then its list is published under the clock. The second plays a
 * long tone, connects and fetches list and covers while its tabs are pressed again and again, so
 * that waiting times, slow answers and gaps in the music come from one and the same transfer. At
 * last it signs out. Progress is read from the account server's record for the first device and
 * from the second one's database, not from the screen.
 */
import type { Page } from 'playwright-core';
import { startAccountServer } from '../../bench/account';
import { addSongs } from '../../bench/addSongs';
import { songRecords } from '../../bench/records';
import { wav } from '../../bench/songs';
import { silences } from '../../bench/sound';
import type { PlayerEngine } from '../../core/player';
import { untilTidy, writeAside } from './aside';
import { during } from './clock';
import { ms, print } from './print';
import { connect, inPhase, login, type Manager, openDevice } from './twoDevices';

/**
 * Ten songs in a row share a cover, and 50,000 / 10 makes exactly 5,000 covers, so none is used
 * for a second group: song 49,999 gets art-4999.
 */
const songs = 50_000;
const covers = 5000;

declare const __tembrel: { devices: { manager: Manager }; player: PlayerEngine };
/**
 * Reaches the page as source text, so songRecords may use nothing from outside its own body.
 */
declare const benchSongs: typeof songRecords;

/** Songs that need no sound to be listed, and albums with covers of their own. */
async function fill(page: Page): Promise<void> {
  // Made in the page, which takes a fraction of the time that handing them over does.
  await page.evaluate(`Object.assign(window, { benchSongs: ${songRecords} })`);
  await page.evaluate(
    async ({ songs, covers }) => {
      const open = indexedDB.open('tembrel');
      await new Promise((resolve) => (open.onsuccess = resolve));
      const canvas = new OffscreenCanvas(600, 600);
      const context = canvas.getContext('2d');
      // Coloured squares scattered by the remainders give the JPEG some weight; a plain surface
      // would shrink to almost nothing.
      for (let i = 0; i < 400 && context; i++) {
        context.fillStyle = `hsl(${i * 37} 60% 50%)`;
        context.fillRect((i * 131) % 600, (i * 57) % 600, 80, 80);
      }
      // Each copy takes room of its own, of which the browser's other windows may have left little.
      const mime = 'image/jpeg';
      const cover = await canvas.convertToBlob({ type: mime, quality: 0.3 });
      const stamps = { createdAt: 1, updatedAt: 1 };
      // The work must do its puts without awaiting anything, for an IndexedDB transaction commits
      // itself once it has nothing left to do. An abort, as when room runs out, rejects and ends
      // the measurement instead of leaving it waiting.
      const write = async (work: (put: (table: string, record: object) => void) => void) => {
        const transaction = open.result.transaction(['blobs', 'tracks'], 'readwrite');
        work((table, record) => transaction.objectStore(table).put(record));
        await new Promise((resolve, reject) => {
          transaction.oncomplete = resolve;
          transaction.onabort = () => reject(transaction.error);
        });
      };
      const records = benchSongs(songs);
      // Ten transactions of 5,000 songs, with two records for each song. The inner loop runs the
      // full 5,000, so the number of songs has to be a multiple of that.
      for (let at = 0; at < songs; at += 5000)
        await write((put) => {
          for (let i = at; i < at + 5000; i++) {
            // Sizes go up by one, so no two files have the same name or size.
            const file = { name: `${i}.mp3`, size: 4_000_000 + i, mime: 'audio/mpeg' };
            const artworkId = `art-${Math.floor(i / 10) % covers}`;
            put('tracks', { ...records[i], file, artworkId });
            put('blobs', { id: `blob-${i}`, mime: 'audio/mpeg', size: 1, ...stamps });
          }
        });
      await write((put) => {
        for (let i = 0; i < covers; i++)
          put('blobs', { id: `art-${i}`, blob: cover, mime, size: cover.size, ...stamps });
      });
      open.result.close();
    },
    { songs, covers },
  );
}

/** The slowest of the presses that go on until the work is done: from the press to its frame. */
async function pressing(page: Page, until: () => Promise<boolean>): Promise<number> {
  // The listener sits in the capture phase of the window, ahead of the app's own handlers. A timer
  // set within an animation frame runs after that frame's work, so the time includes what the app
  // does for it.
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
  // The condition is looked at before each press, and the tabs alternate, Albums first, so that a
  // press asks for a different view than the last.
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

/** How many covers the songs of other devices still lack; nothing before their list is there. */
const missingCovers = (page: Page): Promise<number | undefined> =>
  page.evaluate(async () => {
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    // Takes in the keys that begin with the prefix, since the tilde sorts after letters and
    // digits.
    const range = IDBKeyRange.bound('devices:pulled:', 'devices:pulled:~');
    const read = open.result.transaction('kv').objectStore('kv').getAll(range);
    await new Promise((resolve) => (read.onsuccess = resolve));
    open.result.close();
    // No record yet leaves this undefined, which the caller tells apart from 0: undefined means no
    // list, 0 means a list whose covers are complete.
    const [pulled] = read.result;
    return pulled && Object.keys(pulled.value.missingArt).length;
  });

/** A large library on one device, and what it is to another that gets to know it. */
export async function measureDevices(appDir: string): Promise<void> {
  const server = await startAccountServer({ appDir });
  const user = server.users.add({ name: 'Ada', ...login });
  const a = await openDevice(server, true);
  await inPhase(a, 'off');
  await a.page.evaluate(() => __tembrel.devices.manager.setup());
  // Off while the songs are written and the app restarts, so that making and sending the list
  // falls into the measured time.
  await a.page.evaluate(() => __tembrel.devices.manager.setServing(false));
  await writeAside(a.page, fill);
  await a.page.reload();
  await inPhase(a, 'ready');
  await untilTidy(a.page);
  const [listed] = server.devices.of(user.id).devices;
  // Looks at the same object again and again, so it relies on the server updating that record in
  // place.
  const published = () => (listed?.catalog?.count ?? 0) >= songs;
  const publishing = await during(a.page, async () => {
    await a.page.evaluate(() => __tembrel.devices.manager.setServing(true));
    while (!published()) await a.page.waitForTimeout(100);
  });
  print('the list is made and sent: the page blocked for', ms(publishing.blockedMs), '50 ms');

  const b = await openDevice(server, false);
  // Ten minutes of sound, to outlast the transfer: a song that ends by itself would look like a
  // gap.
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
  // Two pages are watched at once: the clock runs in the sending one while the presses go to the
  // receiving one.
  const sending = await during(a.page, async () => {
    slowest = await pressing(b.page, async () => {
      const missing = await missingCovers(b.page);
      // Keeps the first moment at which the list was there; later rounds leave it alone. It is
      // looked for between presses, so it is exact to about a second at best.
      if (missing !== undefined) listMs ||= Date.now() - from;
      return missing === 0;
    });
  });
  print('another device has the list after', ms(listMs));
  print('  and the last cover after', ms(Date.now() - from));
  print('  its slowest answer to a press', ms(slowest), '200 ms');
  // Silences come in seconds: one from 1.20 to 1.26 gives 60 ms. The 0 in the maximum below stands
  // in when there was none, where Math.max would give -Infinity.
  const silent = silences(await b.heard(since), 0.02).map(({ from, to }) => (to - from) * 1000);
  print('  its music was silent for', ms(Math.max(0, ...silent)), '0 ms');
  print('  the page that sends blocked for', ms(sending.blockedMs), '50 ms');

  await b.page.goto(`${server.url}/#/settings/account`);
  const out = Date.now();
  await b.page.getByRole('button', { name: 'Sign out', exact: true }).click();
  await b.page.getByText('Signed out', { exact: true }).waitFor();
  print('signing out there takes', ms(Date.now() - out), '3 s');
  // The devices go before the server they are connected to.
  await a.close();
  await b.close();
  await server.stop();
}
