/*
 * A small page of interface parts is built into a temporary folder and served, and most tests here
 * work on it instead of on the app. The page keeps a log of slider events and a few functions on
 * its window, through which the tests see what happened or finish some pending work. Sheets,
 * sliders, copying and loading are tried with real input from keyboard, mouse and touch. The last
 * test goes back to the app itself, for its Back button.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { serveSite } from '../scripts/site';
import { openApp } from './open';

let dir: string;
let site: Awaited<ReturnType<typeof serveSite>>;

beforeAll(async () => {
  dir = await mkdtemp(join(tmpdir(), 'tembrel-kit-'));
  await build({ root: 'journeys/kit', logLevel: 'error', build: { outDir: dir } });
  site = await serveSite(dir, 0);
});
afterAll(async () => {
  // If the build failed there is no site to close, but the folder must go all the same.
  await site?.close();
  await rm(dir, { recursive: true, force: true });
});

/**
 * Reading empties the log, so each call returns what came since the one before.
 */
const logOf = (page: Page) =>
  page.evaluate(() => (window as unknown as { log: string[] }).log.splice(0));

/**
 * Text names a button; an input has none, so its tag name is given instead, as in "INPUT".
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.textContent || document.activeElement?.tagName);

test('sheets close one at a time, keep the focus inside and give it back', async () => {
  const { page } = await openApp({ origin: site.url, fresh: true });
  const inner = page.getByRole('dialog', { name: 'Delete this host?' });
  const outer = page.getByRole('dialog', { name: 'Edit host' });
  await page.getByRole('button', { name: 'Edit host' }).click();
  await expect.poll(() => focused(page)).toBe('INPUT');
  // A control that goes while it has the focus leaves its place behind.
  await page.evaluate(() => ((document.activeElement as HTMLInputElement).disabled = true));
  await page.keyboard.press('Tab');
  expect(await focused(page)).toBe('Delete host');
  // One step on and one back end at the same button, which shows that the focus went round within
  // the sheet.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  expect(await focused(page)).toBe('Delete host');

  // A key that is held asks, and does not answer as well.
  await page.keyboard.down('Enter');
  await expect.poll(() => focused(page)).toBe('Delete');
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  // Escape closes the upper sheet alone, and the focus returns to the button that opened it.
  await page.keyboard.press('Escape');
  await inner.waitFor({ state: 'detached' });
  expect(await outer.isVisible()).toBe(true);
  await expect.poll(() => focused(page)).toBe('Delete host');

  await page.keyboard.press('Enter');
  await expect.poll(() => focused(page)).toBe('Delete');
  // Now the question is answered, and the work stays open until forgotten() is called. Until then
  // Escape must not close the sheet.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  // Long enough for a sheet that was closing to be gone; the check after it would otherwise pass
  // too early.
  await page.waitForTimeout(400);
  expect(await inner.isVisible()).toBe(true);
  await page.evaluate(() => (window as unknown as { forgotten(): void }).forgotten());
  await inner.waitFor({ state: 'detached' });

  await page.keyboard.press('Escape');
  await outer.waitFor({ state: 'detached' });
  await expect.poll(() => focused(page)).toBe('Edit host');
});

test('a finger scrolls over a slider and drags along it', async () => {
  const { page, context } = await openApp({
    origin: site.url,
    fresh: true,
    touch: true,
    view: 'narrow',
  });
  const box = await page.getByRole('slider').boundingBox();
  if (!box) throw new Error('No slider');
  const x = box.x + box.width / 4;
  const y = box.y + box.height / 2;
  // Playwright's own touchscreen just taps, so the swipe is sent through the browser's debugging
  // protocol.
  const browser = await context.newCDPSession(page);
  const swipe = async (toX: number, toY: number) => {
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', part: number) => {
      const point = { x: x + (toX - x) * part, y: y + (toY - y) * part };
      // A touch that ends has no points left; the protocol wants the list empty then.
      const touchPoints = type === 'touchEnd' ? [] : [point];
      return browser.send('Input.dispatchTouchEvent', { type, touchPoints });
    };
    await touch('touchStart', 0);
    // Adding 0.1 in floating point ends a hair below 1, so there are ten moves and the last is at
    // the goal.
    for (let part = 0.1; part <= 1; part += 0.1) await touch('touchMove', part);
    await touch('touchEnd', 1);
    // Leaves time for scrolling that runs on and for a late commit to reach the log.
    await page.waitForTimeout(700);
  };
  const scrolled = () => page.evaluate(() => scrollY);

  await swipe(x, y - 60);
  // The finger moves 60 pixels up, but the browser needs part of the way to tell a swipe from a
  // tap.
  expect(await scrolled()).toBeGreaterThan(20);
  // The finger began on the slider, yet scrolling must neither change nor commit its value.
  expect(await logOf(page)).toEqual([]);
  expect(await page.getByRole('slider').inputValue()).toBe('0.5');

  // The box was measured at the top of the page, so the page has to be there again for its places
  // to hold.
  await page.evaluate(() => scrollTo(0, 0));
  await swipe(box.x + box.width * 0.75, y);
  const log = await logOf(page);
  expect(await scrolled()).toBe(0);
  expect(log.length).toBeGreaterThan(3);
  // One commit, and as the last line: changes are reported along the way, the commit when the
  // finger leaves.
  expect(log.filter((line) => line.startsWith('commit'))).toEqual([log.at(-1)]);
  // A log line ends in the value; it may be less than 0.05 away from the three quarters aimed at.
  expect(Number(log.at(-1)?.split(' ')[1])).toBeCloseTo(0.75, 1);
});

test('a mouse drags a slider with many changes and one commit', async () => {
  const { page } = await openApp({ origin: site.url, fresh: true });
  const box = await page.getByRole('slider').boundingBox();
  if (!box) throw new Error('No slider');
  const y = box.y + box.height / 2;
  await page.mouse.move(box.x + box.width / 2, y);
  await page.mouse.down();
  // The move is split into 12 steps, as a single jump could give just one change.
  await page.mouse.move(box.x + box.width * 0.9, y, { steps: 12 });
  await page.mouse.up();
  await page.waitForTimeout(700);
  const log = await logOf(page);
  expect(log.filter((line) => line.startsWith('change')).length).toBeGreaterThan(5);
  expect(log.filter((line) => line.startsWith('commit'))).toEqual([log.at(-1)]);
});

test('"Copied" stands only for text that was copied', async () => {
  const { page } = await openApp({
    origin: site.url,
    fresh: true,
    before: async (page) => {
      await page.addInitScript(() => {
        // Both ways of copying are replaced: the modern one refuses, and the old command succeeds
        // once works is set. What was selected at that moment is kept, as that is the text it
        // would have copied.
        navigator.clipboard.writeText = () => Promise.reject(new Error('refused'));
        document.execCommand = () => {
          Object.assign(window, { copied: String(getSelection()) });
          return (window as unknown as { works?: boolean }).works === true;
        };
      });
    },
  });
  await page.getByRole('button', { name: 'Copy' }).click();
  await page.getByText('Could not copy').waitFor();
  expect(await page.getByText('Copied').count()).toBe(0);

  // The same button now gets its success from the old command alone, after the clipboard has
  // refused again.
  await page.evaluate(() => Object.assign(window, { works: true }));
  await page.getByRole('button', { name: 'Copy' }).click();
  await page.getByRole('button', { name: 'Copied' }).waitFor();
  expect(await page.evaluate(() => (window as unknown as { copied: string }).copied)).toBe(
    'seven words that are shown only once',
  );
});

test('what loads later wins, whichever answer comes last', async () => {
  const { page } = await openApp({ origin: site.url, fresh: true });
  const shown = () => page.locator('output').textContent();
  const ask = (server: string) => page.getByRole('button', { name: server }).click();
  await expect.poll(shown).toBe('12 songs');
  await ask('far');
  // While the next answer is awaited the old one stays, marked by the dots.
  expect(await shown()).toBe('12 songs…');
  await ask('near');
  // Time for the far server to answer after the near one. Its late answer must not replace what is
  // shown.
  await page.waitForTimeout(600);
  expect(await shown()).toBe('12 songs');
  await ask('broken');
  await expect.poll(shown).toBe('No answer');
});

test('Back steps back inside the app and never leaves it', async () => {
  const { page } = await openApp({ path: '/#/dev/components' });
  // The address and the length together tell a replaced entry from an added one and from a step
  // back.
  const place = () => page.evaluate(() => `${location.hash} ${history.length}`);
  const back = page.getByRole('button', { name: 'Back', exact: true });
  const [, length] = (await place()).split(' ');
  await back.click();
  // Nothing of the app lies behind the first page, so Back puts Home in its place: the length
  // stays as it was.
  await expect.poll(place).toBe(`#/ ${length}`);

  await page.getByRole('link', { name: 'Library' }).click();
  await expect.poll(place).toBe(`#/library ${Number(length) + 1}`);
  // An address typed by hand has no page of the app behind it, as far as the app knows.
  await page.evaluate(() => {
    location.hash = '#/dev/components';
  });
  await back.click();
  // Again Home replaces the page. A step back would have shown the library, which is why the
  // browser's own Back finds it next.
  await expect.poll(place).toBe(`#/ ${Number(length) + 2}`);
  await page.goBack();
  // The length counts entries ahead as well, so going back doesn't shorten it.
  await expect.poll(place).toBe(`#/library ${Number(length) + 2}`);
});
