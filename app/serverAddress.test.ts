import { expect, test, vi } from 'vitest';
import { getSettings } from '@/core/db';
import { serverClient } from '@/core/server';
import { account, sessionStore } from '@/stores';
import { connectServer, isPrivateHost, normalizeServerUrl } from './serverAddress';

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

test.each(['http://radio.example', 'http://172.32.0.1', '8.8.8.8', 'localhost.example'])(
  'plain http to %s is refused',
  (typed) => {
    expect(() => normalizeServerUrl(typed)).toThrow(/^Use https:/);
  },
);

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

test('another server waits until this one has all changes, for signing out removes them here', async () => {
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({}));
  const signOut = vi.spyOn(account.auth, 'signOut');
  const flush = vi.spyOn(account.sync, 'flush').mockResolvedValue(false);
  serverClient.configure({ baseUrl: 'https://old.example' });
  sessionStore.setState({ ready: true, session: { user: { id: 'u1' } } });

  await expect(connectServer('new.example')).rejects.toThrow('not in your account yet');
  expect([signOut.mock.calls, asked.mock.calls, serverClient.baseUrl]).toEqual([
    [],
    [],
    'https://old.example',
  ]);

  flush.mockResolvedValue(true);
  expect(await connectServer('new.example')).toEqual({});
  expect(signOut).toHaveBeenCalledOnce();
  expect(asked.mock.calls.map(([address]) => address)).toEqual(['https://new.example/api/config']);
  expect((await getSettings()).serverUrl).toBe('https://new.example');
});
