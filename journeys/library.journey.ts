/*
 * Opens the app on the library with records of its own for each of three tests, then works it by
 * roles and names as a listener would. The tests cover playlists and undo, narrowing by source and
 * words, and a search that outlives Back. Where the order or number of stored songs matters, the
 * check reads the database in the page and not the screen. Changes that come a little later are
 * polled for.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { songRecords } from '../bench/records';
import { openApp } from './open';

/**
 * The later spread wins, so more can replace any default, the source and album included. Songs
 * made without it share one artist and one album, which is what makes them the album Carretera in
 * the tests.
 */
const song = (id: string, title: string, more = {}) => ({
  ...{ id, ref: id, title, source: 'local', artist: 'Inés Valdaura', album: 'Carretera' },
  ...{ durationMs: 200_000, playCount: 0, addedAt: 1, ...more },
});

/**
 * The name doubles as the id, so names have to differ within one test.
 */
const playlist = (name: string, trackIds: string[] = [], more = {}) => ({
  ...{ id: name, name, trackIds, source: 'local', ...more },
});

/**
 * Gives the song ids in their stored order, or undefined when no playlist has that name. The
 * function runs inside the page and can't see variables of the test, so the name is handed over as
 * an argument.
 */
const songsOf = (page: Page, name: string) =>
  page.evaluate(async (name) => {
    const open = indexedDB.open('tembrel');
    // The handler can be set after the request is made, since the event can't fire before the
    // running code gives way. The same goes for getAll below.
    await new Promise((resolve) => (open.onsuccess = resolve));
    const all = open.result.transaction('playlists').objectStore('playlists').getAll();
    await new Promise((resolve) => (all.onsuccess = resolve));
    // A connection left open could hold up a later upgrade or removal of the database by the app.
    open.result.close();
    return all.result.find((one) => one.name === name)?.trackIds;
  }, name);

test('songs go into playlists and out again, and back to their place', async () => {
  const { page } = await openApp({
    path: '/#/library',
    records: {
      tracks: [song('a', 'Kilometre Zero'), song('b', 'Gasolinera'), song('c', 'La Sierra')],
      playlists: [
        playlist('Evening', ['b', 'a', 'c']),
        playlist('Followed', ['a'], { source: 'spotify' }),
        ...['1', '2', '3', '4', '5', '6'].map((name) => playlist(name)),
      ],
    },
  });
  const sheet = page.getByRole('dialog', { name: 'Add to a playlist' });
  const row = (name: string) => sheet.getByRole('checkbox', { name });
  const ticked = (name: string) => row(name).getAttribute('aria-checked');

  await page.getByRole('listitem').filter({ hasText: 'Kilometre Zero' }).hover();
  await page.getByRole('button', { name: 'More for Kilometre Zero' }).click();
  await page.getByRole('menuitem', { name: 'Add to playlist' }).click();
  // Followed has the source spotify, and its row can't be ticked, though it holds the song.
  expect(await row('Followed').isDisabled()).toBe(true);
  expect(await ticked('Evening')).toBe('true');
  await row('Evening').click();
  expect(await ticked('Evening')).toBe('false');
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => ticked('Evening')).toBe('true');
  // The song sat between two others. An undo that merely added it at the end would give b, c, a,
  // and the tick alone would not show that.
  expect(await songsOf(page, 'Evening')).toEqual(['b', 'a', 'c']);

  await sheet.getByRole('searchbox').fill('Rainy days');
  expect(await sheet.innerText()).toContain('No playlist called "Rainy days".');
  await sheet.getByRole('button', { name: 'New playlist' }).click();
  // Nothing is typed before Enter, so the name has to come from the words that were searched for.
  await page.keyboard.press('Enter');
  await expect.poll(() => sheet.getByRole('checkbox').first().innerText()).toContain('Rainy days');
  expect(await ticked('Rainy days')).toBe('true');
  await page.keyboard.press('Escape');

  // The whole album, one song of which is in already.
  await page.getByRole('tab', { name: 'Albums' }).click();
  await page.getByRole('link', { name: 'Album Carretera by Inés Valdaura' }).click();
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Add to playlist' }).click();
  // Of the album's three songs, just Kilometre Zero is in the playlist, hence neither true nor
  // false. A click then adds the two that lack. A length of 3, not 4, shows that the first one
  // isn't added twice.
  expect(await ticked('Rainy days')).toBe('mixed');
  await row('Rainy days').click();
  await expect.poll(() => songsOf(page, 'Rainy days')).toHaveLength(3);
  expect(await ticked('Rainy days')).toBe('true');
});

test('the library is narrowed by source and by words', async () => {
  const { page } = await openApp({
    path: '/#/library?source=server',
    records: {
      tracks: [
        song('a', 'Kilometre Zero'),
        song('b', 'Gasolinera'),
        song('c', 'Low Tide', { source: 'server', artist: 'Harbour & Hart', album: 'Slow' }),
      ],
      playlists: [playlist('Evening', ['a', 'gone'])],
    },
  });
  const titles = () => page.locator('.qn-track__title').allInnerTexts();
  const type = (text: string) => page.getByRole('searchbox').fill(text);
  // The address already asks for the source server, and one of the three songs has it.
  await expect.poll(titles).toEqual(['Low Tide']);
  await page.getByRole('button', { name: 'All', exact: true }).click();
  // Each word may match in another field and without its accent: "ines" is found in the artist
  // Inés Valdaura, "zero" in the title.
  await type('ines zero');
  await expect.poll(titles).toEqual(['Kilometre Zero']);
  // The artist is written "Harbour & Hart", so the sign between the words must not get in the way.
  await type('harbour hart');
  await expect.poll(titles).toEqual(['Low Tide']);
  // With no letter or digit in it, the text narrows nothing and all three songs are back.
  await type('!!!');
  await expect.poll(titles).toHaveLength(3);

  const tiles = () => page.locator('.qn-tile__title').allInnerTexts();
  await page.getByRole('tab', { name: 'Albums' }).click();
  await expect.poll(tiles).toEqual(['Carretera', 'Slow']);
  await type('valdaura');
  await expect.poll(tiles).toEqual(['Carretera']);
  await page.getByRole('tab', { name: 'Playlists' }).click();
  // The word typed on the albums tab still counts here. It hides the tiles for making and
  // importing too, and Evening doesn't match by the artist of its song.
  await expect.poll(tiles).toEqual([]);
  await type('');
  await expect.poll(tiles).toEqual(['New playlist', 'Import playlist', 'Liked songs', 'Evening']);
});

test('a search shows the first of each kind, and is there again after Back', async () => {
  const { page } = await openApp({
    path: '/#/library',
    view: 'narrow',
    records: { tracks: songRecords(2000) },
  });
  await page.getByRole('button', { name: 'Search your library' }).click();
  // The keys typed next go to whatever has the focus, so typing before the field has it would lose
  // letters.
  await page.locator('input:focus').waitFor();
  await page.keyboard.type('artist');
  const songs = page.getByRole('list', { name: 'Songs', exact: true }).getByRole('listitem');
  // The search word fits far more of the 2000 songs than are shown: the list stops at 50 songs,
  // and the round tiles at 12.
  await expect.poll(() => songs.count()).toBe(50);
  expect(await page.locator('.qn-tile--round').count()).toBe(12);
  await page.keyboard.press('Enter');
  await page.getByRole('link', { name: 'Artist Artist 0' }).click();
  await page.getByRole('heading', { name: 'Artist 0' }).waitFor();
  await page.goBack();
  expect(await page.getByRole('searchbox').inputValue()).toBe('artist');
  await expect.poll(() => songs.count()).toBe(50);
});
