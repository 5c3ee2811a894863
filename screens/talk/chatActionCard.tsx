import { useEffect, useRef, useState } from 'react';
import { scrollBehavior } from '@/components';
import { refreshPending, yourListStore } from '@/stores';
import { ActionCard } from '../listening/list/actionCard';

/** The change that a reply has proposed. One that was answered before the chat opened is not shown. */
export function ChatActionCard({ id }: { id: string }) {
  const waiting = yourListStore(({ pending }) => pending.find((action) => action.id === id));
  const [action, setAction] = useState(waiting);
  if (waiting && !action) setAction(waiting);
  const card = useRef<HTMLDivElement>(null);
  const isKnown = action !== undefined;
  useEffect(() => {
    if (!isKnown) {
      void refreshPending();
      return;
    }
    card.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'nearest' });
  }, [isKnown]);
  return (
    action && (
      <div ref={card}>
        <ActionCard action={action} />
      </div>
    )
  );
}
