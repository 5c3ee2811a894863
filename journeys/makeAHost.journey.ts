/*
 * Fills the host form from a description in two ways. The first test gives the app no brain, so
 * the form is filled offline, and the host is then heard, saved, opened again and deleted. The
 * second gives it a model server whose reply breaks the form's limits, and checks what is left of
 * each value.
 */
import { expect, test } from 'vitest';
import { brainAt } from '../bench/brains';
import { notFound, watchForNotFound } from './notFound';
import { modelServer, openApp } from './open';

test('a host comes from a description, says hello and goes again', async () => {
  const { page, spoken } = await openApp({ path: '/#/hosts', before: watchForNotFound });
  await page.getByRole('button', { name: 'New host' }).first().click();
  await page.getByLabel('Describe your host').fill('Funny host called jazz');
  await page.getByRole('button', { name: 'Fill in for me' }).click();
  await page.getByText('Filled in offline from the closest personality.').waitFor();
  expect(await page.getByLabel('Name').inputValue()).toBe('Jazz');

  await page.getByRole('button', { name: 'Say something' }).click();
  // The list is fetched anew at each poll and may still be empty, which the question mark allows
  // for.
  await expect.poll(async () => (await spoken())[0]?.text).toContain('Jazz');
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.poll(async () => (await spoken())[0]?.end).toBe('canceled');

  await page.getByRole('button', { name: 'Create host' }).click();
  await page.getByText('Jazz is ready for the mic').waitFor();
  await page.getByRole('button', { name: 'Delete host' }).waitFor();
  // Once saved, the host has an address of its own. The delete button is waited for first, so that
  // the form has had time to change over.
  expect(await page.evaluate(() => location.hash)).not.toContain('new');
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: /^Jazz/ }).click();

  // The listener has to be in place before the click. Without one, Playwright dismisses a dialog
  // by itself, and the host would stay.
  page.once('dialog', (dialog) => {
    expect(dialog.message()).toBe('Delete Jazz? They will leave every station.');
    void dialog.accept();
  });
  await page.getByRole('button', { name: 'Delete host' }).click();
  await page.getByRole('heading', { name: 'Hosts' }).waitFor();
  expect(await page.getByRole('button', { name: /^Jazz/ }).count()).toBe(0);
  expect(await notFound(page)).toEqual([]);
});

test('a brain’s reply fills the form within its limits', async () => {
  const server = await modelServer();
  const { page } = await openApp({
    path: '/#/hosts/new',
    records: { brains: [brainAt(server.url)] },
  });
  const name = 'Bartholomew of the Eastern Marshes';
  const topics = ['reeds', 'rain', 'herons', 'boats', 'moss', 'frogs'];
  // The JSON comes after a word of chat, with a name of 34 characters, an energy of 11 and six
  // topics.
  server.next(`Sure! ${JSON.stringify({ name, energy: 11, humor: 1, topics, emoji: '🐸' })}`);
  await page.getByLabel('Describe your host').fill('A frog who reads the weather');
  await page.getByRole('button', { name: 'Fill in for me' }).click();
  await page.getByText('Filled in by Bench. Tweak anything below.').waitFor();

  expect(server.chats[0]?.last).toContain('A frog who reads the weather');
  // The first 24 characters give "Bartholomew of the Easte", cut in the middle of a word.
  expect(await page.getByLabel('Name').inputValue()).toBe(name.slice(0, 24).trim());
  expect(await page.getByRole('slider', { name: 'Humor' }).getAttribute('aria-valuetext')).toBe(
    'Earnest',
  );
  // The 11 must have been brought down to the slider's range, as anything from 6 up fails here.
  expect(Number(await page.getByRole('slider', { name: 'Energy' }).inputValue())).toBeLessThan(6);
  await page.getByText('moss').waitFor();
  // The fifth topic is kept and the sixth dropped. Counting doesn't wait, so moss is awaited
  // first; otherwise a form not yet filled would also count 0.
  expect(await page.getByText('frogs').count()).toBe(0);
  await page
    .getByRole('img', { name: /^Bartholomew/ })
    .first()
    .getByText('🐸')
    .waitFor();
});
