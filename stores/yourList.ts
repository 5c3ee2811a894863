import { db, type ListItem, watchQuery } from '@/core/db';
import { createStore } from '@/core/flow';
import type { ServerAction } from '@/core/radio';

export interface YourListState {
  /** Every item, also those that are dismissed or done long ago. */
  items: readonly ListItem[];
  ready: boolean;
  /** What the hosts would do in other accounts, and the listener has not answered: the newest first. */
  pending: readonly ServerAction[];
}

export const yourListStore = createStore<YourListState>(() => ({
  items: [],
  ready: false,
  pending: [],
}));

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

const isOpen = ({ status, expiresAt }: ServerAction) =>
  status === 'proposed' && expiresAt > Date.now();

/** Every change of an action passes here, whoever made it. `pending` is a new list each time. */
export function noteAction(action: ServerAction): void {
  yourListStore.setState(({ pending }) => {
    const others = pending.filter(({ id }) => id !== action.id);
    const open = isOpen(action) ? [action, ...others] : others;
    return { pending: open.sort((a, b) => b.createdAt - a.createdAt) };
  });
}
