/*
 * Takes the app through a listener's session twice, with 500 songs and then with 50,000, and
 * prints the figures of the large run beside their ratio to the small one. A run opens the app
 * with a clock in the page, fills the database from a second page and reloads, so that the app
 * starts on the full library. The steps build on each other: search, scrolling, albums, playing,
 * adding files and at last the radio, whose silences come from the recorded sound instead of the
 * clock. Results gather in a map under their printed labels, by which the two runs are matched.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { addSongs } from '../../bench/addSongs';
import { type OpenApp, openApp } from '../../bench/open';
import { songRecords, writeRecords } from '../../bench/records';
import { wav } from '../../bench/songs';
import { toneCurve } from '../../bench/sound';
import type { PlayerEngine } from '../../core/player';
import type { Director } from '../../core/radio';
import { writeAside } from './aside';
import { during, installClock } from './clock';
import { ms, print } from './print';
import { installMinutes, noteYourList } from './yourList';

export const manySongs = 50_000;
/** What a step takes of its own: absolute times say little on a busy machine. */
const fewSongs = 500;
/**
 * Twelve songs in a row share a cover, and after 2,400 songs the covers start over: song 2,405
 * gets art-0 again, for 2405 / 12 rounds down to 200 and 200 % 200 is 0. A library of 500 songs
 * refers to 42 of them.
 */
const covers = 200;
const added = 200;

/**
 * Needs a page of the app's origin where the database exists already: the open below names no
 * version and creates no stores. Covers are put under fixed ids, so a second filling overwrites
 * them.
 */
export async function fill(page: Page, songs: number): Promise<void> {
  // All songs share one sound, and albums some covers.
  const records = songRecords(songs).map((song, i) => ({
    ...song,
    ref: 'sound',
    artworkId: `art-${Math.floor(i / 12) % covers}`,
  }));
  // Batches limit what is handed to the page at once: 50,000 songs go in five calls, 500 in one,
  // since slice stops at the end of the array.
  for (let at = 0; at < songs; at += 10_000)
    await writeRecords(page, { tracks: records.slice(at, at + 10_000) });
  await page.evaluate(async (covers) => {
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    const canvas = new OffscreenCanvas(300, 300);
    canvas.getContext('2d')?.fillRect(20, 20, 200, 200);
    const blob = await canvas.convertToBlob({ type: 'image/jpeg' });
    const write = open.result.transaction('blobs', 'readwrite');
    const record = { blob, mime: blob.type, size: blob.size, createdAt: 1, updatedAt: 1 };
    for (let i = 0; i < covers; i++) write.objectStore('blobs').put({ ...record, id: `art-${i}` });
    // The puts are not sure to be kept until the transaction completes, so the page waits for that
    // before it closes the database.
    await new Promise((resolve) => (write.oncomplete = resolve));
    open.result.close();
  }, covers);
  await addSongs(page, { sound: wav({ seconds: 60 }) });
}

/**
 * A global of the app's page: it can be used only within functions that run there through
 * page.evaluate.
 */
declare const __tembrel: { radio: Director; player: PlayerEngine };

/** From the press to the music, as it is heard. */
async function silenceAfter({ mark, heard, page }: OpenApp, press: () => Promise<void>) {
  const since = await mark();
  await press();
  await page.waitForTimeout(1500);
  // One entry stands for 10 ms. The count runs from the first quiet entry to the next loud one:
  // quiet from 12 and loud again at 40 gives (40 - 12) * 10 = 280 ms. Music without a gap has no
  // false, so pause becomes 0 and the result is 0.
  const music = toneCurve(await heard(since), 440, 0.01).map((height) => height > 0.1);
  const pause = Math.max(0, music.indexOf(false));
  return (music.indexOf(true, pause) - pause) * 10;
}

/**
 * Counts have the empty unit and are printed bare, times go through ms. A map keeps the order of
 * noting, which becomes the order of printing.
 */
type Figures = Map<string, { value: number; unit: 'ms' | ''; limit?: string }>;

