import { expect, test, vi } from 'vitest';
import { getSettings } from '@/core/db';
import { serverClient } from '@/core/server';
import { account, sessionStore } from '.';
import { connectServer, isPrivateHost, normalizeServerUrl, UnsyncedChanges } from './serverAddress';

test.each([
  ['  ', ''],
  ['192.168.1.20:8790', 'http://192.168.1.20:8790'],
  ['localhost:8790/', 'http://localhost:8790'],
  ['radio.local', 'https://radio.local'],
  ['http://radio.local:8790/', 'http://radio.local:8790'],
  ['https://radio.example/tembrel//?a=1#b', 'https://radio.example/tembrel'],
  ['HTTPS://user:word@Radio.example', 'https://radio.example'],
  ['http://[fd00::1]:80/', 'http://[fd00::1]'],
  ['http://100.64.0.7', 'http://100.64.0.7'],
])('the typed address %j is stored as %j', (typed, stored) => {
  expect(normalizeServerUrl(typed)).toBe(stored);
});

test.each([
  ['http://radio.example', /^Use https:/],
  ['http://172.32.0.1', /^Use https:/],
  ['8.8.8.8', /^Use https:/],
  ['localhost.example', /^Use https:/],
  ['my server', /^That does not look like/],
])('the typed address %j is refused', (typed, why) => {
  expect(() => normalizeServerUrl(typed)).toThrow(why);
});

test.each([
  ['printer', true],
  ['localhost', true],
  ['localhost.example', false],
  ['nas.home.arpa', true],
  ['[FE80::1]', true],
  ['2001:db8::1', false],
  ['169.254.3.4', true],
  ['100.128.0.1', false],
])('%s on the own network: %s', (host, own) => {
  expect(isPrivateHost(host)).toBe(own);
});

test('signs out for another server only when one answers there and this one has all changes', async () => {
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({}));
  const signOut = vi.spyOn(account.auth, 'signOut');
  const flush = vi.spyOn(account.sync, 'flush').mockResolvedValue(false);
  const session = { user: { id: 'u1' }, token: 'secret' };
  serverClient.configure({ baseUrl: 'https://old.example', session });
  sessionStore.setState({ ready: true, session });

  asked.mockRejectedValueOnce(new TypeError('nobody there'));
  expect(await connectServer('new.example')).toBeUndefined();
  await expect(connectServer('new.example')).rejects.toBeInstanceOf(UnsyncedChanges);
  expect([signOut.mock.calls, serverClient.baseUrl]).toEqual([[], 'https://old.example']);

  flush.mockResolvedValue(true);
  expect(await connectServer('new.example')).toEqual({});
  expect(signOut).toHaveBeenCalledOnce();
  expect((await getSettings()).serverUrl).toBe('https://new.example');
  const toNew = asked.mock.calls.filter(([address]) => `${address}`.startsWith('https://new.'));
  expect(toNew).toHaveLength(4);
  expect(JSON.stringify(toNew)).not.toContain('secret');
});
