/*
 * Walks a browser page through the library: reordering and removing a playlist's songs, the menu
 * of a playlist with a sealed name, a song's menu by keyboard, and a song whose device is off.
 * openApp seeds the records of each test and opens a path. The first test compares the visible
 * rows with the stored playlist, since the rows leave out songs that this device does not have.
 * Its steps build on one another, so the expected orders hold only in this sequence.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { songRecords } from '../bench/records';
import { openApp } from './open';

/**
 * Reads the playlist straight from IndexedDB, gaps included, and shortens it for comparing:
 * ['song-0', 'gone-a', 'song-1'] becomes '0 gone-a 1'. Only success is listened for, so a failed
 * request leaves this waiting.
 */
const entries = (page: Page) =>
  page.evaluate(async () => {
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    const read = open.result.transaction('playlists').objectStore('playlists').get('mix');
    await new Promise((resolve) => (read.onsuccess = resolve));
    // A connection left open would block a later upgrade or deletion of the database.
    open.result.close();
    return read.result.trackIds.join(' ').replaceAll('song-', '');
  });

test('a playlist with gaps, and with a song twice, is put in order by its rows', async () => {
  const trackIds = ['song-0', 'gone-a', 'song-1', 'song-0', 'gone-b', 'song-2'];
  const { page } = await openApp({
    path: '/#/library/playlists/mix',
    records: {
      tracks: songRecords(3),
      playlists: [{ id: 'mix', name: 'Mix', trackIds, source: 'local' }],
    },
  });
  // The two are gone-a and gone-b, which have no track record here. They get no row, so row
  // numbers and stored positions differ.
  await page.getByText('2 songs on another device').waitFor();
  const rows = page.getByRole('list', { name: 'Songs in Mix' }).getByRole('listitem');
  const titles = () => rows.locator('.qn-track__title').allTextContents();
  const grips = page.getByRole('button', { name: 'Drag to reorder' });
  expect(await titles()).toEqual(['Song 0', 'Song 1', 'Song 0', 'Song 2']);

  await page.getByRole('button', { name: 'Edit songs' }).click();
  // Song 2, the last row, is dragged to the place of Song 1. A box is null when its grip is not
  // visible.
  const [from, to] = [await grips.nth(3).boundingBox(), await grips.nth(1).boundingBox()];
  if (!from || !to) throw new Error('The rows have no grips');
  await page.mouse.move(from.x + 9, from.y + 20);
  await page.mouse.down();
  // Several steps send moves in between, as a hand would, instead of one jump.
  await page.mouse.move(to.x + 9, to.y + 24, { steps: 6 });
  await page.mouse.up();
  expect(await titles()).toEqual(['Song 0', 'Song 2', 'Song 1', 'Song 0']);
  // Song 2 lands right before Song 1, and both gaps stay in the list. The store is polled because
  // the write may end after the rows have changed.
  await expect.poll(() => entries(page)).toBe('0 gone-a 2 1 0 gone-b');

  // The grip keeps the focus while its row moves, past the end of the list too.
  await grips.nth(1).focus();
  // Song 2 starts as the second row. The first press puts it on top, the second has nowhere to go,
  // and the third puts it back below Song 0, this time ahead of gone-a. The keys go to whatever
  // has the focus, so losing it would break the later presses.
  for (const key of ['ArrowUp', 'ArrowUp', 'ArrowDown']) await page.keyboard.press(`Alt+${key}`);
  await expect.poll(() => entries(page)).toBe('0 2 gone-a 1 0 gone-b');

  // Two rows offer 'Remove Song 0'. The row number picks the later one, and the first must stay.
  await rows.nth(3).getByRole('button', { name: 'Remove Song 0' }).press('Enter');
  await expect.poll(() => entries(page)).toBe('0 2 gone-a 1 gone-b');
  // The pressed button is gone with its row, so the focus has to move on to the row that is now
  // last.
  await page
    .locator(':focus')
    .and(page.getByRole('button', { name: 'Remove Song 1' }))
    .waitFor();

  await page.getByRole('button', { name: 'Done' }).click();
  await page.getByRole('button', { name: 'More for Song 1' }).click();
  await page.getByRole('menuitem', { name: 'Remove from this playlist' }).click();
  await expect.poll(() => entries(page)).toBe('0 2 gone-a gone-b');
  expect(await titles()).toEqual(['Song 0', 'Song 2']);
});

test('a playlist that this device can not open keeps its name', async () => {
  const playlist = { name: 'Mix', trackIds: ['song-0'], source: 'local' };
  const { page } = await openApp({
    path: '/#/library/playlists/mix',
    records: {
      tracks: songRecords(1),
      playlists: [
        { ...playlist, id: 'mix' },
        { ...playlist, id: 'locked', nameSealed: 'sealed' },
      ],
    },
  });
  const rename = page.getByRole('menuitem', { name: 'Rename' });
  // Only the playlist with a sealed name goes without Rename; the other one shows that the entry
  // is there otherwise.
  for (const [id, count] of [
    ['mix', 1],
    ['locked', 0],
  ] as const) {
    await page.goto(`${new URL(page.url()).origin}/#/library/playlists/${id}`);
    // Without exact, the name would also match 'More for Song 0'.
    await page.getByRole('button', { name: 'More', exact: true }).click();
    // The menu must be open before counting, or a count of 0 would prove nothing.
    await page.getByRole('menuitem', { name: 'Add to queue' }).waitFor();
    expect(await rename.count()).toBe(count);
    await page.keyboard.press('Escape');
  }
});

test('a song’s menu is used with the keys alone', async () => {
  const { page } = await openApp({ path: '/#/library/liked', records: { tracks: songRecords(1) } });
  const more = page.getByRole('button', { name: 'More for Song 0' });
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await more.focus();
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Play next');
  // From the first entry, up wraps round to the last.
  await page.keyboard.press('ArrowUp');
  expect(await focused()).toBe('Delete from this device');
  await page.keyboard.press('Escape');
  expect(await page.getByRole('menu').count()).toBe(0);
  expect(await more.evaluate((button) => button === document.activeElement)).toBe(true);

  // No new focus call: this works only because Escape gave the focus back to the button.
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Songs you like show up here').waitFor();
  expect(await page.getByRole('button', { name: 'Play', exact: true }).first().isDisabled()).toBe(
    true,
  );
});

test('a song on a device that is off says so and leaves the player alone', async () => {
  const [song] = songRecords(1);
  // The record names a device that is not connected, so the song is listed but has no source to
  // play from.
  const away = { ...song, id: 'away', source: 'remote', ref: 'laptop/1', title: 'Far Away' };
  const { page } = await openApp({ path: '/#/library/liked', records: { tracks: [away] } });
  await page
    .getByRole('button', { name: 'Far Away by Artist 0, Another device is offline' })
    .click();
  await page.getByText('Its songs play again when Tembrel runs on it.').waitFor();
  // The message has appeared by now, so the click was handled, and still no row is marked as
  // current.
  expect(await page.locator('[role=listitem] [aria-current]').count()).toBe(0);
});
