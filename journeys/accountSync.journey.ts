/*
 * Runs browsers against a bench account server and checks what their sync leaves on each side. A
 * journey gives a device records through signedIn, lets them reach the server, then brings in a
 * second device, a changed key, an outage or an encryption key. comeBack plays the listener's
 * return to the tab, which prompts a sync, and synced reads the server's copy directly. Syncing
 * runs in the background, so its results are polled for.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { AccountServer } from '../bench/account';
import { readRecords, writeRecords } from '../bench/records';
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
  // The first device must have uploaded before the second signs in, or there would be nothing to
  // fetch.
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

/**
 * Streams with distinct ids from 'stream-0' on, so counts and leftovers can be told by id; they
 * need no audio bytes.
 */
const streams = (count: number): object[] =>
  Array.from({ length: count }, (_, i) => ({
    id: `stream-${i}`,
    source: 'stream',
    ref: `https://radio.example/${i}`,
    title: `Harbor Radio ${i}`,
    artist: '',
    album: '',
    durationMs: 0,
    playCount: 0,
    addedAt: i,
  }));

const playlist = { id: 'mix', name: 'Night drive', source: 'local', trackIds: ['stream-1'] };

const brain = {
  id: 'mind',
  name: 'Mind',
  kind: 'openai',
  preset: 'openai',
  model: 'm',
  transport: 'server',
  apiKey: 'sk-test-1',
};

test('a key goes into the server’s own store, once, and nowhere else; a change on the way is kept', async () => {
  const server = await accountServer();
  const a = await signedIn(server, { records: { brains: [brain] } });
  // Bodies of the calls that store a secret, in order, so a key sent twice would show as an extra
  // entry.
  const handedOver = () => server.callsTo('PUT /api/secrets/:reference').map(({ json }) => json);
  await expect.poll(handedOver).toEqual([{ value: 'sk-test-1' }]);
  await expect.poll(() => synced(server).rev).toBeGreaterThan(0);
  const stored = async () => (await readRecords(a.page, 'brains'))[0];
  await expect.poll(stored).toMatchObject({ secretRef: 'brain:mind' });
  expect(await stored()).not.toHaveProperty('apiKey');

  // The next sync answer takes 1.5 seconds. The record is rewritten 300 ms into it, so an answer
  // that knows nothing of the new key must not overwrite it.
  server.order('GET /api/sync', { delayMs: 1500, times: 1 });
  await comeBack(a.page);
  await a.page.waitForTimeout(300);
  await writeRecords(a.page, {
    brains: [{ ...brain, apiKey: 'sk-test-2', updatedAt: Date.now() }],
  });
  await comeBack(a.page);
  await expect.poll(handedOver).toEqual([{ value: 'sk-test-1' }, { value: 'sk-test-2' }]);
  // Every call outside the secrets path, the sync writes included, must be free of the key.
  const others = server.calls.filter(({ path }) => !path.startsWith('/api/secrets'));
  expect(others.filter(({ body }) => body.includes('sk-test'))).toEqual([]);
});

test('a device with records of its own asks before it joins an account that has others', async () => {
  const server = await accountServer();
  const a = await signedIn(server, { records: { hosts: [nova], tracks: streams(3) } });
  await expect.poll(() => synced(server).items.size).toBe(3);
  await a.close();
  const before = JSON.stringify(synced(server).doc);

  // Two tracks that part ways on 'Keep only my account': the local one stays, while the stream
  // gives way to the account's three.
  const song = { ...streams(1)[0], id: 'file', source: 'local', ref: 'bytes', title: 'My file' };
  const { page, errors } = await signedIn(server, {
    records: {
      hosts: [{ id: 'own', name: 'Otto' }],
      tracks: [song, { ...song, id: 'other', source: 'stream', ref: 'https://other.example/' }],
    },
  });
  await page.getByText('Add the stations and hosts on this device to your account?').waitFor();
  await page.getByText('1 host: Otto').waitFor();
  // Until the question is answered nothing of this device may reach the account.
  expect(JSON.stringify(synced(server).doc)).toBe(before);
  await press(page, 'Keep only my account');
  const ids = async (table: string) => (await readRecords(page, table)).map(({ id }) => id).sort();
  await expect.poll(() => ids('tracks')).toEqual(['file', 'stream-0', 'stream-1', 'stream-2']);
  const hosts = await ids('hosts');
  expect(hosts).toContain('nova');
  expect(hosts).not.toContain('own');
  // Dropping this device's own records must not mark anything as deleted for the account.
  expect([...synced(server).items.values()].filter(({ deleted }) => deleted)).toEqual([]);
  expect(errors).toEqual([]);
});

