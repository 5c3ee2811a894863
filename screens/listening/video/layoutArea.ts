/*
 * Measures the free part of the window from the page as it is now, so an answer holds for the
 * moment of the call. On desktop the main area, player bar and sidebar set the limits; on a phone
 * the safe insets and the docked bars do. An open full sheet covers those bars, so they are then
 * left out.
 */
import type { LayoutArea } from './videoLayout';

const margin = 8;

const rectOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();

const isFullSheetOpen = () =>
  document.querySelector('.qn-sheet-root[data-state="open"] .qn-sheet--full') !== null;

let probe: HTMLElement | undefined;

/** What a notch or a rounded corner takes from the screen, which only a styled element can tell. */
function safeInsets() {
  if (!probe) {
    probe = document.createElement('div');
    probe.style.cssText =
      'position:fixed;visibility:hidden;pointer-events:none;padding:var(--safe-top,0px) var(--safe-right,0px) var(--safe-bottom,0px) var(--safe-left,0px)';
    document.body.append(probe);
  }
  // The computed style is read anew on each call, so the one probe also reports insets that have
  // changed since it was made.
  const { paddingTop, paddingRight, paddingBottom, paddingLeft } = getComputedStyle(probe);
  const [top = 0, right = 0, bottom = 0, left = 0] = [
    paddingTop,
    paddingRight,
    paddingBottom,
    paddingLeft,
  ].map((length) => Number.parseFloat(length) || 0);
  return { top, right, bottom, left };
}

/** The part of the window that neither the player nor the navigation takes. */
export function layoutArea(): LayoutArea {
  const viewport = { w: innerWidth, h: innerHeight };
  const covered = isFullSheetOpen();
  // The layout the app has set on itself wins over the width of the window.
  const said = document.querySelector<HTMLElement>('.qn-app')?.dataset.layout;
  const isDesktop = said ? said === 'desktop' : matchMedia('(min-width: 900px)').matches;
  if (isDesktop) {
    // While covered, these are undefined and the plain margin applies: a window 800 pixels high
    // gives a bottom of 792.
    const [main, bar, side] = covered
      ? []
      : [rectOf('.qn-main'), rectOf('.qn-playerbar'), rectOf('.qn-sidebar')];
    return {
      layout: 'desktop',
      viewport,
      top: main?.top ?? margin,
      bottom: bar?.top ?? viewport.h - margin,
      left: side ? side.right + margin : margin,
      right: viewport.w - margin,
    };
  }
  const safe = safeInsets();
  // An element that is missing or has no height takes no room and is dropped. In a window 800
  // high, with a bottom inset of 34 and a bar starting at 716, the bottom is the smaller of 766
  // and 716.
  const docks = covered
    ? []
    : ['.qn-mini-dock .qn-mini', '.qn-mini-dock .qn-onair--mini', '.qn-tabbar']
        .map(rectOf)
        .flatMap((rect) => (rect?.height ? [rect.top] : []));
  return {
    layout: 'phone',
    viewport,
    top: safe.top,
    bottom: Math.min(viewport.h - safe.bottom, ...docks),
    left: safe.left,
    right: viewport.w - safe.right,
  };
}
