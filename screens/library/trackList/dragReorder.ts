import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';

/** Every row that can be dragged carries this mark: `<li {...reorderRow}>`. */
export const reorderRow = { 'data-reorder-row': '' };
const rowSelector = '[data-reorder-row]';

const usualPitch = 56;

interface Drag {
  from: number;
  to: number;
  /** How far the pointer went, and how far apart two rows lie. */
  dy: number;
  pitch: number;
}

export interface DragReorder {
  dragging: boolean;
  draggingIndex?: number;
  /** For the row's grip: a focusable element, whose own name these props give. */
  handleProps(index: number): HandleProps;
  /** For the row itself. */
  rowStyle(index: number): CSSProperties | undefined;
}

export interface HandleProps {
  'aria-label': string;
  style: CSSProperties;
  onPointerDown(event: PointerEvent<HTMLElement>): void;
  onKeyDown(event: KeyboardEvent<HTMLElement>): void;
}

/**
 * Puts the rows of a list in a new order, by dragging or with Alt and the arrow keys. `onMove`
 * gets the row's old and new position and should change the list at once: in between, the rows
 * would jump back.
 */
export function useDragReorder(
  count: number,
  onMove: (from: number, to: number) => void,
): DragReorder {
  const [drag, setDrag] = useState<Drag>();
  // A drag outlives the drawing in which it began.
  const move = useRef(onMove);
  move.current = onMove;

  function start(event: PointerEvent<HTMLElement>, from: number): void {
    const handle = event.currentTarget;
    const row = handle.closest<HTMLElement>(rowSelector);
    if (event.button !== 0 || !row) return;
    event.preventDefault();
    handle.focus({ preventScroll: true });
    const startY = event.clientY;
    const pitch = rowPitch(row);
    let to = from;
    const listening = new AbortController();
    const follow = ({ type, pointerId, clientY }: globalThis.PointerEvent) => {
      if (pointerId !== event.pointerId) return;
      if (type === 'pointermove') {
        const dy = clientY - startY;
        to = Math.max(0, Math.min(count - 1, from + Math.round(dy / pitch)));
        setDrag({ from, to, dy, pitch });
        return;
      }
      listening.abort();
      setDrag(undefined);
      if (to !== from) move.current(from, to);
    };
    handle.setPointerCapture(event.pointerId);
    // The handle itself would miss the end: a row that is scrolled far away is no longer drawn.
    for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const)
      document.addEventListener(type, follow, { signal: listening.signal });
    setDrag({ from, to, dy: 0, pitch });
  }

  function step(event: KeyboardEvent<HTMLElement>, index: number): void {
    const by = event.altKey ? { ArrowUp: -1, ArrowDown: 1 }[event.key] : undefined;
    if (!by) return;
    event.preventDefault();
    const to = index + by;
    if (to >= 0 && to < count) move.current(index, to);
  }

  return {
    dragging: drag !== undefined,
    draggingIndex: drag?.from,
    handleProps: (index) => ({
      'aria-label': 'Drag to reorder (Alt+Up / Alt+Down)',
      style: { touchAction: 'none', cursor: 'grab' },
      onPointerDown: (event) => start(event, index),
      onKeyDown: (event) => step(event, index),
    }),
    rowStyle: (index) => drag && rowStyle(index, drag),
  };
}

function rowPitch(row: HTMLElement): number {
  const { top, height } = row.getBoundingClientRect();
  const next = row.nextElementSibling;
  const pitch = next?.matches(rowSelector) ? next.getBoundingClientRect().top - top : height;
  return pitch || usualPitch;
}

function rowStyle(index: number, { from, to, dy, pitch }: Drag): CSSProperties {
  if (index === from) {
    return { transform: `translateY(${dy}px)`, position: 'relative', zIndex: 1 };
  }
  // Only during the drag: at its end the rows already stand where they moved to.
  const transition = 'transform var(--fast) var(--ease)';
  if (index > from && index <= to) return { transition, transform: `translateY(${-pitch}px)` };
  if (index < from && index >= to) return { transition, transform: `translateY(${pitch}px)` };
  return { transition };
}
