import { useEffect } from 'react';
import { refreshPending, yourListStore } from '@/stores';
import { ActionCard } from '../listening/list/actionCard';

/** The change that a host asks about, for as long as it waits for the answer. */
export function CallAction({ id }: { id: string }) {
  const action = yourListStore(({ pending }) => pending.find((action) => action.id === id));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question is news of the server
  useEffect(() => void refreshPending(), [id]);
  return action && <ActionCard action={action} />;
}
