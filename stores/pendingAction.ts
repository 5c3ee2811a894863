import { useEffect, useState } from 'react';
import type { ListItem } from '@/core/db';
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
  const userId = sessionStore(({ session }) => session?.user.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another account has other questions
  useEffect(() => void refreshPending(), [userId]);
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

/**
 * Has the hosts ask whether an item that was ticked off is done in Google Tasks, too. The function
 * it gives takes the question back.
 */
export function askGoogleTasks(item: ListItem, onAsked: () => void): () => void {
  let isWanted = true;
  const asking = import('./onDemand').then(async ({ cancelAction, completeGoogleTask }) => {
    const action = await completeGoogleTask(item);
    if (action && isWanted) onAsked();
    return () => action && cancelAction(action);
  });
  // The item stays ticked off here, whatever Google has.
  asking.catch(() => {});
  return () => {
    isWanted = false;
    asking.then((cancel) => cancel()).catch(() => {});
  };
}
