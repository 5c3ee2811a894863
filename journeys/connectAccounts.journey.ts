/*
 * Drives the connections page against a bench account server, from the listener's clicks to the
 * requests that reach the server. A test shapes the server first, through its facts, added answers
 * and orders that delay or replace a reply, and then opens the page already signed in. The web
 * tests carry the session in a cookie, while the desktop test puts it into the app's stored
 * records. Afterwards the tests compare what the page shows with the calls the server has noted,
 * so a request that must not happen counts as much as one that must.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { AccountServer } from '../bench/account';
import type { BenchDesktop } from '../bench/page/desktop';
import type { Records } from '../bench/records';
import { onDesktop } from '../bench/shells';
import type { BenchUser } from '../bench/users';
import { accountServer, type OpenApp, openApp } from './open';
import { seedStation } from './radio';

/**
 * Exists only inside the page, so it may be used only in functions that are handed to the page to
 * run there.
 */
declare const benchDesktop: BenchDesktop;

const card = (page: Page, title: string) => page.locator('.qn-account-card', { hasText: title });
/**
 * A string has to be the whole name, so 'Test' does not also press a button whose name merely
 * contains it. A pattern decides for itself how much it matches.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

/**
 * Scopes are what Google has already granted: google('calendar', 'gmail') is one identity with
 * both, and a test for a new permission leaves that scope out.
 */
const google = (...scopes: string[]) => [{ provider: 'google', label: 'ada@mail.example', scopes }];

/** The connections page, or another one, of somebody who is signed in. */
async function openSignedIn(
  server: AccountServer,
  options: { user?: Partial<BenchUser>; path?: string; query?: string; records?: Records } = {},
): Promise<OpenApp> {
  const user = server.users.add({ name: 'Ada', ...options.user });
  const cookie = server.users.signIn(user, false).headers?.['Set-Cookie'] ?? '';
  // Takes the name up to the first equals sign and the value up to the first semicolon: 'sid=abc;
  // Path=/' gives 'sid' and 'abc'. The attributes behind it are dropped, because the browser
  // context takes them as separate fields.
  const [, name = '', value = ''] = /^(.+?)=(.+?);/.exec(cookie) ?? [];
  return openApp({
    origin: server.url,
    path: `/#${options.path ?? '/settings/connections'}${options.query ?? ''}`,
    records: options.records,
    // With the cookie in the context, the test needs no login form.
    before: (_, context) => context.addCookies([{ name, value, url: server.url }]),
  });
}

test('a mailbox is connected once its login works, and its password goes to no other server', async () => {
  const server = await accountServer();
  // The order stands until the function it returned is called, so every load before that gets the
  // 503.
  const silent = server.order('GET /api/imap', { reply: { status: 503 } });
  const { page } = await openSignedIn(server);
  const mail = card(page, 'Other email (IMAP)');
  // Silence is no empty mailbox.
  await mail.getByRole('button', { name: /^Try again/ }).waitFor();
  // Counting does not wait. It proves something only because the retry button has already shown
  // that the failed answer arrived.
  expect(await mail.getByLabel('IMAP server').count()).toBe(0);
  silent();
  await mail.getByRole('button', { name: /^Try again/ }).click();

  await mail.getByLabel('IMAP server').fill('imap.example.com');
  await mail.getByLabel('User name').fill('ada');
  await mail.getByLabel('Password').fill('wrong');
  await press(page, 'Test');
  await mail.getByText('The mail server refused the user name or password.').waitFor();
  await mail.getByLabel('Password').fill('app password');
  await press(page, 'Save');
  await page.getByText('Mailbox connected').waitFor();
  await mail.getByText('ada on imap.example.com').waitFor();

  await press(page, 'Edit this mailbox');
  await mail.getByLabel('IMAP server').fill('imap.elsewhere.example');
  // Counted after the successful save and before the server name changes, so that the comparison
  // below sees only what the next two presses send.
  const tests = server.callsTo('POST /api/imap/test').length;
  await press(page, 'Test');
  await press(page, 'Save');
  // The host is new and the password was not typed again, so neither button may send anything: the
  // number of tests stays the same, and the only PUT is the one from the first save.
  expect(server.callsTo('POST /api/imap/test')).toHaveLength(tests);
  expect(server.callsTo('PUT /api/imap')).toHaveLength(1);
  await press(page, 'Cancel');
  await press(page, 'Check this mailbox');
  await mail.getByText('It works: 1 unread in the inbox.').waitFor();
  // The check after Cancel is for the stored host, not the one typed in between. The comparison is
  // of the whole body, so a password sent along would fail it.
  expect(server.callsTo('POST /api/imap/test').at(-1)?.json).toEqual({
    ...{ host: 'imap.example.com', port: 993, secure: true, user: 'ada' },
  });
});

