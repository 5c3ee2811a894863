/*
 * Picks the items a filter shows and sorts them into titled groups. Items are first cut to the
 * visible ones, then to those of the filter, then sorted, and the grouping afterwards keeps that
 * order. Pass the same `now` to the choosing and the grouping, or an item whose snooze ends in
 * between is judged two ways.
 */
import type { ListItem } from '@/core/db';
import { isListItemOpen, sortListItems, visibleListItems } from '@/core/memory';
import { dueDay } from './itemTexts';

/**
 * `as const` keeps the values literal, and ListFilter is derived from them, so a new entry here
 * widens that type too.
 */
export const listFilters = [
  { value: 'all', label: 'All' },
  { value: 'todo', label: 'To do' },
  { value: 'waiting', label: 'Waiting' },
  { value: 'deadline', label: 'Deadlines' },
  { value: 'bill', label: 'Bills' },
  { value: 'invite', label: 'Invitations' },
  { value: 'done', label: 'Done' },
] as const;

export type ListFilter = (typeof listFilters)[number]['value'];

/**
 * 'all' has no entry, which means every kind. 'prepare' and 'delivery' have no filter of their own
 * and go with a related one.
 */
const kindsOf: Partial<Record<ListFilter, readonly ListItem['kind'][]>> = {
  todo: ['todo', 'prepare'],
  waiting: ['waiting', 'delivery'],
  deadline: ['deadline'],
  bill: ['bill'],
  invite: ['invite'],
};

/**
 * The status stays 'snoozed' after the time has passed, so the status alone does not tell whether
 * an item still sleeps.
 */
const isSnoozed = (item: ListItem, now: number) =>
  item.status === 'snoozed' && !isListItemOpen(item, now);

export function filterListItems(items: readonly ListItem[], filter: ListFilter): ListItem[] {
  if (filter === 'done') {
    // Falls back to the last update for a finished item that has no doneAt.
    const doneAt = (item: ListItem) => item.doneAt ?? item.updatedAt;
    // `filter` makes a new array, so sorting it in place leaves the caller's list as it was.
    return items.filter(({ status }) => status === 'done').sort((a, b) => doneAt(b) - doneAt(a));
  }
  const kinds = kindsOf[filter];
  return items.filter(
    ({ status, kind }) =>
      (status === 'open' || status === 'snoozed') && (!kinds || kinds.includes(kind)),
  );
}

/** What a filter shows, the soonest first. */
export function shownListItems(
  items: readonly ListItem[],
  filter: ListFilter,
  now: number,
): ListItem[] {
  // filterListItems does not look at age, so it is visibleListItems that drops what was done more
  // than a week ago.
  const shown = filterListItems(visibleListItems(items, now), filter);
  // Done items already stand newest first, and sorting them again would lose that.
  return filter === 'done' ? shown : sortListItems(shown);
}

export interface ListGroup {
  title: string;
  items: ListItem[];
}

export function groupListItems(
  items: readonly ListItem[],
  filter: ListFilter,
  now: number,
): ListGroup[] {
  if (filter === 'done')
    return items.length ? [{ title: 'Done this week', items: [...items] }] : [];
  // The order of these keys is the order of the groups on screen, since Object.entries keeps it.
  const groups: Record<string, ListItem[]> = {
    Today: [],
    'Coming up': [],
    Anytime: [],
    Snoozed: [],
  };
  for (const item of items) {
    // Snoozed is asked first, so a sleeping item that is overdue does not turn up under Today.
    // After that comes what is due or late, then what has a later date, then the rest.
    const title = isSnoozed(item, now)
      ? 'Snoozed'
      : dueDay(item, now)?.today
        ? 'Today'
        : item.due || item.remindAt !== undefined
          ? 'Coming up'
          : 'Anytime';
    // Appends in the order received, so each group stays sorted if `items` was.
    groups[title]?.push(item);
  }
  return Object.entries(groups)
    .filter(([, group]) => group.length > 0)
    .map(([title, group]) => ({ title, items: group }));
}
