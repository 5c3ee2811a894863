import { Suspense } from 'react';
import { lazyScreen } from '@/components';
import type { ServerAction } from '@/core/radio';

/** It brings the hosts' tools along, for which no list should wait. */
const { screen: ActionCard } = lazyScreen(() => import('./actionCard'), 'ActionCard');

interface PendingCardProps {
  action: ServerAction | undefined;
  onDismiss(): void;
}

/** What the hosts would like to do, on top of a page. */
export function PendingCard({ action, onDismiss }: PendingCardProps) {
  return (
    action && (
      <Suspense>
        <ActionCard action={action} onDismiss={onDismiss} />
      </Suspense>
    )
  );
}
