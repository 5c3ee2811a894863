import { devicesStore, type LinkedDevice } from '@/core/server';

export const aDevice = (id: string, more: Partial<LinkedDevice> = {}): LinkedDevice => ({
  id,
  name: id,
  platform: 'desktop',
  online: true,
  ...more,
});

/** This device, linked to others; without any of them the account knows no devices. */
export const linkDevices = (me?: LinkedDevice, ...devices: LinkedDevice[]): void =>
  devicesStore.setState({ me, devices }, true);
