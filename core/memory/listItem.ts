import type { ListItem, ListItemSource } from '@/core/db';
import { cleanText, contentTokens, firstWord, textSimilarity } from '@/core/text';

const day = 86_400_000;
const isClosed = ({ status }: ListItem) => status === 'done' || status === 'dismissed';

/** What makes two tellings of one thing one item: where it comes from, and its words. */
export function listItemKey({ type, id = '' }: ListItemSource, what: string): string {
  const tokens = [...new Set(contentTokens(what))].sort().slice(0, 6);
  return `${type}:${id}:${tokens.join('.')}`;
}

/** An item snoozed until now is open again, though nothing has changed it yet. */
export const isListItemOpen = ({ status, snoozedUntil = 0 }: ListItem, now: number) =>
  status === 'open' || (status === 'snoozed' && snoozedUntil <= now);

const plainDate = /^(\d{4})-(\d\d)-(\d\d)$/;
export const isPlainDate = (due: string) => plainDate.test(due);
const dueDay = (due: string) => due.slice(0, 10);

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

/** The soonest first, then what changed last. */
export function byListItemDue(a: ListItem, b: ListItem): number {
  const due = (item: ListItem) => listItemDueAt(item) ?? Number.MAX_SAFE_INTEGER;
  return due(a) - due(b) || b.updatedAt - a.updatedAt;
}

const closedAt = (item: ListItem) => item.doneAt ?? item.updatedAt;

/** What the Your list screen shows: done items stay for a week. */
export const visibleListItems = (items: readonly ListItem[], now: number) =>
  items.filter(
    (item) =>
      item.status !== 'dismissed' && (item.status !== 'done' || now - closedAt(item) <= 7 * day),
  );

/** A new item, with what its writer knows. */
export type ListProposal = Pick<ListItem, 'what' | 'kind' | 'source'> &
  Partial<
    Pick<
      ListItem,
      'due' | 'dueAllDay' | 'remindAt' | 'who' | 'status' | 'flags' | 'gtask' | 'memoryId'
    >
  >;

/** The item a new one repeats, perhaps in other words and from another source. */
export function findListMatch(
  items: readonly ListItem[],
  candidate: ListProposal,
  key = listItemKey(candidate.source, candidate.what),
  now = Date.now(),
): ListItem | undefined {
  const { what, due, who, source, gtask } = candidate;
  // A text of nothing but small words ("Be there") has no tokens that could tell it from others.
  const sameWords = (item: ListItem) =>
    !key.endsWith(':') || item.what.toLowerCase() === what.toLowerCase();
  const same =
    items.find((item) => item.key === key && sameWords(item)) ??
    items.find((item) => gtask && item.gtask?.taskId === gtask.taskId);
  if (same) return same;

  let best: ListItem | undefined;
  let bestScore = 0;
  for (const item of items) {
    if (item.status === 'done' && now - closedAt(item) > 7 * day) continue;
    if (gtask && item.gtask) continue;
    const score = textSimilarity(item.what, what);
    if (score <= bestScore) continue;
    const sameSource =
      !!source.id && item.source.id === source.id && item.source.type === source.type;
    const sameDay = !due || !item.due || dueDay(due) === dueDay(item.due);
    const samePerson =
      !who || !item.who || firstWord(who).toLowerCase() === firstWord(item.who).toLowerCase();
    if ((sameSource && score >= 0.34) || (score >= 0.6 && sameDay && samePerson)) {
      [best, bestScore] = [item, score];
    }
  }
  return best;
}

export function mergeFlags(a: ListItem['flags'], b: ListItem['flags']): ListItem['flags'] {
  const why = a?.why ?? b?.why;
  const flags = {
    ...((a?.careful || b?.careful) && { careful: true }),
    ...((a?.newSender || b?.newSender) && { newSender: true }),
  };
  return flags.careful || flags.newSender ? { ...flags, ...(why && { why }) } : undefined;
}

/** An item with what a second telling of it adds. The listener's own words win. */
export function mergeListItem(item: ListItem, proposal: ListProposal, now: number): ListItem {
  const { what, due, dueAllDay, remindAt, who, source, flags, gtask, memoryId } = proposal;
  const reworded = source.type === 'you' && item.source.type !== 'you';
  const merged: ListItem = {
    ...item,
    ...(reworded && { what }),
    ...(due && { due, dueAllDay }),
    ...(remindAt !== undefined && { remindAt }),
    who: item.who ?? who,
    source: { ...item.source, link: item.source.link ?? source.link },
    flags: mergeFlags(item.flags, flags),
    gtask: item.gtask ?? gtask,
    memoryId: item.memoryId ?? memoryId,
    updatedAt: now,
  };
  if (isClosed(item)) {
    const past = (at?: number) => at !== undefined && at < now;
    Object.assign(merged, {
      status: 'open',
      doneAt: undefined,
      doneBy: undefined,
      // What is wanted again is not overdue by the date it had the last time.
      ...(remindAt === undefined && past(item.remindAt) && { remindAt: undefined }),
      ...(!due &&
        past(listItemDueAt({ due: item.due })) && { due: undefined, dueAllDay: undefined }),
    });
  }
  return merged;
}

export const cleanWhat = (what: string) => cleanText(what, 160);

/** The items that go: closed long ago, or beyond what a list can hold. */
export function prunableListItems(items: readonly ListItem[], now: number): ListItem[] {
  const old = items.filter((item) => isClosed(item) && now - closedAt(item) > 30 * day);
  const live = items.filter((item) => !isClosed(item));
  const surplus = live
    .filter((item) => item.source.type !== 'you' && !item.gtask)
    .sort((a, b) => Number(!!a.due) - Number(!!b.due) || a.updatedAt - b.updatedAt)
    .slice(0, Math.max(0, live.length - 400));
  return [...old, ...surplus];
}
