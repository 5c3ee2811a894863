import { useEffect, useState } from 'react';
import { minuteMs } from '@/core/text';

/** The time, for texts such as "3 min ago" that must not stand still. */
export function useNow(everyMs = minuteMs): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const ticking = setInterval(() => setNow(Date.now()), everyMs);
    return () => clearInterval(ticking);
  }, [everyMs]);
  return now;
}
