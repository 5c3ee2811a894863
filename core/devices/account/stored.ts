import { type DeviceKeyPair, isPublicKey } from '@/core/account';
import { changeKv, deleteKv, getKv, putKv } from '@/core/db';
import { leftDeviceKey } from '@/core/music';
import { type Bytes, base64urlDecode, base64urlEncode } from '@/core/text';
import type { PairingRecord } from './pairCode';

/** Who this device is to the account's others. */
export interface DeviceIdentity extends DeviceKeyPair {
  userId: string;
  /** The server's id for it, once it is registered. */
  deviceId?: string;
  /** The account key it held last. */
  keyId?: string;
  /** One that it handed in for itself: it may have arrived although no answer came. */
  sentKeyId?: string;
}

const identityId = 'devices:identity';
const keyId = 'devices:key';
const pairingId = 'devices:pairing';

/** Another account's record is none. */
async function readOwn<Value extends { userId: string }>(id: string, userId: string) {
  const value = (await getKv<Value>(id))?.value;
  return value?.userId === userId ? value : undefined;
}

export async function readIdentity(userId: string): Promise<DeviceIdentity | undefined> {
  const identity = await readOwn<DeviceIdentity>(identityId, userId);
  return isWhole(identity) ? identity : undefined;
}

/** With half a key pair this device could prove nothing to anybody; it gets a new one instead. */
const isWhole = (identity: DeviceIdentity | undefined): boolean =>
  isPublicKey(identity?.publicKey) && typeof identity?.privateJwk?.d === 'string';

/** Of two tabs that make one at the same time, both get the first. */
export function storeNewIdentity(identity: DeviceIdentity): Promise<DeviceIdentity> {
  return changeKv<DeviceIdentity>(identityId, (stored) =>
    stored?.userId === identity.userId && isWhole(stored) ? stored : identity,
  );
}

/** A field that is given as undefined is removed. */
export function changeIdentity(
  userId: string,
  change: Partial<Pick<DeviceIdentity, 'deviceId' | 'keyId' | 'sentKeyId'>>,
): Promise<DeviceIdentity | undefined> {
  return changeKv<DeviceIdentity>(identityId, (stored) =>
    stored?.userId === userId ? { ...stored, ...change } : undefined,
  );
}

export async function readAccountKey(userId: string): Promise<Bytes | undefined> {
  const stored = await readOwn<{ userId: string; key: string }>(keyId, userId);
  try {
    return stored && base64urlDecode(stored.key);
  } catch {
    return undefined;
  }
}

export async function storeAccountKey(userId: string, id: string, key: Bytes): Promise<void> {
  await putKv(keyId, { userId, keyId: id, key: base64urlEncode(key) });
}

export const deleteAccountKey = (): Promise<void> => deleteKv(keyId);

export async function readPairingRecords(userId: string): Promise<PairingRecord[]> {
  type Stored = { userId: string; records: PairingRecord[] };
  const stored = await readOwn<Stored>(pairingId, userId);
  return Array.isArray(stored?.records) ? stored.records : [];
}

export async function storePairingRecords(
  userId: string,
  records: readonly PairingRecord[],
): Promise<void> {
  if (records.length) await putKv(pairingId, { userId, records });
  else await deleteKv(pairingId);
}

/** Nothing where the server knows that this device left. */
export const readLeftDevice = async (userId: string): Promise<string | undefined> =>
  (await readOwn<{ userId: string; deviceId: string }>(leftDeviceKey, userId))?.deviceId;

export async function storeLeftDevice(userId: string, deviceId?: string): Promise<void> {
  if (deviceId) await putKv(leftDeviceKey, { userId, deviceId });
  else await deleteKv(leftDeviceKey);
}

export async function forgetStoredDevice(): Promise<void> {
  await Promise.all([keyId, identityId, pairingId].map(deleteKv));
}