test('what the listener allowed at Google is on when they come back', async () => {
  const server = await accountServer();
  server.facts.signIn = { google: true };
  // Both stations start with email off, at 90 and 91, and the seed station added below has it on
  // already. The message therefore has to say 2 stations, not 3: it counts those that were
  // changed.
  const stations = ['Amber', 'Birch'].map((name, i) => ({
    ...{ id: `station-${i}`, name, hostIds: [], newsFeeds: [], frequency: 90 + i },
    segments: { email: false },
  }));
  const { page } = await openSignedIn(server, {
    user: { identities: google('calendar', 'gmail') },
    query: '?enable=gmail',
    records: { stations: [...stations, { id: seedStation, segments: { email: true } }] },
  });
  await page.getByText('Your hosts can mention new mail now').waitFor();
  await page.getByText('Email is on for 2 stations:').waitFor();
  // The request to enable Gmail is gone from the address once it has been carried out.
  expect(new URL(page.url()).hash).toBe('#/settings/connections');
  await expect
    .poll(() => page.getByRole('switch', { name: 'Gmail' }).getAttribute('aria-checked'))
    .toBe('true');

  // The new permission is not in the session yet, and the server takes its time to say so.
  server.add({ 'GET /api/actions/status': () => ({ json: { tasks: true } }) });
  // This order names no reply of its own, so it only holds back the answer added above by a
  // second.
  server.order('GET /api/actions/status', { delayMs: 1_000 });
  await page.goto(`${server.url}/#/settings/connections?enable=tasks`);
  await page.getByText('Your hosts can use your Google Tasks').waitFor();
  await page.getByText('Only after you say yes.').waitFor();
});

test('on the computer Google’s yes comes back by link and turns the switch on', async () => {
  const server = await accountServer();
  server.facts.signIn = { google: true };
  const user = server.users.add({ name: 'Ada', identities: google('calendar') });
  // The session sits in the app's own storage here, and the server's address comes from the
  // desktop shell, since the page is not opened at that server.
  const { page } = await openApp({
    path: '/#/settings/connections',
    records: { kv: [{ id: 'api:session', value: server.users.signIn(user, true).json }] },
    before: (_, context) => onDesktop(context, { defaultServer: server.url }),
  });
  const gmail = page.getByRole('switch', { name: 'Gmail' });
  await gmail.click();
  // The sign-in link goes to the shell to be opened outside the app. The wait ends as soon as the
  // list of opened links has a first entry.
  const opened = await page.waitForFunction(() => benchDesktop.opened[0]);
  // The redirect must not be followed: its target is the link back into the app, which is read
  // from the header and handed to the page as the shell would do it.
  const provider = await fetch((await opened.jsonValue()) ?? '', { redirect: 'manual' });
  await page.evaluate(
    (link) => benchDesktop.emit('deepLink', link),
    provider.headers.get('location') ?? '',
  );
  await expect.poll(() => gmail.getAttribute('aria-checked')).toBe('true');
});

test('a link to one card holds it in view while the others load, until the listener scrolls', async () => {
  const server = await accountServer();
  server.facts.signIn = { google: true };
  server.add({ 'GET /api/agent/status': () => ({ json: { tools: {} } }) });
  // The two cards fill in at different times, 2 and 2.5 seconds, so the page changes its height
  // twice after the news card has been brought into view.
  server.order('GET /api/agent/status', { delayMs: 2_000 });
  server.order('GET /api/imap', { delayMs: 2_500 });
  const { page } = await openSignedIn(server, { query: '?show=news' });
  const top = () =>
    page.evaluate(() => {
      // The distance from the top edge of the scrolling area to the top edge of the news card: 0
      // means the card is held in place, 300 that it sits 300 pixels lower.
      const [news, main] = ['#news', '.qn-main'].map((name) =>
        document.querySelector(name)?.getBoundingClientRect(),
      );
      // Rounding a small negative distance such as -0.3 gives -0, which toBe tells apart from 0.
      // Adding 0 makes it a plain 0.
      return Math.round((news?.top ?? 0) - (main?.top ?? 0)) + 0;
    });
  // Both late cards must be there before the position is measured, or a 0 from before they grew
  // would pass.
  await card(page, 'Other email (IMAP)').getByLabel('IMAP server').waitFor();
  await page.getByText('things they can do for you').waitFor();
  await expect.poll(top).toBe(0);

  // The wheel acts on what lies under the pointer, so the pointer goes over the content first.
  await page.mouse.move(900, 400);
  // Scrolling up by 300 moves the card down by 300, and from here on the page may not pull it
  // back.
  await page.mouse.wheel(0, -300);
  await expect.poll(top).toBe(300);
  // Opening the help changes the layout once more, which would bring the card back to 0 if the
  // page still held it.
  await page.getByText('Connect ChatGPT').evaluate((help) => {
    (help.parentElement as HTMLDetailsElement).open = true;
  });
  // A poll would pass at once on the old position. Only a pause gives an unwanted jump the time to
  // happen.
  await page.waitForTimeout(200);
  expect(await top()).toBe(300);
});

