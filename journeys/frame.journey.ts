/*
 * These tests check what surrounds the pages: addresses and history, scroll, focus, toasts, and
 * what is shown when storage, code or a record fails. Many of them set location.hash or use the
 * browser's own Back, so the app has to follow a change it didn't begin itself. Focus is mostly
 * polled, because it moves after the new page has been drawn. Faults are put in place through the
 * before hook or the seeded records, ahead of the app's start.
 */
import { expect, test } from 'vitest';
import { songRecords } from '../bench/records';
import { openApp } from './open';

test('a sheet opened by its address lies over Home, and Escape leaves no trace of it', async () => {
  const { page } = await openApp({ path: '/#/now-playing' });
  const sheet = page.getByRole('dialog', { name: 'Now Playing' });
  await sheet.waitFor();
  expect(await page.locator('main h1').first().textContent()).toMatch(/^(Up late|Good )/);
  // The length is compared afterwards: closing the sheet must show Home without adding an entry
  // for it.
  const before = await page.evaluate(() => history.length);
  await page.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
  expect(await page.evaluate(() => [location.hash, history.length])).toEqual(['#/', before]);
});

test('pages keep their scroll under a sheet and start at the top when they change', async () => {
  // The low window makes the settings longer than their region, so that there is something to
  // scroll.
  const { page } = await openApp({ path: '/#/settings', view: { width: 1000, height: 500 } });
  const main = page.locator('#main');
  await page.getByRole('link', { name: /^Brains/ }).waitFor();
  // The region scrolls, not the window, so its own scrollTop is what must be kept at 200 and later
  // be 0.
  await main.evaluate((region) => region.scrollTo(0, 200));
  await page.evaluate(() => {
    location.hash = '#/now-playing';
  });
  await page.getByRole('dialog').waitFor();
  await page.goBack();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await main.evaluate((region) => region.scrollTop)).toBe(200);
  await page.getByRole('link', { name: /^Brains/ }).click();
  await page.getByRole('heading', { name: 'Brains' }).waitFor();
  expect(await main.evaluate((region) => region.scrollTop)).toBe(0);
});

test('by keyboard, a page that is opened from another one has the focus', async () => {
  const { page } = await openApp();
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await page.getByRole('button', { name: 'Show all' }).press('Enter');
  await expect.poll(focused).toBe('Hosts');
  await page.goBack();
  await expect.poll(focused).toMatch(/^(Up late|Good )/);
});

test('on the phone a toast leaves the controls of a sheet free', async () => {
  const { page } = await openApp({ view: 'narrow', path: '/#/now-playing' });
  const play = page.getByRole('dialog').getByRole('button', { name: 'Go on air' });
  await play.click();
  await page.getByText('This station has no songs yet.').waitFor();
  // A trial click does all the checks of a click, among them that nothing lies over the button,
  // but doesn't press. It must come while the toast is up, hence the wait for its text before.
  await play.click({ trial: true });
});

test('on the phone tabs take each other’s place in the history', async () => {
  const { page } = await openApp({ view: 'narrow' });
  const tabs = page.getByRole('navigation', { name: 'Main' });
  const before = await page.evaluate(() => history.length);
  await tabs.getByRole('link', { name: 'Library' }).click();
  await tabs.getByRole('link', { name: 'Hosts' }).click();
  await page.getByRole('heading', { name: 'Hosts' }).waitFor();
  expect(await tabs.locator('[aria-current]').textContent()).toBe('Hosts');
  // Two tabs were opened and the length is the same, so each took the place of the entry before
  // it. With added entries it would be two more.
  expect(await page.evaluate(() => history.length)).toBe(before);
});

test('without local storage the page says why Tembrel could not start', async () => {
  const { page } = await openApp({
    fresh: true,
    before: (page) =>
      page.addInitScript(() => {
        // The error is thrown by the call itself, not reported on a request later, and its message
        // must reach the page's text.
        IDBFactory.prototype.open = () => {
          throw new DOMException('Storage is off', 'SecurityError');
        };
      }),
  });
  await page.getByRole('heading', { name: 'Tembrel could not start' }).waitFor();
  const text = await page.locator('main').textContent();
  expect(text).toContain('This browser blocked local storage.');
  expect(text).toContain('Storage is off');
});

