/*
 * Feeds readDeviceList odd answers: a bad detail of a device is dropped or replaced, while a bad
 * id or list makes the whole answer fail.
 */
import { expect, it } from 'vitest';
import { readDeviceList } from './readDevices';

const id = '01234567-89ab-cdef-0123-456789abcdef';
const device = { id, name: 'Kitchen', publicKey: 'key', platform: 'web', status: 'approved' };

it('leaves out what no page could show of a device', () => {
  const odd = {
    ...{
      name: `\u202e\n${'W'.repeat(1000)}`,
      platform: '__proto__',
      serves: 'yes',
      lastSeenAt: 'yesterday',
    },
    ...{ requestedAt: -1e300, resetAt: 1e300, resetBy: {}, catalog: { rev: 1, count: {} } },
  };
  // The direction mark and line break turn into spaces and are trimmed before the cut to 60. 1e300
  // is later than a date can hold, and a catalog without a proper count goes entirely.
  const { devices } = readDeviceList({ devices: [{ ...device, ...odd }] });
  const [{ name = '', ...shown } = {}] = JSON.parse(JSON.stringify(devices));
  expect(name).toBe('W'.repeat(60));
  const left = { id, publicKey: 'key', status: 'approved', platform: 'other', serves: false };
  expect(shown).toEqual(left);
});

it.each([
  [undefined],
  [{ devices: [device, null] }],
  [{ devices: [{ ...device, id: '__proto__' }] }],
  [{ devices: [device], key: {} }],
])('takes %j for no list, since a device that is missing from one is forgotten', (said) => {
  expect(() => readDeviceList(said)).toThrow('is not readable');
});
