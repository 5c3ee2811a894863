/*
 * Pins down which addresses count as local and what placement makes of them: whether a provider
 * may run on one device, what is saved, and which device an editor is given. The functions are
 * called directly on small drafts, so no server or stored record is needed.
 */
import { expect, test } from 'vitest';
import { isLocalNetworkUrl, isLoopbackUrl } from './localNetwork';
import { effectiveRunsOn, isPlaceable, normalizeRunsOn, type Placement } from './placement';

// Neither scheme nor port is required, and capitals or a trailing dot do not matter. A bare host
// name such as `nas` counts as local too.
test.each([
  'localhost:8880',
  'http://[::1]:11434/v1',
  '192.168.1.20',
  'http://10.0.0.5/v1',
  '100.100.1.1',
  '172.20.3.4:1234',
  'HTTP://studio.LOCAL.',
  'nas',
  'http://[fd12::1]',
  'http://[fe80::1]/',
])('is on the local network: %s', (address) => {
  expect(isLocalNetworkUrl(address)).toBe(true);
});

test.each([
  '172.32.0.1',
  '100.128.0.1',
  '203.0.113.7',
  'https://api.example.com/v1',
  'http://[2001:db8::1]',
  'ftp://192.168.1.20',
  'http://10.0.0.5.example.com',
  ' ',
])('is on the internet, or nowhere: %s', (address) => {
  expect(isLocalNetworkUrl(address)).toBe(false);
});

test.each([
  ['http://[::ffff:7f00:1]', true],
  ['127.5.5.5', true],
  ['http://0.0.0.0:8080', true],
  ['192.168.1.20', false],
])('knows this computer: %s', (address, isThis) => {
  expect(isLoopbackUrl(address)).toBe(isThis);
});

const local = 'http://192.168.1.20/v1';

test('only models at home and ChatGPT plans can be placed on a device', () => {
  expect(isPlaceable('brain', { kind: 'anthropic', baseUrl: local })).toBe(true);
  expect(isPlaceable('brain', { kind: 'chatgpt' })).toBe(true);
  // A local address alone is not enough: the kind must be one that can be self-hosted.
  expect(isPlaceable('voice', { kind: 'elevenlabs', baseUrl: local })).toBe(false);
  expect(isPlaceable('stt', { kind: 'openai', baseUrl: 'https://api.example.com' })).toBe(false);
});

const placed = { deviceId: 'mac', name: 'Mac' };

test.each<[string, Placement, Placement['runsOn']]>([
  ['a cloud model', { kind: 'openai', baseUrl: 'https://a.example', runsOn: placed }, undefined],
  ['a local one', { kind: 'openai', baseUrl: local, runsOn: placed }, { deviceId: 'mac' }],
  ['one that was decided about', { kind: 'openai', baseUrl: local, runsOn: null }, null],
  ['one that was not', { kind: 'openai', baseUrl: local }, undefined],
])('saves the placement of %s', (_, record, runsOn) => {
  expect(normalizeRunsOn('brain', record).runsOn).toEqual(runsOn);
});

test('places a local model on this device, and a ChatGPT plan only where it can run', () => {
  const chatgpt = { kind: 'chatgpt' };
  expect(effectiveRunsOn('brain', { kind: 'openai', baseUrl: local }, 'me')).toEqual({
    deviceId: 'me',
  });
  expect(effectiveRunsOn('brain', chatgpt, 'me')).toBeUndefined();
  expect(effectiveRunsOn('brain', chatgpt, 'me', true)).toEqual({ deviceId: 'me' });
  // A stored null is a decision, so it wins over this device even where the plan could run.
  expect(effectiveRunsOn('brain', { ...chatgpt, runsOn: null }, 'me', true)).toBeNull();
});
