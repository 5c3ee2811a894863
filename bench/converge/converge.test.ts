import { afterAll, beforeAll, expect, it } from 'vitest';
import { converge } from './converge';
import { buildDevice, type DeviceCode } from './thread';

let device: DeviceCode;
beforeAll(async () => {
  device = await buildDevice();
}, 60_000);
afterAll(() => device?.remove());

// One without a key, one with, one where a device gets it late; `npm run converge` tries many more.
it.each([6, 7, 11])(
  'three devices end up with the same, and lose nothing: seed %i',
  async (seed) => {
    expect(await converge(seed, 8, { code: device.file })).toBeUndefined();
  },
  120_000,
);
