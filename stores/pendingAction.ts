import { useState } from 'react';
import type { ServerAction } from '@/core/radio';
import { sessionStore } from './session';
import { noteAction, yourListStore } from './yourList';

const known = () => yourListStore.getState().pending;

/** Asks the server again what waits for the listener's yes. */
export async function refreshPending(): Promise<void> {
  let before: readonly ServerAction[];
  let pending: readonly ServerAction[];
  do {
    before = known();
    pending = sessionStore.getState().session
      ? await (await import('./onDemand')).pendingActions().catch(() => [])
      : [];
    // What was answered meanwhile would come back.
  } while (before !== known());
  const isSame =
    before.length === pending.length && before.every(({ id }, i) => id === pending[i]?.id);
  if (!isSame) yourListStore.setState({ pending });
}

/**
 * The question that a page shows on top. It stays with its outcome until it is put away, or until
 * the hosts ask something newer.
 */
export function usePendingAction(): [action: ServerAction | undefined, dismiss: () => void] {
  const newest = yourListStore(({ pending }) => pending[0]);
  const [shown, setShown] = useState<ServerAction>();
  if (newest && (!shown || newest.createdAt > shown.createdAt)) setShown(newest);
  const dismiss = () => {
    // Nobody tells when a question lapses.
    if (shown) noteAction({ ...shown, status: 'expired' });
    setShown(undefined);
  };
  return [shown, dismiss];
}
