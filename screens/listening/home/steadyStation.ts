import { type RefObject, useEffect } from 'react';

/**
 * A notice that comes late pushes the greeting out of the window, not the station from under the
 * pointer; and one that goes brings the greeting back.
 */
export function useSteadyStation(notices: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const above = notices.current;
    const station = above?.nextElementSibling;
    const page = above?.closest('main');
    if (!station || !page) return;
    const look = () => ({ top: station.getBoundingClientRect().top, width: page.clientWidth });
    let seen = look();
    const onScroll = () => {
      seen = look();
    };
    const watching = new ResizeObserver(() => {
      const { top, width } = look();
      if (width === seen.width) page.scrollTop += top - seen.top;
      seen = look();
    });
    watching.observe(above);
    page.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      watching.disconnect();
      page.removeEventListener('scroll', onScroll);
    };
  }, [notices]);
}
