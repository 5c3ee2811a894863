/*
 * Counts the requests that reach a local model server, to show when models at home are probed:
 * throttled, forced, or chosen by the device they are placed on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { startModelServer } from '@/bench/models';
import { db } from '@/core/db';
import { checkPlacedElsewhere, checkProviders, recheckDevice } from './recheck';

afterEach(() => vi.useRealTimers());

test('a model at home is asked once in a while, and whenever it must be', async () => {
  const server = await startModelServer();
  const asked = () => server.calls.filter(({ path }) => path === '/v1/models').length;
  const home = brainAt(server.url, { id: 'home' });
  const cloud = brainAt('https://api.example.com', { id: 'cloud' });
  // The first call notes its probe time before it waits for an answer, so the second finds `home`
  // no longer due. `cloud` is passed over for its address.
  await Promise.all([
    checkProviders('brain', [home, cloud]),
    checkProviders('brain', [home, cloud]),
  ]);
  expect(asked()).toBe(1);
  await checkProviders('brain', [home], true);
  expect(asked()).toBe(2);
  // The throttle wants more than 15,000 ms, so 15,001 is just enough. Only Date is faked, which
  // leaves real timers to the network.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 15_001 });
  await checkProviders('brain', [home]);
  expect(asked()).toBe(3);
  await server.stop();
});

test('devices are asked for what is placed on them alone', async () => {
  const server = await startModelServer();
  const asked = () => server.calls.length;
  await db.brains.bulkPut([
    brainAt(server.url, { id: 'here', runsOn: { deviceId: 'me' } }),
    brainAt(server.url, { id: 'anywhere', runsOn: null }),
    brainAt(server.url, { id: 'nowhere' }),
  ]);
  // One record is on this device and the others name none, so neither call finds anything to ask.
  await checkPlacedElsewhere('me');
  await recheckDevice('mac');
  expect(asked()).toBe(0);
  await recheckDevice('me');
  expect(asked()).toBe(1);
  await server.stop();
});
