import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { AccountServer } from '../bench/account';
import { login, signedIn } from './account';
import { accountServer, openApp } from './open';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

const synced = (server: AccountServer) =>
  server.synced.of(server.users.byEmail(login.email)?.id ?? '');

const nova = { id: 'nova', name: 'Nova', tagline: 'Late and loud', brainId: null };

/** As when the listener comes back to the tab. */
const comeBack = (page: Page) =>
  page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));

test('a second device has the hosts of the first, and each has the other’s changes', async () => {
  const server = await accountServer();
  const a = await signedIn(server, { records: { hosts: [nova] } });
  await expect.poll(() => synced(server).rev).toBeGreaterThan(0);

  const b = await openApp({ origin: server.url, fresh: true });
  await press(b.page, 'I have an account');
  await press(b.page, 'Sign in with email');
  await b.page.getByLabel('Email').fill(login.email);
  await b.page.getByLabel('Password').fill(login.password);
  await b.page.keyboard.press('Enter');
  await b.page.waitForFunction(() => location.hash === '#/');
  await b.page.goto(`${server.url}/#/hosts/nova`);
  const name = b.page.getByLabel('Name', { exact: true });
  await expect.poll(() => name.inputValue()).toBe('Nova');
  await name.fill('Nora');
  await press(b.page, 'Save');
  await expect.poll(() => JSON.stringify(synced(server).doc)).toContain('Nora');

  await a.page.goto(`${server.url}/#/hosts`);
  await comeBack(a.page);
  await a.page.getByText('Nora').first().waitFor({ timeout: 3000 });
  expect([...a.errors, ...b.errors]).toEqual([]);
});
