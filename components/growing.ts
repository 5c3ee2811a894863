import { type RefObject, useEffect, useRef, useState } from 'react';

const partSize = 60;

const scrolls = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowY);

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
    let root = end.current.parentElement;
    while (root && !scrolls(root)) root = root.parentElement;
    const observer = new IntersectionObserver(
      (entries) => entries.at(-1)?.isIntersecting && setDrawn(drawn + partSize),
      { root, rootMargin: '1200px 0px' },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [isWhole, drawn]);
  return { drawn, end: isWhole ? undefined : end };
}
