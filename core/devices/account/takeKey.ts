/*
 * Fetches the wrapped account key, settles whether its sender can be believed, and only then
 * unwraps it and hands it to the membership. The outcome tells the caller how far that got. Errors
 * that may pass are also reported through device.fail, while others are only logged.
 */
import { parseWrappedKey, unwrapAccountKey } from '@/core/account';
import { ApiError, isOfflineError } from '@/core/server';
import { errorMessage, isStorageFull } from '@/core/text';
import type { DeviceRecord } from './devicesApi';
import type { Membership } from './membership';
import { checkApprovalMac } from './pairCode';
import type { DeviceIdentity } from './stored';

/**
 * 'unchecked' means that no key was accepted, 'unanswered' that its MAC matched but the joiner
 * hasn't approved that pairing, and 'passing' that nothing was decided yet.
 */
type Outcome = 'ok' | 'unchecked' | 'unanswered' | 'passing';

/**
 * Fetches the account key after an approval. It is taken from a device whose code the listener
 * compared here, or where this device held the same key before; the server alone can't hand one out.
 */
export async function takeKey(
  device: Membership,
  { id }: DeviceRecord,
  listedKeyId: string,
): Promise<Outcome> {
  const { identity, stay } = device;
  if (!identity) return 'unchecked';
  try {
    const { keyId, wrappedKey } = await device.options.client.myKey();
    if (keyId !== listedKeyId) return 'unchecked';
    const sender = await checkSender(device, identity, keyId, wrappedKey);
    if (sender !== 'ok') return sender;
    const key = await unwrapAccountKey(wrappedKey, id, identity.privateJwk, keyId);
    // The stay may have ended during the awaits above, and then the key must not reach the
    // membership.
    if (stay.signal.aborted) return 'passing';
    await device.takeKey(key, keyId);
    return 'ok';
  } catch (error) {
    const passes = isOfflineError(error) || isStorageFull(error);
    if (passes || (error instanceof ApiError && error.status >= 500)) {
      device.fail(errorMessage(error));
      return 'passing';
    }
    console.warn('[tembrel] devices: an approval could not be checked', errorMessage(error));
    return 'unchecked';
  }
}

async function checkSender(
  { pairings }: Membership,
  { privateJwk, keyId: heldBefore, sentKeyId }: DeviceIdentity,
  keyId: string,
  wrappedKey: string,
): Promise<Outcome> {
  // A key id that this device held or sent before needs no pairing record, so the MAC check is
  // skipped.
  if (keyId === heldBefore || keyId === sentKeyId) return 'ok';
  const wrapped = parseWrappedKey(wrappedKey);
  // Only version 2 is matched by pid; any other finds no record and ends as 'unchecked'.
  const record = pairings.joiner.records.find(({ pid }) => wrapped.v === 2 && pid === wrapped.pid);
  if (!record || !(await checkApprovalMac(wrapped, record, privateJwk))) return 'unchecked';
  return pairings.joiner.approved(record) ? 'ok' : 'unanswered';
}
