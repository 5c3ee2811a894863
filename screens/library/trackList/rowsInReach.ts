import { type RefObject, useEffect, useState } from 'react';

type Rows = readonly [first: number, end: number];

/** A list opens with so many rows: enough for any screen, and few, for each search draws them anew. */
const atFirst = 60;
const atMost = 200;
/** Rows drawn ahead of those in sight, in steps so that a scroll rarely draws anything. */
const ahead = 40;
const step = 10;

/** The rows to draw, given those drawn and those in sight. */
export function rowsInReach([first, end]: Rows, [top, bottom]: Rows, count: number): Rows {
  const from = Math.max(0, Math.floor((top - ahead) / step) * step);
  const to = Math.min(count, Math.ceil((bottom + ahead) / step) * step);
  if (from >= end || to <= first) return [from, to];
  const wider: Rows = [Math.min(first, from), Math.max(end, to)];
  if (wider[1] - wider[0] <= atMost) return wider;
  return from < first ? [wider[0], wider[0] + atMost] : [wider[1] - atMost, wider[1]];
}

/** Follows the scrolling of whatever the list stands in. All its rows have one height. */
export function useRowsInReach(list: RefObject<HTMLElement | null>, count: number): Rows {
  const [rows, setRows] = useState<Rows>([0, atFirst]);
  const many = count > atFirst;
  useEffect(() => {
    if (!many) return;
    const follow = () => {
      const box = list.current?.getBoundingClientRect();
      if (!box?.height) return;
      const rowAt = (y: number) => ((y - box.top) / box.height) * count;
      setRows((drawn) => {
        const next = rowsInReach(drawn, [rowAt(0), rowAt(window.innerHeight)], count);
        return next[0] === drawn[0] && next[1] === drawn[1] ? drawn : next;
      });
    };
    follow();
    document.addEventListener('scroll', follow, { capture: true, passive: true });
    window.addEventListener('resize', follow);
    return () => {
      document.removeEventListener('scroll', follow, true);
      window.removeEventListener('resize', follow);
    };
  }, [list, count, many]);
  // A short list is drawn whole. Of any list the rows in sight may go before anything scrolls.
  return many && rows[0] < count ? rows : [Math.max(0, count - atFirst), count];
}
