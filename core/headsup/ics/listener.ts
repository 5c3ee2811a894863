import { getProfile } from '@/core/db';
import { serverClient } from '@/core/server';
import { normalizeText } from '@/core/text';

/** Whether someone in a calendar is the listener themselves. */
export type IsListener = (name: string, address: string) => boolean;

export const nobody: IsListener = () => false;

/** "Hale, Robin" and "Robin Hale" are one. */
const sameInAnyOrder = (name: string) => normalizeText(name).split(' ').sort().join(' ');

const plainAddress = (address: string) =>
  address
    .trim()
    .toLowerCase()
    .replace(/^mailto:/, '');

/** The listener by the names they go by, and by the address of their account. */
export function listenerBy(names: readonly (string | undefined)[], address = ''): IsListener {
  const known = new Set(names.map((name = '') => sameInAnyOrder(name)).filter(Boolean));
  const own = plainAddress(address);
  return (name, theirs) =>
    known.has(sameInAnyOrder(name)) || (own !== '' && plainAddress(theirs) === own);
}

export async function currentListener(): Promise<IsListener> {
  const { name, callMe } = await getProfile();
  return listenerBy([name, callMe], serverClient.session?.user.email);
}
