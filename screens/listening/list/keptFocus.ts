import { type RefObject, useEffect, useRef } from 'react';

/**
 * Keeps the keyboard's place in a list whose rows come and go: when the row that had the focus is
 * gone, the one that took its place gets it. A button that disappears leaves the focus nowhere.
 */
export function useKeptFocus(list: RefObject<HTMLElement | null>, rowSelector: string): void {
  const place = useRef<number>(undefined);

  useEffect(() => {
    const element = list.current;
    if (!element) return;
    const note = ({ target }: FocusEvent) => {
      const row = (target as Element).closest(rowSelector);
      const index = row ? [...element.querySelectorAll(rowSelector)].indexOf(row) : -1;
      place.current = index < 0 ? undefined : index;
    };
    // An element may lose the focus just before it is taken away: whether it left or was taken is
    // known only afterwards.
    const leave = ({ target }: FocusEvent) =>
      queueMicrotask(() => {
        const left = (target as Element).isConnected && !element.contains(document.activeElement);
        if (left) place.current = undefined;
      });
    element.addEventListener('focusin', note);
    element.addEventListener('focusout', leave);
    return () => {
      element.removeEventListener('focusin', note);
      element.removeEventListener('focusout', leave);
    };
  }, [list, rowSelector]);

  // After every drawing: the one that takes the row away can't be told from the others.
  useEffect(() => {
    const element = list.current;
    if (!element || place.current === undefined || document.activeElement !== document.body) return;
    const rows = element.querySelectorAll(rowSelector);
    const row = rows[Math.min(place.current, rows.length - 1)];
    const next = row?.querySelector<HTMLElement>('button') ?? element;
    next.focus({ preventScroll: true });
  });
}
