import { createStore } from '@/core/flow';
import { serverClient } from './account';
import { lastDevices } from './lastDevices';

export interface LinkedDevice {
  id: string;
  name: string;
  /** "other" is one that this version doesn't know. */
  platform: 'desktop' | 'android' | 'web' | 'ios' | 'other';
  /** It can be reached now. */
  online: boolean;
  /** The others may play its music. */
  serves?: boolean;
}

export interface DevicesState {
  /** This device among them, once it is linked. */
  me?: LinkedDevice;
  /** The listener's other devices; none until this one is linked. */
  devices: readonly LinkedDevice[];
  /** By id, of devices that are no longer listed. */
  formerNames?: Readonly<Record<string, string>>;
}

const none: DevicesState = { devices: [] };

/**
 * Who this device is among the account's, what the others are called and which are there. The room
 * that links devices fills it; everyone else reads it here.
 */
export const devicesStore = createStore<DevicesState>(() => none);
serverClient.on('switched', () => {
  // At the start, the sign-in that is found here is the one that they were known by.
  const isTheirs = lastDevices().userId === serverClient.session?.user.id;
  if (devicesStore.getState() !== atStart || !isTheirs) devicesStore.setState(none, true);
});

/**
 * For so long after the start, the devices known last count as there. Each start would call them
 * offline otherwise, until the account's server has answered.
 */
const trustMs = 20_000;
const known = lastDevices().devices.map((device) => ({ ...device, online: true }));
const atStart: DevicesState = { devices: known };
if (known.length) {
  devicesStore.setState(atStart, true);
  setTimeout(() => {
    if (devicesStore.getState() === atStart) loseDevices();
  }, trustMs);
}

/** Nobody can tell whether they are there. */
export function loseDevices(): void {
  const { devices } = devicesStore.getState();
  devicesStore.setState({ devices: devices.map((device) => ({ ...device, online: false })) });
}

export const myDeviceId = (): string | undefined => devicesStore.getState().me?.id;

const findDevice = ({ me, devices }: DevicesState, id: string) =>
  me?.id === id ? me : devices.find((device) => device.id === id);

export const knownDeviceName = (state: DevicesState, id: string): string | undefined =>
  findDevice(state, id)?.name || state.formerNames?.[id];

export const linkedDeviceName = (id: string): string | undefined =>
  knownDeviceName(devicesStore.getState(), id);

export const isDeviceOnline = (id: string): boolean =>
  findDevice(devicesStore.getState(), id)?.online ?? false;
