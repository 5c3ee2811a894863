import { type RefObject, useEffect } from 'react';
import { routeStore, scrollBehavior } from '@/components';

const firstLookMs = 250;
/** What says that the listener has taken over. */
const takeOvers = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const;

/**
 * Brings the card that the address names to the top of the view. The cards above it are still
 * loading then and would push it away, so it is held there until the listener does something.
 */
export function useShownCard(page: RefObject<HTMLElement | null>, ready: boolean): void {
  const shown = routeStore(({ path, query }) =>
    path === '/settings/connections' ? query.show : undefined,
  );
  useEffect(() => {
    if (!ready || !shown || !page.current) return;
    const left = new AbortController();
    const { signal } = left;
    const toTop = (behavior: ScrollBehavior) =>
      document.getElementById(shown)?.scrollIntoView({ behavior, block: 'start' });
    const column = page.current;
    let { offsetHeight } = column;
    const growing = new ResizeObserver(() => {
      if (offsetHeight === column.offsetHeight) return;
      offsetHeight = column.offsetHeight;
      toTop('instant');
    });
    const start = setTimeout(() => {
      offsetHeight = column.offsetHeight;
      toTop(scrollBehavior());
      growing.observe(column);
    }, firstLookMs);
    signal.addEventListener('abort', () => {
      clearTimeout(start);
      growing.disconnect();
    });
    for (const event of takeOvers) {
      window.addEventListener(event, () => left.abort(), { signal, capture: true, passive: true });
    }
    return () => left.abort();
  }, [page, ready, shown]);
}