test('a screen whose code is gone reloads the page once, then says so and can be tried again', async () => {
  let gone = true;
  let loads = 0;
  const { page, log } = await openApp({
    before: async (page, context) => {
      // Without a service worker the requests for the screen's code go to the network, where the
      // next route can stop them.
      await context.route('**/sw.js', (route) => route.abort());
      // The flag is read at each request, so setting it to false further down lets the code
      // through without a new route.
      await context.route('**/assets/hosts-*.js', (route) =>
        gone ? route.abort() : route.continue(),
      );
      page.on('load', () => loads++);
    },
  });
  await page.waitForLoadState('networkidle');
  // Counted once the network is quiet, so loads that belong to the start don't mix with the reload
  // that is expected.
  const before = loads;
  await page.getByRole('link', { name: 'Hosts', exact: true }).click();
  await page.getByRole('heading', { name: 'This screen could not be shown' }).waitFor();
  // Exactly one more load: the app tries a reload, and doesn't go on reloading when that doesn't
  // help.
  expect(loads).toBe(before + 1);
  expect(log.join()).not.toContain('Cannot read');
  gone = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByRole('heading', { name: 'Hosts', exact: true }).waitFor();
});

test('Back takes along the dialog that was asked for on the page', async () => {
  const { page } = await openApp({ view: 'narrow' });
  // Home is the entry before the library. One step back must therefore close the dialog and show
  // Home, not just one of the two.
  await page.evaluate(() => {
    location.hash = '#/library';
  });
  await page.getByRole('button', { name: /^Internet radio/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Add internet radio' });
  await dialog.waitFor();
  await page.goBack();
  await dialog.waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Your hosts' }).waitFor();
});

test('a damaged station costs the others nothing, and can be deleted', async () => {
  const { page, errors } = await openApp({
    path: '/#/stations',
    records: { stations: [{ id: 'bad', createdAt: 1, updatedAt: 1, sources: null }] },
  });
  // Deleting asks first, so the answer has to be ready before the button is pressed.
  page.on('dialog', (dialog) => dialog.accept());
  await page.getByText('Tembrel 88.1').first().waitFor();
  await page.evaluate(() => {
    location.hash = '#/stations/bad';
  });
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('heading', { name: 'Stations', exact: true }).waitFor();
  expect(errors).toEqual([]);
});

test('by keyboard, the chosen settings page is named and the focus stays', async () => {
  const { page } = await openApp({ path: '/#/settings' });
  const row = page.getByRole('link', { name: /^Voices/ });
  await row.focus();
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Voices' }).waitFor();
  // The row stays on screen beside the page it opens, so the focus remains on it and doesn't move
  // to the heading.
  expect(await row.evaluate((link) => link === document.activeElement)).toBe(true);
  expect(await page.title()).toBe('Voices · Tembrel');
});

test('the keyboard goes on beside what is gone', async () => {
  const trackIds = ['song-0', 'song-1', 'song-2'];
  const { page } = await openApp({
    path: '/#/library/playlists/mix',
    records: { tracks: songRecords(3), playlists: [{ id: 'mix', name: 'Mix', trackIds }] },
  });
  // The menu buttons are told apart by their label, so that is what is read, not their text.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  const pick = async (song: string, item: string) => {
    await page.getByRole('button', { name: `More for ${song}` }).press('Enter');
    await page.getByRole('menuitem', { name: item }).press('Enter');
  };
  // The row goes, and its button with it. The focus moves on to the next song's button instead of
  // falling back to the body.
  await pick('Song 1', 'Remove from this playlist');
  await expect.poll(focused).toBe('More for Song 2');
  await pick('Song 2', 'Add to queue');
  // Here the focused button goes with the toast, and the focus returns to the song whose menu was
  // used last.
  await page.getByRole('status').getByRole('button', { name: 'Dismiss' }).press('Enter');
  await expect.poll(focused).toBe('More for Song 2');
});