test('while the server is away everything waits; what a full account does not take is asked about', async () => {
  const server = await accountServer();
  const { page, context } = await signedIn(server, { records: { tracks: streams(12) } });
  // 12 streams against room for 10 leave the 2 named in the notice.
  server.synced.of('user-1').max = 10;
  await page.goto(`${server.url}/#/settings/account`);
  await page
    .getByText('2 songs stay on this device only: your account holds 10 synced songs and lists.')
    .waitFor();

  const second = await context.newPage();
  await second.goto(`${server.url}/#/hosts`);
  await second.getByText('Maya').first().waitFor();
  // Gives the second tab time to finish its own first sync, so the count taken next is a steady
  // base.
  await second.waitForTimeout(1500);
  const writes = () => server.callsTo('PUT /api/sync').length;
  const written = writes();
  await server.stop();
  await writeRecords(page, { hosts: [{ ...nova, updatedAt: Date.now() }] });
  await comeBack(page);
  await page.getByText('Offline. Changes sync when the server is back.').waitFor();
  await server.start();
  // Two tabs are open, yet the change made offline may be written once, not once per tab.
  await expect.poll(writes, { timeout: 60_000 }).toBe(written + 1);
  await page.getByText(/^Synced just now/).waitFor();

  await press(page, 'Sign out');
  await page.getByText('Some changes are not in your account yet').waitFor();
  await press(page, 'Sign out anyway');
  // Signing out in one tab must reach the other.
  for (const tab of [page, second]) await tab.getByText('Signed out', { exact: true }).waitFor();
  expect(await readRecords(page, 'tracks')).toEqual([]);
  // Time for a late write to show: the tables emptied by signing out must not go to the server as
  // deletions.
  await page.waitForTimeout(2500);
  expect(writes()).toBe(written + 1);
  expect([...synced(server).items.values()].filter(({ deleted }) => deleted)).toEqual([]);
});

declare const __tembrel: {
  account: {
    setMusicKeyProvider(provider: () => object): Promise<void>;
  };
};

/** As Your devices will: the account's key, opened for the sync. */
const giveKey = (page: Page) =>
  page.evaluate(async () => {
    // Fixed bytes give both devices the same key, so the second can open what the first encrypted.
    const bytes = new Uint8Array(32).fill(5);
    const key = await crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, [
      'encrypt',
      'decrypt',
    ]);
    await __tembrel.account.setMusicKeyProvider(() => ({ keyId: 'k', key, deviceId: 'dev-a' }));
  });

test('with the account’s key nothing of songs and playlists stays readable on the server', async () => {
  const server = await accountServer();
  const a = await signedIn(server, { records: { tracks: streams(3), playlists: [playlist] } });
  const kept = () => {
    const { doc, items } = synced(server);
    return JSON.stringify([doc, [...items.values()].map(({ data }) => data)]);
  };
  // Seen readable first, so that their absence after giveKey means something.
  await expect.poll(kept).toContain('Harbor Radio 2');
  await expect.poll(kept).toContain('Night drive');
  await giveKey(a.page);
  await expect.poll(kept).not.toMatch(/Harbor Radio|Night drive|stream:/);

  const b = await signedIn(server);
  await b.page.goto(`${server.url}/#/settings/account`);
  await b.page.getByText(/Locked: connect this device/).waitFor();
  const names = async () => (await readRecords(b.page, 'playlists')).map(({ name }) => name);
  // Without the key the playlist is still there, under a placeholder name.
  expect(await names()).toEqual(['Locked playlist']);
  await giveKey(b.page);
  await expect.poll(names).toEqual(['Night drive']);
  await expect.poll(async () => (await readRecords(b.page, 'tracks')).length).toBe(3);
  // The second device has the key now and may have synced; the server's copy must still be
  // unreadable.
  expect(kept()).not.toMatch(/Harbor Radio|Night drive|stream:/);
});
