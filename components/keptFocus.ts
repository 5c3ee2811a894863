import { type RefObject, useEffect, useRef } from 'react';

/** It still shows, on its way out, and takes no keys any more. */
const isLeaving = (element: Element | null) => Boolean(element?.closest('[inert]'));

/**
 * Keeps the keyboard's place in a list whose rows come and go: a button that disappears leaves the
 * focus nowhere, so the next one gets it, or the last one before.
 */
export function useKeptFocus(list: RefObject<HTMLElement | null>, rowSelector: string): void {
  const place = useRef<number>(undefined);

  // With every drawing: the list may come and go while its page stays.
  useEffect(() => {
    const element = list.current;
    if (!element) return;
    const note = ({ target }: FocusEvent) => {
      if (target === element) return;
      const focused = target as Element;
      const row = focused.closest(rowSelector);
      // Who points at things doesn't miss the focus, and a card that has it would stay.
      const byKeyboard = focused.matches(':focus-visible');
      place.current =
        row && byKeyboard ? [...element.querySelectorAll(rowSelector)].indexOf(row) : undefined;
    };
    // An element may lose the focus just before it is taken away: whether it left or was taken is
    // known only afterwards.
    const leave = ({ target }: FocusEvent) =>
      queueMicrotask(() => {
        const isThere = (target as Element).isConnected && !isLeaving(target as Element);
        const left = isThere && !element.contains(document.activeElement);
        if (left) place.current = undefined;
      });
    const point = () => {
      place.current = undefined;
    };
    element.addEventListener('focusin', note);
    element.addEventListener('focusout', leave);
    element.addEventListener('pointerdown', point);
    return () => {
      element.removeEventListener('focusin', note);
      element.removeEventListener('focusout', leave);
      element.removeEventListener('pointerdown', point);
    };
  });

  // After every drawing: the one that takes the row away can't be told from the others.
  useEffect(() => {
    const element = list.current;
    const { activeElement, body } = document;
    if (!element || place.current === undefined) return;
    const isLost = activeElement === body || activeElement === element || isLeaving(activeElement);
    if (!isLost) return;
    const buttons = [...element.querySelectorAll(rowSelector)].map((row) =>
      isLeaving(row) ? null : row.querySelector<HTMLElement>('button:enabled'),
    );
    const next =
      buttons.slice(place.current).find(Boolean) ??
      buttons.slice(0, place.current).findLast(Boolean) ??
      element;
    next.focus({ preventScroll: true });
  });
}

/** For a button that removes its row: the keyboard goes on from the same button of a neighbour. */
export function focusNeighbour(pressed: HTMLButtonElement): void {
  const row = pressed.closest('li, [role="listitem"]');
  const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
  const at = row ? [...row.querySelectorAll('button')].indexOf(pressed) : -1;
  neighbour?.querySelectorAll('button')[at]?.focus({ preventScroll: true });
}
