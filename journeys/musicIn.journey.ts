/*
 * Brings music files and playlist files into the library through the page and checks what is taken
 * and what is left out. The first test picks a temporary folder of generated songs, then drops the
 * same files on the window, and reads the toast, the song list, the playlist and the browser's
 * database. The second picks two playlist files at once and reads a toast for each.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { mp3 } from '../bench/songs';
import { openApp } from './open';

const cover = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
);

const song = (title: string, trackNo: number) =>
  mp3({ title, artist: 'Harbour Lights', album: 'Slow Weather', trackNo, cover });

/** A folder of three songs that share a cover, a copy of the first one, and their playlist. */
const files: Record<string, Buffer> = {
  'Low Tide.mp3': song('Low Tide', 1),
  'Anchor Street.mp3': song('Anchor Street', 2),
  'Buoys.mp3': song('Buoys', 3),
  'Low Tide (copy).mp3': song('Low Tide', 1),
  'Evening.m3u': Buffer.from('#EXTM3U\nBuoys.mp3\nLow Tide.mp3\n'),
};

/**
 * The inner Music directory is returned, but the cleanup removes its parent, so nothing stays in
 * the system's temporary directory. It registers with the running test and so has to be called
 * from inside one.
 */
function folder(): string {
  const dir = mkdtempSync(join(tmpdir(), 'tembrel-music-'));
  onTestFinished(() => rmSync(dir, { recursive: true }));
  const music = join(dir, 'Music');
  mkdirSync(music);
  for (const [name, bytes] of Object.entries(files)) writeFileSync(join(music, name), bytes);
  return music;
}

/** Drops files on the window, as from the desktop. */
const drop = (page: Page) =>
  page.evaluate(
    (files) => {
      // Arguments to `evaluate` are serialised, so each file travels as base64 and becomes a File
      // here. `atob` gives one character per byte, and its char code is that byte.
      const dataTransfer = new DataTransfer();
      for (const [name, bytes] of files)
        dataTransfer.items.add(
          new File([Uint8Array.from(atob(bytes), (c) => c.charCodeAt(0))], name),
        );
      for (const type of ['dragenter', 'dragover', 'drop'])
        document.body.dispatchEvent(
          new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }),
        );
    },
    Object.entries(files).map(([name, bytes]) => [name, bytes.toString('base64')] as const),
  );

test('a folder of music comes in once, however often it is brought', async () => {
  const { page } = await openApp({ path: '/#/library' });
  // The wait begins before the click, because a chooser that opens with nobody waiting would be
  // missed.
  const picking = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'A whole folder' }).click();
  await (await picking).setFiles(folder());

  // A locator is looked up anew at each use, so this one finds the newest toast again after the
  // drop.
  const toast = page.locator('.qn-toast').last();
  await expect.poll(() => toast.innerText()).toContain('Added 3 songs');
  // Four songs were picked, and the copy has the title and track number of the first: 3 added, 1
  // already there.
  expect(await toast.innerText()).toContain('1 already in your library · 1 playlist added');
  const songs = page.getByRole('list', { name: 'Songs', exact: true }).getByRole('listitem');
  await expect.poll(() => songs.count()).toBe(3);

  await drop(page);
  await expect.poll(() => toast.innerText()).toContain('Nothing new to add');
  expect(await songs.count()).toBe(3);

  await page.getByRole('tab', { name: 'Playlists' }).click();
  await page.getByRole('link', { name: 'Playlist Evening' }).first().click();
  const entries = page.getByRole('list', { name: 'Songs in Evening' }).getByRole('listitem');
  await expect.poll(() => entries.count()).toBe(2);
  // The playlist names Buoys (track 3) before Low Tide (track 1), so this holds only if the file's
  // order is kept.
  expect(await entries.first().innerText()).toContain('Buoys');
  // One picture for all three.
  const covers = await page.evaluate(async () => {
    // Without a version number the database opens as it is. The handlers are set in the same turn
    // as the requests, before their events can fire.
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    const ids = open.result.transaction('blobs').objectStore('blobs').getAllKeys();
    await new Promise((resolve) => (ids.onsuccess = resolve));
    return ids.result.filter((id) => `${id}`.startsWith('art-')).length;
  });
  expect(covers).toBe(1);
});

test('a playlist file that holds nothing keeps the next one from nothing', async () => {
  const { page } = await openApp({ path: '/#/library' });
  const picking = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'A playlist file' }).click();
  const file = (name: string, text: string) => ({
    ...{ name, mimeType: 'audio/x-mpegurl', buffer: Buffer.from(text) },
  });
  await (await picking).setFiles([
    file('Nothing.m3u', '#EXTM3U\n'),
    file('Radio.m3u', '#EXTINF:-1,Harbour FM\nhttp://radio.test:80/live\nLost.mp3\n'),
  ]);
  const toasts = () => page.locator('.qn-toast').allInnerTexts();
  await expect.poll(async () => (await toasts()).join()).toContain('Imported Radio');
  // Relies on the toasts standing in the order of the files, the empty playlist first.
  const [failed, imported] = await toasts();
  expect(failed).toContain('No songs found in this playlist file');
  expect(imported).toContain('1 song matched · 1 not in your library');
  await page.getByRole('button', { name: 'View' }).click();
  await page.getByRole('heading', { name: 'Radio' }).waitFor();
});
