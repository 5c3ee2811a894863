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
import { ms, print } from './print';

const songs = 50_000;
const added = 200;

interface Clock {
  /** The longest time in which the page could not answer. */
  blockedMs: number;
  /** Frames that came late. */
  late: number;
  /** From the last press of a key or button to the frame with its result. */
  answerMs: number;
}
declare const clock: Clock;

/** A clock in the page that ticks beside whatever the app does. */
function installClock(): void {
  const clock: Clock = { blockedMs: 0, late: 0, answerMs: 0 };
  Object.assign(window, { clock });
  const { port1, port2 } = new MessageChannel();
  let tick = performance.now();
  port1.onmessage = () => {
    const now = performance.now();
    clock.blockedMs = Math.max(clock.blockedMs, now - tick);
    tick = now;
    port2.postMessage(0);
  };
  port2.postMessage(0);
  let frame = 0;
  const nextFrame = (at: number) => {
    if (at - frame > 25) clock.late++;
    frame = at;
    requestAnimationFrame(nextFrame);
  };
  requestAnimationFrame(nextFrame);

  let pressed = 0;
  const press = (event: Event) => {
    pressed = event.timeStamp;
  };
  addEventListener('keydown', press, true);
  addEventListener('click', press, true);
  // What the listener waits for: the number of songs found, or the tiles of the albums.
  const results = '.qn-list-bar__count, .qn-tiles';
  new MutationObserver((changes) => {
    const isResult = changes.some(({ target, addedNodes }) =>
      [target.parentElement, target, ...addedNodes].some(
        (node) => node instanceof Element && (node.closest(results) || node.querySelector(results)),
      ),
    );
    if (!isResult || !pressed) return;
    const from = pressed;
    pressed = 0;
    requestAnimationFrame(() =>
      setTimeout(() => {
        clock.answerMs = performance.now() - from;
      }),
    );
  }).observe(document, { subtree: true, childList: true, characterData: true });
}

/** What the clock says of some work and the second after it. */
async function during(page: Page, work: () => Promise<unknown>): Promise<Clock> {
  await page.evaluate(() => {
    Object.assign(clock, { blockedMs: 0, late: 0, answerMs: 0 });
  });
  await work();
  await page.waitForTimeout(1000);
  return page.evaluate(() => ({ ...clock }));
}

async function fill(page: Page): Promise<void> {
  // All songs share one sound.
  const records = songRecords(songs).map((song) => ({ ...song, ref: 'sound' }));
  for (let at = 0; at < songs; at += 10_000)
    await writeRecords(page, { tracks: records.slice(at, at + 10_000) });
  await addSongs(page, { sound: wav({ seconds: 60 }) });
}

declare const __tembrel: { radio: Director; player: PlayerEngine };

/** From the press to the music, as it is heard. */
async function silenceAfter({ mark, heard, page }: OpenApp, press: () => Promise<void>) {
  const since = await mark();
  await press();
  await page.waitForTimeout(1500);
  const music = toneCurve(await heard(since), 440, 0.01).map((height) => height > 0.1);
  const pause = Math.max(0, music.indexOf(false));
  return ms((music.indexOf(true, pause) - pause) * 10);
}

/** The app itself with a large library, used as a listener does. */
export async function measureBigLibrary(origin: string): Promise<void> {
  const app = await openApp({ origin, before: (page) => page.addInitScript(installClock) });
  const { page } = app;
  await fill(page);
  await page.goto(`${origin}/#/library`);
  await page.reload();
  const list = page.getByRole('list', { name: 'Songs' });
  await list.getByRole('listitem').first().waitFor();
  await page.waitForTimeout(3000);

  const scroll = await during(page, async () => {
    await page.mouse.move(700, 600);
    for (let i = 0; i < 60; i++) {
      await page.mouse.wheel(0, 400);
      await page.waitForTimeout(16);
    }
  });
  print('frames late in two seconds of scrolling', `${scroll.late}`);

  const search = page.getByRole('searchbox', { name: 'Search your library' });
  await search.click();
  for (const [what, key] of [
    ['a key in the search field: its songs stand', '7'],
    ['  and while typing on', '1'],
  ] as const) {
    const { answerMs } = await during(page, () => page.keyboard.press(key));
    print(what, ms(answerMs), '100 ms');
  }
  await search.fill('');
  const albums = await during(page, () => page.getByRole('tab', { name: 'Albums' }).click());
  print('Albums opens', ms(albums.answerMs), '300 ms');

  await page.getByRole('tab', { name: 'Songs' }).click();
  const start = await during(page, async () => {
    await page.getByRole('button', { name: 'Play', exact: true }).first().click();
    await page.waitForTimeout(2000);
  });
  print('all songs play: the page blocked for', ms(start.blockedMs));
  const next = await during(page, () => page.getByRole('button', { name: /^Next/ }).click());
  print('the next song starts: blocked for', ms(next.blockedMs), '50 ms');
  const like = await during(page, () =>
    page.locator('.qn-playerbar').getByRole('button', { name: /like/i }).click(),
  );
  print('a song is liked: blocked for', ms(like.blockedMs), '50 ms');

  const folder = mkdtempSync(join(tmpdir(), 'tembrel-songs-'));
  const files = Array.from({ length: added }, (_, i) => join(folder, `New ${i}.wav`));
  for (const [i, file] of files.entries())
    writeFileSync(file, wav({ hz: 200 + i }, { title: `New ${i}`, artist: 'New', album: 'New' }));
  const adding = await during(page, async () => {
    await page.locator('input[type=file]').first().setInputFiles(files);
    await page.getByText(`Added ${added} songs`).first().waitFor({ timeout: 60_000 });
  });
  print(`${added} files are added: blocked for`, ms(adding.blockedMs));

  const radio = (press: 'start' | 'next') =>
    page.evaluate((press) => {
      const { radio, player } = __tembrel;
      return press === 'start' ? radio.start('seed-station-881') : player.next();
    }, press);
  await page.evaluate(() => __tembrel.player.pause());
  await page.waitForTimeout(500);
  print('a station goes on air: silence for', await silenceAfter(app, () => radio('start')), '1 s');
  print('and its next song: silence for', await silenceAfter(app, () => radio('next')), '300 ms');
  rmSync(folder, { recursive: true });
  await app.close();
}
