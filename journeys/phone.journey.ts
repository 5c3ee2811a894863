/*
 * Runs the app in a bench phone shell and follows the back button from an inner page out to the
 * home screen. `back` sends the button's event, and `calls` reads which native methods the app has
 * called.
 */
import { expect, test } from 'vitest';
import type { BenchPhone } from '../bench/page/phone';
import { inPhone } from '../bench/shells';
import { openApp } from './open';

declare const benchPhone: BenchPhone;

test('the phone’s back button closes sheets, goes back, goes home, then puts the app away', async () => {
  const { page } = await openApp({
    view: 'narrow',
    path: '/#/library',
    before: (_, context) => inPhone(context),
  });
  const calls = (method: string) =>
    page.evaluate((name) => benchPhone.calls.filter((call) => call.method === name), method);
  const back = () => page.evaluate(() => benchPhone.emit('App', 'backButton', {}));
  await page.waitForFunction(() => benchPhone.calls.some(({ method }) => method === 'hide'));
  // The last call counts, since the style may be set more than once.
  expect((await calls('setStyle')).at(-1)?.options).toEqual({ style: 'DARK' });

  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('link', { name: /^Appearance/ }).click();
  await page.getByRole('tab', { name: 'Light' }).click();
  await page.locator('html[data-theme="light"]').waitFor();
  expect((await calls('setStyle')).at(-1)?.options).toEqual({ style: 'LIGHT' });
  await back();
  await page.waitForFunction(() => location.hash === '#/settings');
  await back();
  // The visit began at the library, yet going back from Settings leads home. Only the next press
  // puts the app away.
  await page.waitForFunction(() => location.hash === '#/');
  expect(await calls('minimizeApp')).toEqual([]);
  await back();
  expect(await calls('minimizeApp')).toHaveLength(1);

  await page.evaluate(() => {
    location.hash = '#/now-playing';
  });
  const sheet = page.getByRole('dialog', { name: 'Now Playing' });
  await sheet.waitFor();
  await back();
  await sheet.waitFor({ state: 'detached' });
  // The count includes the earlier call, so still 1 means that this press was spent on the sheet.
  expect(await calls('minimizeApp')).toHaveLength(1);
});
