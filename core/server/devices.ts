import { createStore } from '@/core/flow';
import { serverClient } from './account';

export interface LinkedDevice {
  id: string;
  name: string;
  platform: 'desktop' | 'android' | 'web' | 'ios';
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
serverClient.on('switched', () => devicesStore.setState(none, true));

export const myDeviceId = (): string | undefined => devicesStore.getState().me?.id;

const findDevice = ({ me, devices }: DevicesState, id: string) =>
  me?.id === id ? me : devices.find((device) => device.id === id);

export const knownDeviceName = (state: DevicesState, id: string): string | undefined =>
  findDevice(state, id)?.name || state.formerNames?.[id];

export const linkedDeviceName = (id: string): string | undefined =>
  knownDeviceName(devicesStore.getState(), id);

export const isDeviceOnline = (id: string): boolean =>
  findDevice(devicesStore.getState(), id)?.online ?? false;
