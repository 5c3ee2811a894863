/*
 * Adds a speech-to-text engine in the settings and tries it out against a model server with a
 * fixed answer. The trial runs three times: with speech, with silence, and cut short by Escape.
 * After the spoken trial and after Escape the microphone has to be let go.
 */
import { expect, test } from 'vitest';
import { liveMicrophones, say } from '../bench/speak';
import { modelServer, openApp } from './open';

test('a speech engine hears a sentence before a call depends on it', async () => {
  const server = await modelServer();
  server.hears('testing one two');
  const { page, errors } = await openApp({ path: '/#/settings/speech' });
  await page.getByRole('button', { name: 'Add a speech-to-text engine' }).click();
  await page.getByRole('button', { name: /^Other server/ }).click();
  await page.getByLabel('Name').fill('Den');
  await page.getByLabel('Server address').fill(`${server.url}/v1`);
  // Hides the imported test within this function. The locator looks anew at each use, so it also
  // works once the engine is opened again.
  const test = page.getByRole('button', { name: 'Test' });
  const start = async () => {
    await test.click();
    await page.getByText('Say a few words...').waitFor();
    // One live microphone shows that it really listens, and that no earlier trial still holds one.
    await expect.poll(() => liveMicrophones(page)).toBe(1);
  };

  await start();
  await say(page);
  await page.getByText(/^Heard “testing one two” in \d+\.\d s\.$/).waitFor();
  expect(await liveMicrophones(page)).toBe(0);

  // Nothing is said this time, so Done ends the trial empty.
  await start();
  await page.getByRole('button', { name: 'Done' }).click();
  await page.getByText('Nothing heard. Tap Test and say a few words.').waitFor();

  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Den saved').waitFor();
  await page.getByLabel('On this device listen with').selectOption({ label: 'Den' });
  await page.getByRole('button', { name: /^Den whisper-1 · self-hosted/ }).click();
  await start();
  await page.keyboard.press('Escape');
  await expect.poll(() => liveMicrophones(page)).toBe(0);
  await page.getByRole('button', { name: /^Den/ }).click();
  // The engine must be open again before the check for a leftover prompt means anything.
  await test.waitFor();
  expect(await page.getByRole('status').allTextContents()).not.toContain('Say a few words...');
  expect(errors).toEqual([]);
});
