/*
 * Two tests walk through the welcome steps, one to the end and one out of them by Back and Skip.
 * The first follows what is entered, a name and a choice of hosts, until Home shows it. The second
 * runs in a simulated phone shell, whose back button is an event sent through benchPhone, and
 * reloads at the end to see that the skipped setup stays skipped.
 */
import { expect, test } from 'vitest';
import type { BenchPhone } from '../bench/page/phone';
import { inPhone } from '../bench/shells';
import { openApp } from './open';

/**
 * It exists in the page alone, so it may be used just inside callbacks given to page.evaluate.
 */
declare const benchPhone: BenchPhone;

test('a new listener says who they are, picks hosts and music, and lands where a thing is left to do', async () => {
  const { page } = await openApp({
    fresh: true,
    records: { profile: [{ id: 'me', name: 'Ada' }] },
  });
  const press = (name: string) => page.getByRole('button', { name }).click();
  const heading = (name: string) => page.getByRole('heading', { name }).waitFor();
  await press('Get started');
  const name = page.getByLabel('Your name');
  expect(await name.inputValue()).toBe('Ada');
  // Emptied, it stays empty: the old name must not come back under the next key.
  await name.fill('');
  expect(await name.inputValue()).toBe('');
  await page.keyboard.type('Sam');
  await page.keyboard.press('Enter');

  await heading('Pick your hosts');
  // Maya and Jules start out chosen. Maya goes, Jules as the last one can't, and Rex joins, which
  // leaves Jules and Rex with Jules in the lead.
  await press('Maya');
  // Someone must be on the mic.
  await press('Jules');
  await press('Rex');
  await page.getByRole('button', { name: 'Jules Lead', pressed: true }).waitFor();
  await press('Next');
  // Forced, the check skips Playwright's tests of whether the radio can be seen and reached.
  await page.getByRole('radio', { name: 'A music service' }).check({ force: true });
  await press('Next');
  await page.getByRole('radio', { name: 'A cloud AI' }).check({ force: true });
  await press('Next');

  await heading('You are on air, Sam');
  await press('Add your AI key');
  await page.waitForURL('**/#/settings/brains');
  await page.getByRole('link', { name: 'Home' }).first().click();
  // A name given as a string matches a part, so this holds whatever greeting comes before the
  // name.
  await heading(', Sam');
  await page.getByText('Jules & Rex on the mic').waitFor();
});

test('on a phone Back goes step by step; who skips the setup comes Home, and is not asked again', async () => {
  const { page } = await openApp({
    fresh: true,
    view: 'narrow',
    path: '/#/welcome?step=3',
    before: (_, context) => inPhone(context),
  });
  const back = () => page.evaluate(() => benchPhone.emit('App', 'backButton', {}));
  const minimized = () =>
    page.evaluate(() => benchPhone.calls.some(({ method }) => method === 'minimizeApp'));
  await page.getByRole('radio', { name: 'Any music app' }).waitFor({ state: 'attached' });
  for (const title of ['Pick your hosts', 'What should your hosts call you?', 'Your own radio']) {
    await back();
    await page.getByRole('heading', { name: title }).waitFor();
  }
  expect(await minimized()).toBe(false);
  // Three steps back have led to the first page. There is nowhere left to go, so the fourth
  // minimizes the app.
  await back();
  expect(await minimized()).toBe(true);

  await page.getByRole('button', { name: 'Skip setup' }).click();
  const home = page.getByText('Maya & Jules on the mic');
  await home.waitFor();
  await page.reload();
  await home.waitFor();
  expect(new URL(page.url()).hash).toBe('#/');
});
