import { type RefObject, useEffect, useRef, useState } from 'react';
import { scrollRegion } from './scrollRegion';

const partSize = 60;

/**
 * How much of a long list is drawn: more as the listener comes near its end. Until it is whole, an
 * element with this `ref` ends it.
 */
export function useGrowing<End extends Element>(
  total: number,
): { drawn: number; end: RefObject<End | null> | undefined } {
  const [drawn, setDrawn] = useState(partSize);
  const end = useRef<End>(null);
  const isWhole = drawn >= total;
  useEffect(() => {
    if (isWhole || !end.current) return;
    const observer = new IntersectionObserver(
      (entries) => entries.at(-1)?.isIntersecting && setDrawn(drawn + partSize),
      { root: scrollRegion(end.current), rootMargin: '1200px 0px' },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [isWhole, drawn]);
  return { drawn, end: isWhole ? undefined : end };
}
