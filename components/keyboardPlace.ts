import { focusable } from './modal';
import { focusPageHeading } from './pageHeading';

/** So long a screen may take to give the focus a place of its own choice. */
const patienceMs = 150;

const regions = '#main, [role="dialog"], nav, .qn-toaster, #root';
const rows = 'li, [role="listitem"]';
const headings = 'h1, h2, h3';

/** Where the focus was in one part of the window. */
interface Place {
  element: HTMLElement;
  region: Element;
  /** Moves along with what stands around it. */
  at: Range;
  row?: { element: Element; list: Element; at: Range; button: number };
}

/**
 * A control that goes, or is switched off, while it has the focus leaves the keyboard and a screen
 * reader at the top of the app. They go on in the next row of its list, else from the heading above:
 * a key that is pressed once more must not press a stranger. Where no heading is in view, the
 * next control has to do.
 */
export function keepKeyboardPlace(): () => void {
  /** The newest first, one for each part of the window. */
  let places: Place[] = [];
  let byKeyboard = false;
  let waiting: ReturnType<typeof setTimeout> | undefined;

  const note = ({ target }: FocusEvent) => {
    const place = placeOf(target as HTMLElement);
    if (!place) return;
    // A closed sheet would stay in memory with its place.
    const others = places.filter(({ region }) => region !== place.region && region.isConnected);
    places = [place, ...others];
  };
  const leave = ({ target, relatedTarget }: FocusEvent) => {
    clearTimeout(waiting);
    if (relatedTarget || !byKeyboard) return;
    waiting = setTimeout(() => {
      // Behind the last control the focus leaves the page, and nobody may hold it back.
      const isLost = document.activeElement === document.body && !canFocus(target as HTMLElement);
      if (!isLost) return;
      places = places.filter(({ region }) => region.isConnected);
      if (!places.some(resume)) focusPageHeading();
    }, patienceMs);
  };
  const press = ({ type }: Event) => {
    byKeyboard = type === 'keydown';
  };
  document.addEventListener('focusin', note);
  document.addEventListener('focusout', leave);
  for (const type of ['keydown', 'pointerdown']) document.addEventListener(type, press, true);
  return () => {
    clearTimeout(waiting);
    document.removeEventListener('focusin', note);
    document.removeEventListener('focusout', leave);
    for (const type of ['keydown', 'pointerdown']) document.removeEventListener(type, press, true);
  };
}

const canFocus = (element: HTMLElement): boolean =>
  element.getClientRects().length > 0 &&
  !element.matches(':disabled') &&
  !element.closest('[inert], [data-state="closed"]');

function placeOf(element: HTMLElement): Place | undefined {
  const region = element.closest(regions);
  if (!region || element === region) return undefined;
  const row = element.closest(rows);
  const list = row?.parentElement;
  return {
    element,
    region,
    at: before(element),
    ...(row &&
      list && {
        row: {
          element: row,
          list,
          at: before(row),
          button: [...row.querySelectorAll('button')].indexOf(element as HTMLButtonElement),
        },
      }),
  };
}

function before(element: Element): Range {
  const range = document.createRange();
  range.setStartBefore(element);
  range.collapse(true);
  return range;
}

/** Whether the focus has found a place there. */
function resume({ element, region, at, row }: Place): boolean {
  if (region.matches('.qn-toaster')) return false;
  if (take(element)) return true;
  // Another button of the same row does something else.
  if (row?.list.isConnected && !row.element.isConnected) {
    const others = [...row.list.children].filter((other) => other.matches(rows));
    const next = others.find((other) => row.at.comparePoint(other, 0) >= 0) ?? others.at(-1);
    const buttons = next?.querySelectorAll('button');
    if (take(buttons?.[row.button]) || take(next?.querySelector<HTMLElement>(focusable)))
      return true;
  }
  const isAbove = (element: Element) => at.comparePoint(element, 0) < 0;
  const shown = [...region.querySelectorAll<HTMLElement>(`${headings}, ${focusable}`)].filter(
    isInView,
  );
  const heading = shown.findLast((element) => element.matches(headings) && isAbove(element));
  if (heading) heading.tabIndex = -1;
  return (
    take(heading) ||
    take(shown.find((element) => !isAbove(element))) ||
    take(shown.at(-1)) ||
    take(region as HTMLElement)
  );
}

function isInView(element: HTMLElement): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return top >= 0 && bottom <= innerHeight;
}

function take(element: HTMLElement | null | undefined): boolean {
  if (!element || !canFocus(element)) return false;
  element.focus({ preventScroll: true });
  return document.activeElement === element;
}