/** The app itself with a library of so many songs, used as a listener does. */
async function figuresWith(origin: string, songs: number): Promise<Figures> {
  const figures: Figures = new Map();
  const note = (what: string, value: number, limit?: string, unit: 'ms' | '' = 'ms') =>
    void figures.set(what, { value, unit, limit });
  const app = await openApp({
    origin,
    before: async (page) => {
      await page.addInitScript(installClock);
      await page.addInitScript(installMinutes);
    },
  });
  const { page } = app;
  await writeAside(page, (other) => fill(other, songs));
  await page.goto(`${origin}/#/library`);
  // A changed hash alone can leave the app running with what it read before the songs were
  // written.
  await page.reload();
  const list = page.getByRole('list', { name: 'Songs' });
  const search = page.getByRole('searchbox', { name: 'Search your library' });
  await list.getByRole('listitem').first().waitFor();
  const early = await during(page, async () => {
    await search.click();
    await page.keyboard.press('9');
  });
  note('a search key right after the start', early.answerMs, '500 ms');
  await search.fill('');
  await page.waitForTimeout(3000);

  // Sixty turns with 16 ms between them take about one second, and during adds the second one.
  const wheel = await during(page, async () => {
    await page.mouse.move(700, 600);
    for (let i = 0; i < 60; i++) {
      await page.mouse.wheel(0, 400);
      await page.waitForTimeout(16);
    }
  });
  note('frames late in two seconds of scrolling', wheel.late, undefined, '');
  note('frames without a song while the bar is dragged', await emptyFrames(page), '0', '');

  await search.click();
  for (const [what, key] of [
    ['a key in the search field: its songs stand', '7'],
    ['  and while typing on', '1'],
  ] as const) {
    const { answerMs } = await during(page, () => page.keyboard.press(key));
    note(what, answerMs, '100 ms');
  }
  await search.fill('');
  const albums = await during(page, () => page.getByRole('tab', { name: 'Albums' }).click());
  note('Albums opens', albums.answerMs, '300 ms');
  // The small run has no such figures, so these are printed without a ratio.
  if (songs === manySongs) await noteYourList(page, note);

  await page.getByRole('tab', { name: 'Songs' }).click();
  const start = await during(page, async () => {
    await page.getByRole('button', { name: 'Play', exact: true }).first().click();
    await page.waitForTimeout(2000);
  });
  note('all songs play: the page blocked for', start.blockedMs);
  const next = await during(page, () => page.getByRole('button', { name: /^Next/ }).click());
  note('the next song starts: blocked for', next.blockedMs, '50 ms');
  const like = await during(page, () =>
    page.locator('.qn-playerbar').getByRole('button', { name: /like/i }).click(),
  );
  note('a song is liked: blocked for', like.blockedMs, '50 ms');

  const folder = mkdtempSync(join(tmpdir(), 'tembrel-songs-'));
  // Tones from 200 to 399 Hz and numbered titles make the files differ in sound as well as in
  // name.
  const files = Array.from({ length: added }, (_, i) => join(folder, `New ${i}.wav`));
  for (const [i, file] of files.entries())
    writeFileSync(file, wav({ hz: 200 + i }, { title: `New ${i}`, artist: 'New', album: 'New' }));
  const adding = await during(page, async () => {
    await page.locator('input[type=file]').first().setInputFiles(files);
    await page.getByText(`Added ${added} songs`).first().waitFor({ timeout: 60_000 });
  });
  note(`${added} files are added: blocked for`, adding.blockedMs);

  const radio = (press: 'start' | 'next') =>
    page.evaluate((press) => {
      const { radio, player } = __tembrel;
      return press === 'start' ? radio.start('seed-station-881') : player.next();
    }, press);
  // From a paused player the silence counts from the press itself. The station then leaves music
  // playing, so the second measurement counts the gap between two songs; the order of the two
  // matters.
  await page.evaluate(() => __tembrel.player.pause());
  await page.waitForTimeout(500);
  note('a station goes on air: silence for', await silenceAfter(app, () => radio('start')), '1 s');
  note('and its next song: silence for', await silenceAfter(app, () => radio('next')), '300 ms');
  rmSync(folder, { recursive: true });
  await app.close();
  return figures;
}

/** Drags the scroll bar up and down, and looks at what stands in the middle of each frame. */
const emptyFrames = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const region = document.querySelector('#main');
    if (!region) return -1;
    const way = region.scrollHeight - region.clientHeight;
    let empty = 0;
    for (let i = 0; i < 240; i++) {
      // The cosine eases between top and bottom: i = 0 is the top, i = 31 about the middle, i = 63
      // the bottom and i = 126 the top again.
      region.scrollTop = (0.5 - Math.cos(i / 20) / 2) * way;
      await new Promise(requestAnimationFrame);
      const there = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
      // The first and last frames of the drag are left out. A point with no element at all counts
      // as empty too.
      if (i > 20 && i < 220 && !there?.closest('[role=listitem]')) empty++;
    }
    region.scrollTop = 0;
    return empty;
  });

export async function measureBigLibrary(origin: string): Promise<void> {
  const few = await figuresWith(origin, fewSongs);
  for (const [what, { value, unit, limit }] of await figuresWith(origin, manySongs)) {
    // A figure that is missing or 0 in the small run gets no ratio, which avoids dividing by zero;
    // 120 ms against 40 ms prints as 3.0 ×.
    const before = few.get(what)?.value;
    const ratio = before ? ` · ${(value / before).toFixed(1)} × that of ${fewSongs}` : '';
    print(what, unit ? ms(value) : `${value}`, limit, ratio);
  }
}
