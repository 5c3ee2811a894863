import { type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

type Rows = readonly [first: number, end: number];

/** A list opens with so many rows: enough for any screen, and few, for each search draws them anew. */
const atFirst = 60;
const atMost = 200;
/** Rows drawn ahead of those in sight, in steps so that a scroll rarely draws anything. */
const ahead = 40;
/** After a leap fewer: a dragged scroll bar leaps at every frame. */
const aheadOfLeap = 6;
const step = 10;

/** The rows to draw, given those drawn and those in sight. */
export function rowsInReach([first, end]: Rows, [top, bottom]: Rows, count: number): Rows {
  const from = Math.max(0, Math.floor((top - ahead) / step) * step);
  const to = Math.min(count, Math.ceil((bottom + ahead) / step) * step);
  if (from >= end || to <= first) {
    return [
      Math.max(0, Math.floor(top - aheadOfLeap)),
      Math.min(count, Math.ceil(bottom + aheadOfLeap)),
    ];
  }
  const wider: Rows = [Math.min(first, from), Math.max(end, to)];
  if (wider[1] - wider[0] <= atMost) return wider;
  return from < first ? [wider[0], wider[0] + atMost] : [wider[1] - atMost, wider[1]];
}

interface DrawnRows {
  rows: Rows;
  /** A row out of reach that has the focus: with it gone, the keyboard would lose its place. */
  held?: number;
}

/** Follows the scrolling of whatever the list stands in. All its rows have one height. */
export function useRowsInReach(list: RefObject<HTMLElement | null>, count: number): DrawnRows {
  const [drawn, setDrawn] = useState<DrawnRows>({ rows: [0, atFirst] });
  const latest = useRef<Rows>(drawn.rows);
  const many = count > atFirst;
  useEffect(() => {
    if (!many) return;
    const follow = (): DrawnRows | undefined => {
      const box = list.current?.getBoundingClientRect();
      if (!box?.height) return undefined;
      const rowAt = (y: number) => ((y - box.top) / box.height) * count;
      const last = latest.current;
      const next = rowsInReach(last, [rowAt(0), rowAt(window.innerHeight)], count);
      if (next[0] === last[0] && next[1] === last[1]) return undefined;
      latest.current = next;
      const row = document.activeElement?.closest('[aria-posinset]');
      const at = row && list.current?.contains(row) ? Number(row.ariaPosInSet) - 1 : -1;
      return { rows: next, held: at >= 0 && (at < next[0] || at >= next[1]) ? at : undefined };
    };
    const draw = () => {
      const next = follow();
      if (next) setDrawn(next);
    };
    // Drawn within the event: a dragged scroll bar would show an empty list until the next frame.
    const drawAtOnce = () => {
      const next = follow();
      if (next) flushSync(() => setDrawn(next));
    };
    draw();
    document.addEventListener('scroll', drawAtOnce, { capture: true, passive: true });
    window.addEventListener('resize', draw);
    return () => {
      document.removeEventListener('scroll', drawAtOnce, true);
      window.removeEventListener('resize', draw);
    };
  }, [list, count, many]);
  // A short list is drawn whole. Of any list the rows in sight may go before anything scrolls.
  if (!many || drawn.rows[0] >= count) return { rows: [Math.max(0, count - atFirst), count] };
  return drawn.held !== undefined && drawn.held >= count ? { rows: drawn.rows } : drawn;
}
