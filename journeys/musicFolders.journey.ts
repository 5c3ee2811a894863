/*
 * Adds music folders to the library and then changes the files beneath it. The first test goes
 * through the browser's folder picker, with real files written to the page's private file system.
 * The second uses the bench desktop, whose list of files can be swapped from within the page. Both
 * import first, then move, drop or hide files and check which songs the library keeps.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BenchDesktop } from '../bench/page/desktop';
import { onDesktop } from '../bench/shells';
import { mp3, wav } from '../bench/songs';
import { openApp } from './open';

/** Puts files into the folder that the browser's picker hands out here. */
const writeFiles = (page: Page, files: Record<string, Uint8Array>) =>
  page.evaluate(
    async (files) => {
      const root = await navigator.storage.getDirectory();
      let music = await root.getDirectoryHandle('Music', { create: true });
      const top = music;
      for (const { path, text } of files) {
        // The loop below walks down into folders, so each file has to start from the top again.
        // Otherwise B/copy.mp3 would end up inside A.
        music = top;
        const parts = path.split('/');
        // For "A/two.mp3" this takes "two.mp3" off the end and leaves "A" as the one folder to
        // walk into.
        const name = parts.pop() ?? '';
        for (const part of parts) music = await music.getDirectoryHandle(part, { create: true });
        const file = await (await music.getFileHandle(name, { create: true })).createWritable();
        // The bytes cross into the page as base64 text, and atob gives back one character for each
        // byte.
        await file.write(Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)));
        // What was written reaches the file on closing, not before.
        await file.close();
      }
    },
    Object.entries(files).map(([path, bytes]) => ({
      path,
      text: Buffer.from(bytes).toString('base64'),
    })),
  );

const remove = (page: Page, folder: string) =>
  page.evaluate(async (folder) => {
    const root = await navigator.storage.getDirectory();
    // The folder still has files in it, and without recursive the removal would fail.
    await (await root.getDirectoryHandle('Music')).removeEntry(folder, { recursive: true });
  }, folder);

const seconds = 40;
/**
 * Kept as one value because the same bytes are written to A, B and later C, which makes them one
 * song under three paths.
 */
const two = mp3({ title: 'Two', artist: 'Dusk', album: 'Coast' }, seconds);

test('a folder of the computer plays from where it is, and a moved song keeps its like', async () => {
  const { page, errors } = await openApp({
    path: '/#/library',
    before: (page) =>
      page.addInitScript(() => {
        // A native picker is out of a test's reach, so this takes its place before the app's
        // scripts run. It doesn't create the folder, so writeFiles has to come before the button
        // is pressed.
        Object.assign(window, {
          showDirectoryPicker: async () =>
            (await navigator.storage.getDirectory()).getDirectoryHandle('Music'),
        });
      }),
  });
  await writeFiles(page, {
    'A/one.mp3': mp3({ title: 'One', artist: 'Dusk', album: 'Coast' }, seconds),
    'A/two.mp3': two,
    'A/short.wav': wav({ seconds: 20 }),
    'B/copy.mp3': two,
    'Podcasts/x.mp3': mp3({ title: 'Talk', artist: 'Vale', album: 'News' }, seconds),
    '.trash/y.mp3': mp3({ title: 'Gone', artist: 'Vale', album: 'Old' }, seconds),
  });
  const openFolders = async () => {
    await page.getByRole('button', { name: 'Add music', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Add a music folder' }).click();
  };
  await openFolders();
  await page.getByRole('button', { name: 'Choose a folder' }).click();
  // Six files were written. Podcasts and .trash are passed over, which leaves three in A and one
  // in B. Of these four, the copy of Two and the sound of 20 seconds are skipped, so two songs are
  // added.
  await page.getByText('Found 4 songs in 2 folders').waitFor();
  await page.getByRole('button', { name: 'Add 4 songs' }).click();
  await page.getByText('Added 2 songs').waitFor();
  await page.getByText('2 skipped (already in your library or too short)').waitFor();

  await openFolders();
  await page.getByRole('button', { name: 'Done' }).click();
  const row = page.getByRole('listitem').filter({ hasText: 'Two' });
  await row.hover();
  await row.getByRole('button', { name: 'Like Two' }).click();
  await row.getByRole('button', { name: 'Unlike Two' }).waitFor();

  // The path the song was added from is gone, while its bytes are still in B and now in C as well.
  // The like must stay with the song, and playing it shows that a file is found again.
  await remove(page, 'A');
  await writeFiles(page, { 'C/two.mp3': two });
  await openFolders();
  await page.getByRole('button', { name: 'Update library' }).click();
  await page.getByText('Your library is up to date').waitFor();
  await row.getByRole('button', { name: 'Unlike Two' }).waitFor();
  await row.getByRole('button', { name: /^Play Two/ }).click();
  await page.getByRole('button', { name: /^Pause/ }).waitFor();
  expect(errors).toEqual([]);
});

/**
 * Exists in the page and not in the test's own process, so it can be used just inside functions
 * that are handed to the page.
 */
declare const benchDesktop: BenchDesktop;

test('songs that are gone from a drive stay until the listener says so, and those that are back stay anyway', async () => {
  const folder = { id: 'music', path: '/mnt/drive' };
  // The number in the title makes each file differ, so that none of the hundred is skipped as a
  // copy.
  const file = (n: number) => mp3({ title: `Song ${n}`, artist: 'Dusk', album: 'Coast' }, seconds);
  const songs = Array.from({ length: 100 }, (_, n) => ({ rel: `${n}.mp3`, bytes: file(n) }));
  const files = songs.map(({ rel, bytes }) => ({
    ...{ folder: folder.id, rel, size: bytes.length, modifiedAt: 1 },
  }));
  // The key joins the folder's id and the relative path, as in "music/0.mp3".
  const contents = Object.fromEntries(songs.map(({ rel, bytes }) => [`music/${rel}`, bytes]));
  const { page, errors } = await openApp({
    path: '/#/library',
    before: (_, context) => onDesktop(context, { folders: [folder], files, contents }),
  });
  await page.getByRole('button', { name: 'Add music', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Add a music folder' }).click();
  await page.getByRole('button', { name: 'Add 100 songs' }).click();
  await page.getByText('Added 100 songs').waitFor();

  // Runs at the next load and cuts the list from index 70 on, so 70 files stay and 30 are missing
  // after the reload.
  await page.addInitScript(() => void benchDesktop.music.files.splice(70));
  await page.reload();
  await page.getByText('30 songs were not found in your music folders').waitFor();
  // The files return after the notice was shown but before it is acted on. Removing the 30 songs
  // must then cost nothing: the count below is still 100 of 100.
  await page.evaluate((files) => {
    benchDesktop.music.files = files;
  }, files);
  await page.getByRole('button', { name: 'Review' }).click();
  await page.getByRole('button', { name: 'Remove 30 songs' }).click();
  const drive = page.getByRole('list', { name: 'Your music folders' }).getByRole('listitem');
  await drive.getByText('100 song files found · 100 in your library').waitFor();

  await page.evaluate(() => {
    // An empty list alone would look like a hundred lost songs. The problem named for the folder
    // tells the app that it can't be read, and the songs stay.
    benchDesktop.music.files = [];
    benchDesktop.music.problems = [{ folder: 'music' }];
  });
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Add music', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Add a music folder' }).click();
  await drive.getByText('Not reachable right now. Its songs stay in your library.').waitFor();
  expect(errors).toEqual([]);
});
