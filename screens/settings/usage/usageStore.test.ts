/*
 * Runs refreshUsage against a local peer server and reads the outcome from usageStore, going
 * through a success, a failed request, a switch to an unverified account and a reply that arrives
 * too late.
 */
import { afterEach, expect, test } from 'vitest';
import { startPeer } from '@/bench/peer';
import { serverClient } from '@/core/server';
import { refreshUsage, usageStore } from './usageStore';

afterEach(() => serverClient.configure({ session: undefined }));

test('the usage is kept through a failure, and never from one account to the next', async () => {
  const server = await startPeer({
    'GET /api/usage': () => ({ json: { meters: { brain: { state: 'near', percent: 85 } } } }),
  });
  const signIn = (id: string, emailVerified = true) =>
    serverClient.configure({ baseUrl: server.url, session: { user: { id, emailVerified } } });
  const shown = () => usageStore.getState().usage?.meters.brain?.percent;

  signIn('ada');
  Object.assign(serverClient, { config: { edition: 'online' }, available: true });
  await refreshUsage();
  expect(shown()).toBe(85);
  // The 500 ends in the catch of refreshUsage, which doesn't touch the store, so 85 stays.
  const lift = server.order('GET /api/usage', { reply: { status: 500 } });
  await refreshUsage();
  expect(shown()).toBe(85);
  lift();

  signIn('new', false);
  await refreshUsage();
  expect(shown()).toBeUndefined();

  signIn('ada');
  // The 50 ms let the session change to bob first, so ada's reply no longer matches the current
  // session and is dropped.
  server.order('GET /api/usage', { delayMs: 50 });
  const late = refreshUsage();
  signIn('bob', false);
  await Promise.all([late, refreshUsage()]);
  expect(shown()).toBeUndefined();
  await server.stop();
});
