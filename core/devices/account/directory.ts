import { devicesStore, keepDevices, type LinkedDevice, loseDevices } from '@/core/server';
import type { DeviceAccount, ListedDevice } from '../types';

/** A device that the server has lost sight of can still be there: its link knows. */
export const openLinks = { to: (_deviceId: string): boolean => false };

const entryOf = ({ id, name, platform, online = false, serves }: ListedDevice): LinkedDevice => ({
  id,
  name,
  platform,
  online: online || openLinks.to(id),
  serves,
});

const isSame = (a: LinkedDevice | undefined, b: LinkedDevice | undefined) =>
  a?.id === b?.id && a?.name === b?.name && a?.online === b?.online && a?.serves === b?.serves;

/** Tells the rest of the app who this device is, and which others it can reach. */
export function fillDirectory({ phase, me, devices }: DeviceAccount['state']): void {
  if (phase === 'error') loseDevices();
  if (phase === 'loading' || phase === 'error') return;
  const before = devicesStore.getState();
  const isLinked = phase === 'ready' && me !== undefined;
  const others = isLinked
    ? devices.filter(({ id, status }) => id !== me.id && status === 'approved').map(entryOf)
    : [];
  const own = isLinked ? { ...entryOf(me), online: true } : undefined;
  const isUnchanged =
    isSame(own, before.me) &&
    others.length === before.devices.length &&
    others.every((other, at) => isSame(other, before.devices[at]));
  if (isUnchanged) return;
  const listed = new Set(others.map(({ id }) => id));
  const gone = before.devices.filter(({ id }) => !listed.has(id));
  const formerNames = {
    ...before.formerNames,
    ...Object.fromEntries(gone.map(({ id, name }) => [id, name])),
  };
  devicesStore.setState({ me: own, devices: others, formerNames }, true);
  keepDevices(others);
}
