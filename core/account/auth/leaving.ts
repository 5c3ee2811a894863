import { apiRequest, serverClient } from '@/core/server';
import { accountSync } from '../sync/accountSync';
import { sessions } from './session';

/** True when the account's records were removed from this device. */
export async function signOut(): Promise<boolean> {
  const { session } = serverClient;
  await accountSync.stop(true);
  const heard = !session || (serverClient.available && (await sessions.payLogout()));
  await accountSync.stop();
  // The cookie is the server's to take; a token is forgotten here and gone.
  if (!heard && !session.token) await sessions.oweLogout();
  await sessions.set(undefined);
  return false;
}

export async function deleteAccount(): Promise<void> {
  await apiRequest('DELETE', '/api/me');
  await accountSync.stop();
  await sessions.set(undefined);
}
