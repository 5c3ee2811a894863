/** What moves when the page around an element is scrolled; nothing where that is the window. */
export function scrollRegion(element: Element | null | undefined): HTMLElement | null {
  let region = element?.parentElement ?? null;
  while (region && !/auto|scroll/.test(getComputedStyle(region).overflowY))
    region = region.parentElement;
  return region;
}

/** Smooth, unless the listener asked their device for less motion. */
export const scrollBehavior = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth';
