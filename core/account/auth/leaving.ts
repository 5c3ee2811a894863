import { leftDeviceKey, remoteMetaKey, remoteOwnerKey } from '@/core/music';
import { isDesktop } from '@/core/platform';
import { apiRequest, helperApi, serverClient } from '@/core/server';
import { eraseAccountData } from '../backup/erase';
import { accountSync } from '../sync/accountSync';
import { inAccountLock } from '../sync/lock';
import { sessions } from './session';

const helperLimitMs = 10_000;
/** No sync carries what the listener likes of other devices' songs; the next account drops it. */
const keepKv = [remoteMetaKey, remoteOwnerKey, leftDeviceKey];

/** True when the account's records were removed from this device. */
export async function signOut(): Promise<boolean> {
  const { session } = serverClient;
  const holdsData = session !== undefined && (await accountSync.holdsAccountData(session.user.id));
  await accountSync.stop(true);
  const heard = !session || (serverClient.available && (await sessions.payLogout()));
  if (holdsData) {
    if (isDesktop) await tellHelper();
    await inAccountLock(() => eraseAccountData({ keepKv }));
  } else {
    await accountSync.stop();
  }
  // The cookie is the server's to take; a token is forgotten here and gone.
  if (!heard && !session.token) await sessions.oweLogout();
  await sessions.set(undefined);
  return holdsData;
}

/** This device's records stay. */
export async function deleteAccount(): Promise<void> {
  await apiRequest('DELETE', '/api/me');
  await accountSync.stop();
  await sessions.set(undefined);
}

/** It signs requests of its own; one that is not running has nothing to forget. */
async function tellHelper(): Promise<void> {
  const options = { timeoutMs: helperLimitMs };
  await helperApi('POST', '/api/account/signed-out', undefined, options).catch(() => {});
}
