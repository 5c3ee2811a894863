import { serverClient } from './account';
import type { LinkedDevice } from './devices';

const keptKey = 'tembrel.devices';

interface KeptDevices {
  userId?: string;
  devices: readonly LinkedDevice[];
}

/** The listener's other devices as this one knew them before it was started anew. */
export function lastDevices(): KeptDevices {
  try {
    const kept = JSON.parse(localStorage.getItem(keptKey) ?? '');
    return Array.isArray(kept.devices) ? kept : { devices: [] };
  } catch {
    return { devices: [] };
  }
}

export function keepDevices(devices: readonly LinkedDevice[]): void {
  const kept: KeptDevices = { userId: serverClient.session?.user.id, devices };
  try {
    if (devices.length) localStorage.setItem(keptKey, JSON.stringify(kept));
    else localStorage.removeItem(keptKey);
  } catch {
    // The next start knows them a moment later.
  }
}
