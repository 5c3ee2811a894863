import { Suspense, useRef } from 'react';
import { lazyScreen, useSteadyBelow } from '@/components';
import type { ServerAction } from '@/core/radio';
import './pendingCard.css';

/** It brings the hosts' tools along, for which no list should wait. */
const { screen: ActionCard } = lazyScreen(() => import('./actionCard'), 'ActionCard');

interface PendingCardProps {
  action: ServerAction | undefined;
  onDismiss(): void;
}

/** What the hosts would like to do, on top of a page. They may ask at any time. */
export function PendingCard({ action, onDismiss }: PendingCardProps) {
  const place = useRef<HTMLDivElement>(null);
  useSteadyBelow(place, { onlyUnderPointer: true });
  return (
    <div className="qn-pending" ref={place}>
      {action && (
        <Suspense>
          <ActionCard action={action} onDismiss={onDismiss} />
        </Suspense>
      )}
    </div>
  );
}
