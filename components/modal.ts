import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { type Layer, type LayerKind, type LayerLevel, openLayer } from './layers';

/** Lets the panel's way in begin before the focus moves, so the browser does not scroll to it. */
const focusDelayMs = 30;

/** What Tab stops at. */
export const focusable =
  ':is(a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex])' +
  ':not([tabindex="-1"], [type="radio"]:not(:checked))';

/**
 * Keeps keys and focus inside a panel that lies over the page, and gives the focus back to where it
 * was. The result is the level the panel lies on, for its class.
 */
export function useModal(
  kind: LayerKind,
  open: boolean,
  panel: RefObject<HTMLElement | null>,
  onEscape: () => void,
  { ofPage }: Pick<Layer, 'ofPage'> = {},
): LayerLevel {
  const [level, setLevel] = useState<LayerLevel>(kind);
  // Asked while rendering: a field of the panel may take the focus before any effect runs.
  const [opened, setOpened] = useState<{ from: Element | null }>();
  if (open !== Boolean(opened)) setOpened(open ? { from: document.activeElement } : undefined);
  const close = useEffectEvent(onEscape);

  // No layout effect: React undoes a change of focus that happens while it commits.
  useEffect(() => {
    if (!opened) return;
    // A panel that closed for this one has just given the focus back to where both lead.
    const { activeElement: given, body } = document;
    const isGivenBack = given && given !== body && !panel.current?.contains(given);
    const from = isGivenBack ? given : opened.from;
    const place = document.createRange();
    const keepPlace = () => {
      const { activeElement } = document;
      if (!activeElement || !panel.current?.contains(activeElement)) return;
      place.setStartBefore(activeElement);
      place.collapse(true);
    };
    keepPlace();
    document.addEventListener('focusin', keepPlace);
    const layer = openLayer({
      kind,
      ofPage,
      onKeyDown(event) {
        if (event.key === 'Tab') keepInside(event, panel.current, place);
        if (event.key !== 'Escape') return;
        event.preventDefault();
        event.stopPropagation();
        // A key that is held closes no more than one that is pressed.
        if (!event.repeat) close();
      },
    });
    setLevel(layer.level);
    const focusing = setTimeout(() => moveFocusInto(panel.current), focusDelayMs);
    return () => {
      clearTimeout(focusing);
      document.removeEventListener('focusin', keepPlace);
      layer.close();
      // A panel that closes at the same time gives the focus further back.
      if (from instanceof HTMLElement && !from.closest('[data-state="closed"]'))
        from.focus({ preventScroll: true });
    };
  }, [opened, kind, panel, ofPage]);

  return level;
}

function moveFocusInto(panel: HTMLElement | null): void {
  const marked = panel?.querySelector<HTMLElement>('[data-autofocus]');
  if (marked) marked.focus({ preventScroll: true });
  else if (!panel?.contains(document.activeElement)) panel?.focus({ preventScroll: true });
}

/** `place` is where the focus last was: a control that has it may go away or be disabled. */
function keepInside(event: KeyboardEvent, panel: HTMLElement | null, place: Range): void {
  if (!panel) return;
  const stops = [...panel.querySelectorAll<HTMLElement>(focusable)].filter(
    (element) => element.getClientRects().length > 0,
  );
  const active = document.activeElement;
  const back = event.shiftKey;
  // The browser takes the focus from a disabled control only with the next frame, and Tab from none.
  const lost = !panel.contains(active) || active?.matches(':disabled') === true;
  const wraps = back ? active === stops[0] || active === panel : active === stops.at(-1);
  if (stops.length === 0 || !(wraps || lost)) return;
  event.preventDefault();
  const passed = lost ? stops.filter((stop) => place.comparePoint(stop, 0) < 0).length : 0;
  stops.at(back ? passed - 1 : passed % stops.length)?.focus();
}
