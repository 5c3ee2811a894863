import { useEffect } from 'react';
import { toast } from '@/components';
import { memoryEvents } from '@/core/memory';

/** Tells what the hosts keep of a talk. */
export function RememberedToasts() {
  useEffect(
    () =>
      memoryEvents.on('change', ({ card, added }) => {
        if (added && card?.source === 'callin') toast.success('Remembered', card.text);
      }),
    [],
  );
  return null;
}
