import type { DeviceList, DeviceRecord } from './devicesApi';
import { idToBytes } from './hubWire';

const platforms = ['desktop', 'android', 'web', 'ios'] as const;
const maxName = 60;
/** Line breaks, and marks that turn the direction of the text around them. */
const unseen = /[\p{Cc}\u202a-\u202e\u2066-\u2069]/gu;
/** The last time that a date can hold. */
const maxTime = 8.64e15;

const time = (value: unknown): number | undefined =>
  typeof value === 'number' && value > 0 && value < maxTime ? value : undefined;

const text = (value: unknown): string | undefined =>
  typeof value === 'string' ? value : undefined;

const isCount = (value: unknown): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0;

const unreadable = () => new Error('The Tembrel server gave an answer that is not readable');

/** The server wrote it: no field of it may stop a page that shows the device. */
export function readDevice(said: unknown): DeviceRecord {
  const { id, name, platform, publicKey, status, serves, catalog, ...more } = Object(said);
  if (!idToBytes(String(id)) || text(name) === undefined || !text(publicKey)) throw unreadable();
  const { rev, count } = Object(catalog);
  return {
    ...{ id, publicKey, status },
    name: name.replace(unseen, ' ').trim().slice(0, maxName) || 'My device',
    platform: platforms.find((known) => known === platform) ?? 'other',
    serves: serves === true,
    catalog: isCount(rev) && isCount(count) ? { rev, count } : undefined,
    requestedAt: time(more.requestedAt),
    createdAt: time(more.createdAt),
    lastSeenAt: time(more.lastSeenAt),
    resetAt: time(more.resetAt),
    resetBy: text(more.resetBy),
  };
}

/** A device that is missing from the list is forgotten: no part of one is taken for the whole. */
export function readDeviceList(said: unknown): DeviceList {
  const { me, devices, key, relay, reset } = Object(said);
  if (!Array.isArray(devices) || (key && !text(key.id))) throw unreadable();
  return {
    me: text(me),
    devices: devices.map(readDevice),
    key: key ? { id: key.id, resetBy: text(key.resetBy), resetAt: time(key.resetAt) } : undefined,
    relay: relay === true,
    reset: reset ? { by: text(reset.by), at: time(reset.at) } : undefined,
  };
}
