/*
 * Takes a listener through signing in, by password on the web and by provider link on the desktop.
 * Each test starts an account server of its own and points the app at it. The web test carries one
 * session through two tabs; the desktop test plays the part of the outside browser and hands the
 * link back to the shell.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BenchDesktop } from '../bench/page/desktop';
import { onDesktop } from '../bench/shells';
import { accountServer, openApp } from './open';

/**
 * Exists in the page only, so use it just inside functions that the page runs.
 */
declare const benchDesktop: BenchDesktop;

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function signInByPassword(page: Page, email: string, password: string): Promise<void> {
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
}

test('a listener makes an account, keeps it through a wrong server address, and signs out in all tabs', async () => {
  const server = await accountServer();
  const { page, context, errors } = await openApp({ origin: server.url, fresh: true });
  await press(page, 'I have an account');
  await press(page, 'Sign in with email');
  // No such account exists yet, so the same form has to refuse first. Only a name is typed after
  // this: the email and password are expected to carry over to the new account.
  await signInByPassword(page, 'ada@example.com', 'not yet known');
  await page.getByText('Wrong email or password.').waitFor();
  await press(page, 'New here? Create an account');
  await page.getByLabel('Your name').fill('Ada');
  await press(page, 'Create account');
  // Nobody has set up anything in this account: on with the welcome.
  await page.getByRole('heading', { name: 'What should your hosts call you?' }).waitFor();

  await page.goto(`${server.url}/#/settings/account`);
  // A tab of the same context shares its storage and cookies, so it is signed in without a form.
  const second = await context.newPage();
  await second.goto(`${server.url}/#/settings/account`);
  await second.getByText('Ways to sign in').waitFor();

  await press(page, 'Change server');
  await page.getByLabel('Server address').fill('localhost:9');
  await press(page, 'Connect');
  await page.getByText('No Tembrel server there').waitFor();
  // The failed address must not cost the session: 'Sign out' is still there to press.
  await press(page, 'Cancel');

  await press(page, 'Sign out');
  // The button was pressed in one tab only, and the second has to notice by itself.
  for (const tab of [page, second]) {
    await tab.getByText('Signed out', { exact: true }).waitFor();
    await tab.goto(`${server.url}/#/settings/account`);
    await tab.getByText('You are in local mode').waitFor();
  }
  expect(errors).toEqual([]);
});

test('on the computer a sign-in comes back by link, also after a reload, and counts once', async () => {
  const server = await accountServer();
  // Set before the app opens, so that it finds Google among the ways to sign in.
  server.facts.signIn = { google: true };
  const { page } = await openApp({
    path: '/#/sign-in',
    before: (_, context) => onDesktop(context, { defaultServer: server.url }),
  });
  await press(page, 'Continue with Google');
  // Waits until the app has asked the shell to open an address.
  const opened = await page.waitForFunction(() => benchDesktop.opened[0]);
  // The redirect leads to a tembrel: link, which fetch cannot follow, so it stops there and the
  // link is read from the header.
  const provider = await fetch((await opened.jsonValue()) ?? '', { redirect: 'manual' });
  const link = provider.headers.get('location') ?? '';
  expect(link).toMatch(/^tembrel:\/\/auth\?code=/);

  // The sign-in that was begun has to outlive the page that began it.
  await page.reload();
  await page.getByText('Continue with Google').waitFor();
  const fire = () => page.evaluate((link) => benchDesktop.emit('deepLink', link), link);
  await fire();
  await page.getByRole('heading', { name: 'You are signed in' }).waitFor();
  // The shell's own guard against repeats ends after three seconds.
  await page.waitForTimeout(3_100);
  await fire();
  // Leaves time for a second exchange to show up; counting at once could miss it.
  await page.waitForTimeout(300);
  expect(server.callsTo('POST /api/auth/exchange')).toHaveLength(1);
  await page.getByRole('heading', { name: 'You are signed in' }).waitFor();
});
