import { useRef } from 'react';
import { runAction } from '@/components';

/**
 * Runs actions of which one is enough at a time: the second press of a double click would save
 * what is new once more.
 */
export function useOneAction(): (action: () => Promise<unknown>) => Promise<void> {
  const running = useRef(false);
  return async (action) => {
    if (running.current) return;
    running.current = true;
    await runAction(action);
    running.current = false;
  };
}
