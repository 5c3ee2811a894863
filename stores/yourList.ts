import { db, type ListItem, watchQuery } from '@/core/db';
import { createStore } from '@/core/flow';

export interface YourListState {
  /** Every item, also those that are dismissed or done long ago. */
  items: readonly ListItem[];
  ready: boolean;
}

export const yourListStore = createStore<YourListState>(() => ({ items: [], ready: false }));

export const startYourList = (): (() => void) =>
  watchQuery(
    () => db.tracker.toArray(),
    (items) =>
      yourListStore.setState((before) => ({ items: keepSame(before.items, items), ready: true })),
  );

/** Rows of items that didn't change needn't be drawn again. */
function keepSame(before: readonly ListItem[], items: readonly ListItem[]): ListItem[] {
  const known = new Map(before.map((item) => [item.id, item]));
  return items.map((item) => {
    const old = known.get(item.id);
    const isSame =
      old?.updatedAt === item.updatedAt && old.mentions?.lastAt === item.mentions?.lastAt;
    return old && isSame ? old : item;
  });
}
