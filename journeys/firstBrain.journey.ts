/*
 * Two browser tests drive the brains settings page against a local model server, from adding a
 * brain to losing it again. Each one follows the page by its visible texts and then asks brainIds
 * what the hosts store in IndexedDB holds, so a change that is shown but not written fails. The
 * wait for a text comes before the read, because the read itself doesn't wait for the app to
 * finish saving.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { brainAt } from '../bench/brains';
import { modelServer, openApp } from './open';

/**
 * The order counts: brainIds answers in it, and the second test takes the first two as the hosts
 * that have a brain, which leaves Rex without.
 */
const hostIds = ['seed-host-maya', 'seed-host-jules', 'seed-host-rex'];

/** The brains of the three first hosts, as they are stored. */
const brainIds = (page: Page): Promise<(string | null)[]> =>
  page.evaluate(async (ids) => {
    // This helper has to live inside the callback, which runs in the page and can't reach anything
    // of this module but the ids passed to it.
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    // Opened without a version, the database comes as the app has made it, so the app must have
    // started before this runs.
    const db = await answer(indexedDB.open('tembrel'));
    const hosts = db.transaction('hosts').objectStore('hosts');
    // The reads are all asked for in one go, while the transaction is still active, and
    // Promise.all keeps the order of the ids.
    const stored = await Promise.all(ids.map((id) => answer(hosts.get(id))));
    db.close();
    return stored.map(({ brainId }) => brainId);
  }, hostIds);

test('the first brain is found, tried and given to every host, and can be taken back', async () => {
  const server = await modelServer();
  const { page } = await openApp({ path: '/#/settings/brains' });
  await page.getByText('No AI connected yet').waitFor();
  await page.getByRole('button', { name: 'Add a brain' }).click();
  await page.getByRole('button', { name: /^Ollama/ }).click();
  await page.getByLabel('Server address').fill(`${server.url}/v1`);

  // The preset's model isn't there, so the first one that is takes its place.
  await page.getByRole('button', { name: 'Load models' }).click();
  const model = page.getByRole('combobox', { name: 'Model' });
  await model.waitFor();
  const picked = await model.inputValue();
  expect(picked).toMatch(/^bench-/);

  server.next('Hello out there.');
  await page.getByRole('button', { name: 'Test' }).click();
  await page.getByText(/^Works\. Answered in \d+\.\d s\. “Hello out there\.”$/).waitFor();
  // Matching an array also compares its length: one chat has been asked for, and with the picked
  // model.
  expect(server.chats).toMatchObject([{ model: picked }]);

  // Some press everything twice: it is one brain all the same.
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await page.getByText('Ollama saved').waitFor();
  await page.getByText('Maya, Jules and Rex now think with it.').waitFor();
  // The keyboard goes on where it was before the sheet.
  await page.locator(':focus', { hasText: 'Add a brain' }).waitFor();
  await page
    .getByRole('button', { name: /^Ollama .* on your network · Maya, Jules, Rex$/ })
    .waitFor();
  // The id isn't known beforehand, so the first host's serves as the measure. It must be checked
  // first, as three nulls would be equal too.
  const [brain] = await brainIds(page);
  expect(brain).toBeTruthy();
  expect(await brainIds(page)).toEqual([brain, brain, brain]);

  await page.getByRole('button', { name: 'Undo' }).click();
  await page.getByText('Maya, Jules, Rex have no AI yet').waitFor();
  expect(await brainIds(page)).toEqual([null, null, null]);
});

test('a second brain changes no host, and a deleted one leaves its hosts without', async () => {
  const server = await modelServer();
  const { page } = await openApp({
    path: '/#/settings/brains',
    records: {
      brains: [brainAt(server.url)],
      hosts: hostIds.slice(0, 2).map((id) => ({ id, brainId: 'brain-bench' })),
    },
  });
  await page.getByText('Rex has no AI yet').waitFor();
  await page.getByRole('button', { name: 'Add a brain' }).click();
  await page.getByRole('button', { name: /^Groq/ }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Groq saved').waitFor();
  expect(await brainIds(page)).toEqual(['brain-bench', 'brain-bench', null]);

  await page.getByRole('button', { name: /^Bench/ }).click();
  // The dismissed question comes first: the second pass can press the button again just because
  // the brain is still there.
  for (const answer of ['dismiss', 'accept'] as const) {
    // The answer has to be in place before the click, since an open dialog holds up the page.
    // Being heard once, it can't answer the next pass as well.
    page.once('dialog', (dialog) => {
      expect(dialog.message()).toBe(
        'Maya, Jules use this brain and will read scripted lines until you pick another. Delete it?',
      );
      void dialog[answer]();
    });
    await page.getByRole('button', { name: 'Delete brain' }).click();
  }
  await page.getByText('Maya, Jules, Rex have no AI yet').waitFor();
  expect(await brainIds(page)).toEqual([null, null, null]);
});
