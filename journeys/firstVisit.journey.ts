/*
 * The first test opens the app as a new visitor and gathers failed answers, page errors and logged
 * errors until the network is quiet. The second measures the first load of the built site and
 * keeps its size between two bounds.
 */
import { expect, inject, test } from 'vitest';
import { firstLoad } from '../scripts/figures/firstLoad';
import { openApp } from './open';

test('a first visit begins with the welcome, and finds all it asks for', async () => {
  const failed: string[] = [];
  const { page, errors, log } = await openApp({
    fresh: true,
    worker: true,
    before: async (page) => {
      page.on('response', (answer) => answer.status() >= 400 && failed.push(answer.url()));
      // This runs before the page's own scripts, so even a frame that shows for a moment is
      // caught. It reports through the console, which puts it in the log checked below.
      await page.addInitScript(() => {
        new MutationObserver(() => {
          if (document.querySelector('.qn-app')) console.error('The frame was shown');
        }).observe(document, { childList: true, subtree: true });
      });
    },
  });
  await page.waitForURL('**/#/welcome');
  await page.locator('main h1').waitFor();
  await page.waitForLoadState('networkidle');
  expect([failed, errors, log.filter((line) => line.startsWith('error'))]).toEqual([[], [], []]);
  // A declared font that no text has needed isn't loaded, so the family shows up here when it is
  // really used.
  const letters = await page.evaluate(() =>
    [...document.fonts].filter(({ status }) => status === 'loaded').map(({ family }) => family),
  );
  expect(letters.join()).toContain('Instrument Sans Variable');
});

test('Home shows after 250 KB at most', async () => {
  const { bytes } = await firstLoad({ origin: inject('site') });
  // The lower bound catches a measurement that missed most of the load and would pass the limit
  // below for nothing.
  expect(bytes).toBeGreaterThan(100_000);
  expect(bytes).toBeLessThan(250_000);
});
