/*
 * Opens the app with generated tones as its songs and steers its radio and player from a test.
 * openRadio stores the songs, then waits until the page has its handle and has been clicked; the
 * other helpers reach through that handle, so they need a loaded page. storedBreaks goes round it
 * and reads the database itself.
 */
import type { Page } from 'playwright-core';
import { addSongs } from '../bench/addSongs';
import type { OpenApp, OpenOptions } from '../bench/open';
import { writeRecords } from '../bench/records';
import { wav } from '../bench/songs';
import type { BreakRecord } from '../core/db';
import type { PlayerEngine } from '../core/player';
import type { Director, RadioState } from '../core/radio';
import { openApp } from './open';

type App = Window & { __tembrel: { radio: Director; player: PlayerEngine } };

interface Song {
  hz: number;
  seconds: number;
  artist?: string;
}

export const seedStation = 'seed-station-881';

/** The app with songs of its own, ready to go on air. Records here win over what the app begins with. */
export async function openRadio(
  songs: Record<string, Song>,
  { records, ...options }: Partial<OpenOptions> = {},
): Promise<OpenApp> {
  // The key of a song serves as its record id and as the title of its file, which ties the two
  // together. The order of the keys sets the order of the library: the first gets addedAt 1000,
  // the second 999.
  const entries = Object.entries(songs);
  const tracks = entries.map(([id, { seconds, artist = '' }], n) => ({
    ...{ id, artist, durationMs: seconds * 1000 },
    // The newest song comes first.
    addedAt: 1000 - n,
  }));
  const files = Object.fromEntries(entries.map(([title, song]) => [title, wav(song)]));
  const app = await openApp({
    ...options,
    records,
    store: async (page) => {
      await addSongs(page, files);
      await writeRecords(page, { tracks });
    },
  });
  await radioLoaded(app.page);
  return app;
}

export async function radioLoaded(page: Page): Promise<void> {
  // The handle may be missing at first, so this is asked again until the radio is there.
  await page.waitForFunction(() => (window as unknown as App).__tembrel?.radio);
  // Browsers play nothing on a page that nobody touched.
  await page.mouse.click(2, 2);
}

/**
 * The function runs in the browser and cannot see variables of the test, so the id is handed over
 * as an argument.
 */
export const goOnAir = (page: Page, id = seedStation): Promise<void> =>
  page.evaluate((id) => (window as unknown as App).__tembrel.radio.start(id), id);

export const stopRadio = (page: Page): Promise<void> =>
  page.evaluate(() => (window as unknown as App).__tembrel.radio.stop());

/**
 * The state crosses over as a copy, so ask again after a change.
 */
export const radioState = (page: Page): Promise<RadioState> =>
  page.evaluate(() => (window as unknown as App).__tembrel.radio.state);

export const skip = (page: Page): Promise<void> =>
  page.evaluate(() => (window as unknown as App).__tembrel.player.next());

export const seek = (page: Page, ms: number): Promise<void> =>
  page.evaluate((ms) => (window as unknown as App).__tembrel.player.seek(ms), ms);

/** The on-air history, oldest first. */
export const storedBreaks = (page: Page): Promise<BreakRecord[]> =>
  page.evaluate(async () => {
    // Defined inside the callback because only the callback's own code reaches the page. It
    // settles on success alone.
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    const db = await answer(indexedDB.open('tembrel'));
    const breaks: BreakRecord[] = await answer(
      db.transaction('breaks').objectStore('breaks').getAll(),
    );
    db.close();
    // getAll sorts by key, which need not be the order in time.
    return breaks.sort((a, b) => a.at - b.at);
  });
