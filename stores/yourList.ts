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
    (items) => yourListStore.setState({ items, ready: true }),
  );
