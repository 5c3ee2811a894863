/*
 * Works out what a screen can say about a song kept on another device: the device's name, whether
 * it is online, and the texts for both. trackDevice does this from a given state, and
 * useTrackDevice repeats it as the store changes.
 */
import type { Track } from '@/core/db';
import { useShallow } from '@/core/flow';
import { deviceIdOfRef } from '@/core/player';
import { type DevicesState, devicesStore, knownDeviceName, type LinkedDevice } from '@/core/server';
import { capitalized } from '@/core/text';

export const useMyDeviceId = (): string | undefined => devicesStore(({ me }) => me?.id);

export const deviceName = (state: DevicesState, id: string): string =>
  knownDeviceName(state, id) || 'another device';

export interface TrackDevice {
  deviceId: string;
  name: string;
  online: boolean;
  platform?: LinkedDevice['platform'];
}

/** Where a song lives that is on another device. */
export function trackDevice(
  { source, ref }: Pick<Track, 'source' | 'ref'>,
  state: DevicesState,
): TrackDevice | undefined {
  const deviceId = source === 'remote' ? deviceIdOfRef(ref) : undefined;
  if (!deviceId) return undefined;
  // A device missing from the list still gives a result: offline, without a platform, and called
  // "another device" if no name is known.
  const device = state.devices.find(({ id }) => id === deviceId);
  const name = deviceName(state, deviceId);
  return { deviceId, name, online: device?.online ?? false, platform: device?.platform };
}

/**
 * trackDevice builds a new object on each call; useShallow compares the fields, so unrelated
 * changes don't render the component again.
 */
export const useTrackDevice = (track: Pick<Track, 'source' | 'ref'>): TrackDevice | undefined =>
  devicesStore(useShallow((state) => trackDevice(track, state)));

export const offlineText = ({ name }: { name: string }): string =>
  `${capitalized(name)} is offline`;

export const onDeviceText = ({ name }: { name: string }): string => `On ${name}`;
