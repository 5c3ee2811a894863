/*
 * Drives the settings pages in a browser to prove that typed words are not lost. The first journey
 * fills the profile and leaves by reload and by hash change without waiting for a save, then reads
 * the stored record. The second edits a memory card through a refused text and a deletion in
 * another tab.
 */
import { expect, test } from 'vitest';
import { readRecords } from '../bench/records';
import { openApp } from './open';

test('what the listener tells the hosts is kept, also when the page is left at once', async () => {
  const { page } = await openApp({ path: '/#/settings/about-me' });
  // Months count from 0, so this is March 3 at 20:00, five days before the birthday's next March
  // 8.
  await page.clock.setFixedTime(new Date(2026, 2, 3, 20));
  await page.getByLabel('What', { exact: true }).fill('Ada’s birthday');
  await page.getByLabel('Date', { exact: true }).fill('2020-03-08');
  await page.getByRole('button', { name: 'Add event' }).click();
  // Evening in America: the day must not slip.
  await page.getByText('March 8 · every year · in 5 days').waitFor();

  // Each word is typed before the one before it is saved.
  const profile = async () => (await readRecords(page, 'profile'))[0];
  await page.getByLabel('Things you love').pressSequentially('chess,tea,jazz,');
  await expect.poll(profile).toMatchObject({ interests: ['chess', 'tea', 'jazz'] });
  await page.getByLabel('Name', { exact: true }).fill('Robin Hale');
  // No wait for the name to be stored: the reload comes straight after the typing.
  await page.reload();
  await page.getByLabel('A little about you').fill('Two cats');
  await page.evaluate(() => {
    location.hash = '#/hosts';
  });
  // One record must hold both fields, so the later save may not put back an older name.
  await expect.poll(profile).toMatchObject({ name: 'Robin Hale', about: 'Two cats' });
});

test('words typed into a memory card stay when they are refused or the card is forgotten', async () => {
  const { page, context } = await openApp({ path: '/#/settings/memory' });
  await page.getByRole('button', { name: 'Add your own' }).click();
  const field = page.getByLabel('Something your hosts should remember');
  await field.fill('I train for a half marathon');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByText(/half marathon/).waitFor();

  await page.getByRole('button', { name: /^Edit: / }).click();
  const text = page.getByRole('textbox', { name: 'What your hosts remember' });
  await text.fill('My password is hunter2-9931');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Passwords, codes, numbers and addresses are never kept.').waitFor();
  expect(await text.inputValue()).toBe('My password is hunter2-9931');

  await text.fill('I train for a marathon');
  // A page of the same context shares its storage, so the card open in the first page loses its
  // record.
  const second = await context.newPage();
  await second.goto(page.url());
  await second.getByRole('button', { name: /^Delete: / }).click();
  await second.getByText('Nothing yet', { exact: true }).waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await text.waitFor({ state: 'detached' });
  await page.getByText(/train for a marathon/).waitFor();
});