test('Notion is connected, its pages are picked, and a note is taken back', async () => {
  const server = await accountServer();
  const { page } = await openSignedIn(server);
  const sheet = page.getByRole('dialog');
  await press(page, 'Connect Notion');
  await page.getByText('Now pick what your hosts can read').waitFor();
  await page.getByRole('checkbox', { name: /Tasks/ }).check();
  // A picked database that the search hides stays one.
  await page.getByLabel('Search your shared pages').fill('oslo');
  await page.getByRole('checkbox', { name: /Trip to Oslo/ }).check();
  // Only the Oslo page is left on screen, yet the save below has to send Tasks as well.
  await expect.poll(() => page.getByRole('checkbox').count()).toBe(1);
  await sheet.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Tasks, Trip to Oslo').waitFor();
  expect(server.callsTo('PUT /api/notion/settings')[0]?.json).toEqual({
    read: [
      { id: 'data-tasks', type: 'data_source' },
      { id: 'page-trip', type: 'page' },
    ],
  });

  await press(page, 'Choose where hosts write');
  await page.getByRole('radio', { name: /Home/ }).check();
  // Tasks is a database that can be read, but it is not offered as a place to write.
  expect(await page.getByRole('radio', { name: /Tasks/ }).count()).toBe(0);
  await sheet.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Tembrel page inside Home').waitFor();

  // A switch turns at once, and back when the server could not store it.
  server.order('PUT /api/notion/settings', { delayMs: 1_500, reply: { status: 500 }, times: 1 });
  const recap = page.getByRole('switch', { name: 'Daily recap' });
  await recap.click();
  // Read without a poll, well within the 1.5 seconds that the refusal takes.
  expect(await recap.getAttribute('aria-checked')).toBe('true');
  await page.getByText('Something went wrong').waitFor();
  expect(await recap.getAttribute('aria-checked')).toBe('false');

  server.notion.activity = [
    {
      id: 'a',
      kind: 'todo',
      text: 'Oat milk',
      at: Date.now(),
      source: 'call',
      status: 'done',
      canUndo: true,
    },
  ];
  // The activity was put on the server behind the page's back, so the page has to load it anew.
  await page.reload();
  await press(page, 'Undo: Oat milk');
  await page.getByText('Undone', { exact: true }).waitFor();

  await press(page, 'Disconnect Notion');
  await sheet.getByRole('button', { name: 'Disconnect' }).click();
  await page.getByRole('button', { name: 'Connect Notion' }).waitFor();
});

test('who opens the hosts’ view of the day before the server answers is not told to sign in', async () => {
  const server = await accountServer();
  server.order('GET /api/config', { delayMs: 1_500 });
  const { page } = await openSignedIn(server, {
    user: { identities: google('calendar') },
    path: '/settings/hosts-see',
    records: {
      settings: [
        { id: 'app', onboarded: true, connections: { calendar: { google: true, icsUrls: [] } } },
      ],
    },
  });
  const calendar = page.locator('.qn-account-card', { hasText: 'Google Calendar' });
  // The event proves that the late configuration has arrived. The two counts after it do not wait,
  // so they must come second.
  await calendar.getByText(/^Lunch with Noor/).waitFor();
  expect(await page.getByText('Needs you signed in and online.').count()).toBe(0);
  expect(await page.getByText('Sign in to connect').count()).toBe(0);
});

test('a server that leaves every question open does not hold up the next page', async () => {
  const server = await accountServer();
  server.facts.signIn = { google: true };
  // Six questions, as many as Chrome keeps open to one host over HTTP/1.1. While they hang, a
  // seventh request to this server would have to queue.
  const asked = [
    'devices',
    'google/tasks',
    'actions/status',
    'imap',
    'notion/status',
    'connectors',
  ];
  for (const path of asked) server.order(`GET /api/${path}`, { delayMs: 60_000 });
  const connections = {
    calendar: { google: true },
    email: { gmail: true, imap: true },
    notion: { connected: true },
    aiApps: { enabled: true },
    actions: { calendar: true, tasks: true },
  };
  const { page } = await openSignedIn(server, {
    user: { identities: google('calendar', 'gmail', 'calendarEvents', 'tasks') },
    records: { settings: [{ id: 'app', onboarded: true, connections }] },
  });
  // The page is left only when a question is really open, otherwise there would be nothing to hold
  // up the next one.
  await expect.poll(() => server.callsTo('GET /api/imap').length).toBe(1);
  await page
    .getByRole('link', { name: /^What your hosts can see/ })
    .first()
    .click();
  // Six seconds is far less than the 60 the answers take, so the text can come only from a page
  // that does not wait for them.
  await page.getByText('Looking things up').waitFor({ timeout: 6000 });
});
