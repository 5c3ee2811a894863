/*
 * Carries a library from one browser to another by way of an exported backup file. The first app
 * takes in two songs and exports them; the second is given a cut file, which must change nothing,
 * and then the whole one. stored takes a snapshot of a device's database, and comparing snapshots
 * is how both imports are judged. The brain's key must stay out of the file.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { mp3, wav } from '../bench/songs';
import { level } from '../bench/sound';
import { type OpenApp, openApp } from './open';

const cover = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
);

const songs = [
  { name: 'Low Tide.mp3', buffer: mp3({ title: 'Low Tide', artist: 'Harbour Lights', cover }, 9) },
  // Longer than the pieces in which a backup is read.
  { name: 'Anchor Street.wav', buffer: wav({ seconds: 40 }, { title: 'Anchor Street', cover }) },
];

const brain = { id: 'own', name: 'Own', kind: 'openai', preset: '', model: 'm' };
const records = {
  brains: [{ ...brain, transport: 'device', apiKey: 'sk-test-1' }],
  hosts: [{ id: 'nova', name: 'Nova' }],
};

async function choose(page: Page, button: string, files: typeof songs): Promise<void> {
  // Waited for before the click, or the chooser could open unseen.
  const picking = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: button }).click();
  // A neutral type gives the app no hint of what each file is.
  const given = files.map((file) => ({ ...file, mimeType: 'application/octet-stream' }));
  await (await picking).setFiles(given);
}

/** What is stored, each song and cover by a hash of its bytes. */
const stored = ({ page }: OpenApp) =>
  page.evaluate(async () => {
    // Wraps a request as it is made, before its success event can fire.
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    const db = await answer(indexedDB.open('tembrel'));
    const all = (table: string) => answer(db.transaction(table).objectStore(table).getAll());
    const files: Record<string, string> = {};
    for (const { id, blob } of await all('blobs')) {
      const hash = await crypto.subtle.digest('SHA-256', await blob.arrayBuffer());
      // The hash bytes joined by commas, since a Blob cannot be handed out of the page as it is.
      files[id] = `${new Uint8Array(hash)}`;
    }
    const hosts = (await all('hosts')).map(({ name }) => name).sort();
    const tracks = (await all('tracks')).map(({ title }) => title).sort();
    // An open connection could hold up the app when it upgrades or deletes the database.
    db.close();
    return { files, hosts, tracks };
  });

// Two apps, one after the other, and a reload.
test('a backup brings songs, covers and hosts to another device', {
  timeout: 180_000,
}, async () => {
  const home = await openApp({ path: '/#/library', records });
  await choose(home.page, 'Songs from this device', songs);
  await expect.poll(async () => (await stored(home)).tracks).toEqual(['Anchor Street', 'Low Tide']);

  await home.page.goto(`${new URL(home.page.url()).origin}/#/settings/data`);
  await home.page.getByRole('switch', { name: 'Include song files' }).click();
  const saving = home.page.waitForEvent('download');
  await home.page.getByRole('button', { name: 'Export backup' }).click();
  const download = await saving;
  const buffer = await readFile(await download.path());
  expect(buffer.includes('sk-test')).toBe(false);

  const away = await openApp({ path: '/#/settings/data' });
  const before = await stored(away);
  const { page } = away;
  // Cut at the last line end before the middle, so each remaining line is whole and just the rest
  // is gone.
  const cut = buffer.subarray(0, buffer.lastIndexOf('\n', buffer.length / 2));
  await choose(page, 'Import backup', [{ name: 'cut.json', buffer: cut }]);
  const sheet = page.getByRole('dialog', { name: 'Replace this device’s data?' });
  await sheet.getByRole('button', { name: 'Import' }).click();
  await expect.poll(() => page.locator('.qn-toast').last().innerText()).toContain('is damaged');
  expect(await stored(away)).toEqual(before);
  // The sheet is still open after the failure.
  await sheet.getByRole('button', { name: 'Cancel' }).click();

  await choose(page, 'Import backup', [{ name: download.suggestedFilename(), buffer }]);
  // A good import reloads the page, so the wait is set up before the click.
  const anew = page.waitForEvent('load');
  await sheet.getByRole('button', { name: 'Import' }).click();
  await anew;
  // Hashes too must match, so songs and covers arrived byte for byte.
  expect(await stored(away)).toEqual(await stored(home));
  expect((await stored(away)).hosts).toContain('Nova');

  await page.goto(`${new URL(page.url()).origin}/#/library`);
  await page.getByRole('button', { name: 'Play Low Tide' }).first().click();
  await expect.poll(async () => level(await away.heard())).toBeGreaterThan(0);
  expect([...home.errors, ...away.errors]).toEqual([]);
});
