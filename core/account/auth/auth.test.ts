/*
 * Runs `ProviderSignIn` and `sessions` against a test server, with the app's own client and
 * key-value store. `open` plays the browser: it fetches the start page and keeps the address it
 * redirects to in `links`, which a test then hands to `finish`. Server, links and stored keys
 * start afresh for each test, while the database stays open until the last one. Each `startApp`
 * gives an object with nothing pending, so a second call imitates a reload.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountServer, refusal, startAccountServer } from '@/bench/account';
import { db, getKv } from '@/core/db';
import { type AccountSession, serverClient } from '@/core/server';
import { ProviderSignIn } from './providers';
import { sessions } from './session';

let server: AccountServer;
let links: string[];

/** The app as it starts: nothing is pending. */
const startApp = () =>
  new ProviderSignIn({
    client: serverClient,
    sessions,
    // In app mode `start` waits for a link; otherwise its promise would never settle.
    isAppMode: () => true,
    open: async (address) => {
      // `manual` leaves the redirect unfollowed, so that its `location` can be read.
      const page = await fetch(address, { redirect: 'manual' });
      links.push(page.headers.get('location') ?? '');
    },
  });

const google = { returnTo: '/' };
const cameBack = () => vi.waitFor(() => expect(links).toHaveLength(1));

beforeEach(async () => {
  links = [];
  server = await startAccountServer();
  server.facts.signIn = { google: true, local: true };
  serverClient.configure({ baseUrl: server.url, session: undefined });
  await db.kv.clear();
  await serverClient.probe();
});
afterEach(async () => {
  vi.useRealTimers();
  await server.stop();
});
afterAll(() => db.close());

test('a link that is fired twice signs in once', async () => {
  const app = startApp();
  const signedIn = app.start('google', google);
  await cameBack();
  const [link = ''] = links;
  // Both calls begin before either settles. The first claims the pending sign-in and takes the
  // stored verifier; the second finds neither and rejects with `not_started`.
  const [, second] = await Promise.allSettled([app.finish(link), app.finish(link)]);
  expect((await signedIn)?.user.email).toBe('ada@google.example');
  expect(second).toMatchObject({ reason: { code: 'not_started' } });
  expect(server.callsTo('POST /api/auth/exchange')).toHaveLength(1);
  expect((await getKv<AccountSession>('api:session'))?.value.token).toBeTruthy();
});

test.each([
  ['soon after a reload', 9, true],
  ['long after', 11, false],
])('a link that comes %s: signed in is %s', async (_, minutes, works) => {
  // Not awaited, since this object is abandoned as in a reload: the link goes to a new one, and
  // the first promise stays open.
  void startApp().start('google', google);
  await cameBack();
  // Only `Date` is faked, so the timers and requests under way go on in real time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });
  // With nothing pending, `finish` throws its error instead of rejecting a waiting `start`. The
  // catch drops it, because the outcome is read from `signedIn`.
  await startApp()
    .finish(links[0] ?? '')
    .catch(() => {});
  expect(serverClient.signedIn).toBe(works);
});

test.each([
  ['tembrel://auth?error=access_denied', 'You cancelled the sign-in.'],
  ['tembrel://auth?error=%3Cb%3E', 'Sign-in failed (provider_error).'],
  ['tembrel:///auth?code=made-up', 'The link expired. Try again.'],
])('%s ends the sign-in with "%s"', async (link, text) => {
  const app = startApp();
  const signedIn = app.start('google', google);
  await cameBack();
  // Another scheme or target is turned away before the pending sign-in is claimed, so it is still
  // there for the link that follows.
  expect(await app.finish('other://auth?code=1')).toBe(false);
  expect(await app.finish('tembrel://notion?code=1')).toBe(false);
  await app.finish(link);
  await expect(signedIn).rejects.toThrow(text);
});

test('a second sign-in ends the first', async () => {
  const app = startApp();
  const first = app.start('google', google);
  await cameBack();
  void app.start('google', google);
  await expect(first).rejects.toThrow('Sign-in restarted');
  // Lets the second start page arrive before the server is stopped.
  await vi.waitFor(() => expect(links).toHaveLength(2));
});

test('a session that the server no longer knows ends, one it can’t be asked about stays', async () => {
  const session = await sessions.adopt({ user: { id: 'u1' }, token: 'old' });
  // The first check gets a reply that is no answer about the session, which therefore stays. The
  // second reaches the server's usual reply, where the token "old" is unknown.
  server.order('GET /api/me', { reply: { body: '<html>' }, times: 1 });
  expect(await sessions.restore()).toEqual(session);
  expect(await sessions.restore()).toBeUndefined();
  expect(await sessions.hasSession()).toBe(false);
});

test('a sign-out that the server has not heard of is told before anything is restored', async () => {
  await sessions.oweLogout();
  server.add({ 'GET /api/me': () => ({ json: { user: { id: 'u1' }, kind: 'web' } }) });
  // The first logout fails, so nothing is restored and `/api/me` is not asked. The second restore
  // repeats the logout, which makes two calls, and the third has nothing left to tell.
  server.order('POST /api/auth/logout', { reply: refusal(500, 'busy', 'Busy'), times: 1 });
  expect(await sessions.restore()).toBeUndefined();
  expect(server.callsTo('GET /api/me')).toHaveLength(0);
  await sessions.restore();
  expect(server.callsTo('POST /api/auth/logout')).toHaveLength(2);
  await sessions.restore();
  expect(server.callsTo('POST /api/auth/logout')).toHaveLength(2);
});
