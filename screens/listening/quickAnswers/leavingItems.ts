/*
 * Keeps entries in a displayed list for a while after they drop out of the data, so that they can
 * be shown leaving. Each render merges the list shown last with the present items. An effect then
 * stores the result for the next merge and starts a timer per departed key; when it ends, the key
 * goes into gone and a redraw leaves the entry out.
 */
import { useEffect, useReducer, useRef } from 'react';

export interface LeavingItem<T> {
  key: string;
  item: T;
  leaving: boolean;
}

/** The items of now, and in their old places those that are on their way out. */
export function withLeaving<T>(
  before: readonly LeavingItem<T>[],
  items: readonly T[],
  keyOf: (item: T) => string,
  gone: ReadonlySet<string>,
): LeavingItem<T>[] {
  const current = items.map((item) => ({ key: keyOf(item), item, leaving: false }));
  const list: LeavingItem<T>[] = [];
  let next = 0;
  for (const old of before) {
    const index = current.findIndex(({ key }) => key === old.key);
    // An index below next was already added by an earlier slice, as after a reorder, and is
    // skipped. From A, B, C to A, C the result is A, B leaving, C.
    if (index >= next) {
      list.push(...current.slice(next, index + 1));
      next = index + 1;
    } else if (index < 0 && !gone.has(old.key)) list.push({ ...old, leaving: true });
  }
  return [...list, ...current.slice(next)];
}

/** Keeps what has left the list for as long as its way out takes. */
export function useLeavingItems<T>(
  items: readonly T[],
  keyOf: (item: T) => string,
  leaveMs: number,
): LeavingItem<T>[] {
  const shown = useRef<LeavingItem<T>[]>([]);
  const gone = useRef(new Set<string>());
  const timers = useRef(new Map<string, ReturnType<typeof setTimeout>>());
  const [, redraw] = useReducer((n: number) => n + 1, 0);
  const list = withLeaving(shown.current, items, keyOf, gone.current);

  useEffect(() => {
    shown.current = list;
    for (const { key, leaving } of list) {
      if (!leaving) {
        // An item that came back must not be dropped by its old timer, and has to be able to leave
        // again later.
        clearTimeout(timers.current.get(key));
        timers.current.delete(key);
        gone.current.delete(key);
      } else if (!timers.current.has(key)) {
        const leave = () => {
          timers.current.delete(key);
          gone.current.add(key);
          redraw();
        };
        timers.current.set(key, setTimeout(leave, leaveMs));
      }
    }
  });
  useEffect(() => {
    const running = timers.current;
    return () => {
      for (const timer of running.values()) clearTimeout(timer);
      running.clear();
    };
  }, []);
  return list;
}
