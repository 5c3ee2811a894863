import { useEffect, useState } from 'react';

/**
 * What comes and goes with a transition stays mounted until it is out, and is painted once in its
 * closed look before it opens. `ms` is the length of the way out, by default the slow transition's.
 */
export function useMountTransition(
  open: boolean,
  ms = 250,
): { mounted: boolean; visible: boolean } {
  const [mounted, setMounted] = useState(open);
  const [visible, setVisible] = useState(false);
  if (open && !mounted) setMounted(true);
  if (!open && visible) setVisible(false);

  useEffect(() => {
    if (!open) {
      const leaving = setTimeout(() => setMounted(false), ms);
      return () => clearTimeout(leaving);
    }
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setVisible(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [open, ms]);

  return { mounted, visible };
}
