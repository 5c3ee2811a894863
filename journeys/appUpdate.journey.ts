/*
 * Plays an update through the desktop app's notice with a simulated shell: the offer comes from
 * onDesktop, and the test emits each install state itself. It goes through progress, a failure
 * that can be retried, putting the update off, and a manual check.
 */
import { expect, test } from 'vitest';
import type { BenchDesktop } from '../bench/page/desktop';
import { onDesktop } from '../bench/shells';
import { openApp } from './open';

declare const benchDesktop: BenchDesktop;

test('the desktop app tells of an update, shows how far it is, and lets it wait', async () => {
  const update = { version: '0.2.0', versionCode: 30, install: 'deb', size: 90_000_000 };
  const { page, errors } = await openApp({
    path: '/#/settings/desktop',
    before: (_, context) => onDesktop(context, { update }),
  });
  const notice = page.getByRole('status', { name: 'A new version is ready' });
  await notice.getByRole('button', { name: 'Update now' }).click();
  const install = (state: object) =>
    page.evaluate((state) => benchDesktop.emit('install', state), state);
  // Just the bytes received are told; 45 of the offered 90 million make the 50%.
  await install({ phase: 'downloading', version: '0.2.0', received: 45_000_000 });
  await expect.poll(() => notice.innerText()).toContain('Downloading: 50%');
  await install({ phase: 'failed', message: 'The disk is full.' });
  await notice.getByRole('alert').filter({ hasText: 'The disk is full.' }).waitFor();
  // A failure must leave the button usable, not stuck in the downloading state.
  expect(await notice.getByRole('button', { name: 'Try again' }).isEnabled()).toBe(true);

  await notice.getByRole('button', { name: 'Later' }).click();
  await notice.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Check for updates' }).click();
  await page.getByText('You have the latest version (0.1.26).').waitFor();
  expect(errors).toEqual([]);
});
