import type { ListItem } from '@/core/db';
import { cleanText, dayMs } from '@/core/text';

export const cleanWhat = (what: string) => cleanText(what, 160);

/** An item's words for the listener's eyes. What was typed is over once the item is reworded. */
export const listItemText = ({ what, typed }: Pick<ListItem, 'what' | 'typed'>): string =>
  typed && cleanWhat(typed) === what ? typed : what;

export const isClosed = ({ status }: ListItem) => status === 'done' || status === 'dismissed';

/** An item snoozed until now is open again, though nothing has changed it yet. */
export const isListItemOpen = ({ status, snoozedUntil = 0 }: ListItem, now: number) =>
  status === 'open' || (status === 'snoozed' && snoozedUntil <= now);

const plainDate = /^(\d{4})-(\d\d)-(\d\d)$/;
export const isAllDay = ({ due = '', dueAllDay }: ListItem) => !!dueAllDay || plainDate.test(due);

export function listItemDueAt({
  remindAt,
  due,
}: Pick<ListItem, 'remindAt' | 'due'>): number | undefined {
  if (remindAt !== undefined) return remindAt;
  if (!due) return undefined;
  const date = plainDate.exec(due)?.slice(1).map(Number);
  const at = date
    ? new Date(date[0] ?? 0, (date[1] ?? 1) - 1, date[2], 23, 59).getTime()
    : Date.parse(due);
  return Number.isNaN(at) ? undefined : at;
}

const dated = (item: ListItem) => ({
  item,
  due: listItemDueAt(item) ?? Number.MAX_SAFE_INTEGER,
  changedAt: item.updatedAt,
});
type Dated = ReturnType<typeof dated>;

/** The soonest first, then what changed last. */
const byDue = (a: Dated, b: Dated): number => a.due - b.due || b.changedAt - a.changedAt;

export const byListItemDue = (a: ListItem, b: ListItem): number => byDue(dated(a), dated(b));

/** The same for a long list: each date is read once, not at every comparison. */
export const sortListItems = (items: readonly ListItem[]): ListItem[] =>
  items
    .map(dated)
    .sort(byDue)
    .map(({ item }) => item);

export const closedAt = (item: ListItem) => item.doneAt ?? item.updatedAt;

/** What the Your list screen shows: done items stay for a week. */
export const visibleListItems = (items: readonly ListItem[], now: number) =>
  items.filter(
    (item) =>
      item.status !== 'dismissed' && (item.status !== 'done' || now - closedAt(item) <= 7 * dayMs),
  );

/** The items that go: closed long ago, or beyond what a list can hold. */
export function prunableListItems(items: readonly ListItem[], now: number): ListItem[] {
  const old = items.filter((item) => isClosed(item) && now - closedAt(item) > 30 * dayMs);
  const live = items.filter((item) => !isClosed(item));
  const surplus = live
    .filter((item) => item.source.type !== 'you' && !item.gtask)
    .sort((a, b) => Number(!!a.due) - Number(!!b.due) || a.updatedAt - b.updatedAt)
    .slice(0, Math.max(0, live.length - 400));
  return [...old, ...surplus];
}
