import { type RefObject, useEffect } from 'react';

/**
 * What comes late above a page's content pushes out of the window what stands over it, not the
 * content from under the pointer; and when it goes, that comes back.
 */
export function useSteadyBelow(
  place: RefObject<HTMLElement | null>,
  /** Who points elsewhere sees what comes in full. */
  { onlyUnderPointer = false } = {},
): void {
  useEffect(() => {
    const above = place.current;
    const content = above?.nextElementSibling;
    const page = above?.closest('main');
    if (!content || !page) return;
    const look = () => ({ top: content.getBoundingClientRect().top, width: page.clientWidth });
    // A finger that was there comes back for the next row; a mouse that has left is elsewhere.
    let isPointedAt = !onlyUnderPointer;
    const point = ({ target }: PointerEvent) => {
      const where = above.compareDocumentPosition(target as Node);
      isPointedAt = !onlyUnderPointer || where === Node.DOCUMENT_POSITION_FOLLOWING;
    };
    const leave = ({ pointerType }: PointerEvent) => {
      if (pointerType === 'mouse') isPointedAt = !onlyUnderPointer;
    };
    let seen = look();
    const onScroll = () => {
      seen = look();
    };
    const watching = new ResizeObserver(() => {
      const { top, width } = look();
      if (width === seen.width && isPointedAt) page.scrollTop += top - seen.top;
      seen = look();
    });
    watching.observe(above);
    page.addEventListener('scroll', onScroll, { passive: true });
    page.addEventListener('pointerover', point);
    page.addEventListener('pointerleave', leave);
    return () => {
      watching.disconnect();
      page.removeEventListener('scroll', onScroll);
      page.removeEventListener('pointerover', point);
      page.removeEventListener('pointerleave', leave);
    };
  }, [place, onlyUnderPointer]);
}
