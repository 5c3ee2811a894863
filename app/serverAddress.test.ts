import { expect, test } from 'vitest';
import { isPrivateHost, normalizeServerUrl } from './serverAddress';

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
