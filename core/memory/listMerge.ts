import { editTime, type ListItem, type ListItemSource } from '@/core/db';
import { contentTokens, dayMs, firstWord, textSimilarity } from '@/core/text';
import { closedAt, isClosed, listItemDueAt, listItemText } from './listItem';

const weekMs = 7 * dayMs;

/** A new item, with what its writer knows. */
export type ListProposal = Pick<ListItem, 'what' | 'kind' | 'source'> &
  Partial<
    Pick<
      ListItem,
      'typed' | 'due' | 'dueAllDay' | 'remindAt' | 'who' | 'status' | 'flags' | 'gtask' | 'memoryId'
    >
  >;

/** What makes two tellings of one thing one item: where it comes from, and its words. */
export function listItemKey({ type, id = '' }: ListItemSource, what: string): string {
  const tokens = [...new Set(contentTokens(what))].sort().slice(0, 6);
  return `${type}:${id}:${tokens.join('.')}`;
}

const dueDay = (due: string) => due.slice(0, 10);

const plain = (text: string) => text.toLowerCase().replace(/\s+/g, ' ').trim();

/** The item of the same words; an open one before one that is done. */
export function findSameWords(items: readonly ListItem[], text: string): ListItem | undefined {
  const same = items.filter((item) => plain(listItemText(item)) === plain(text));
  return same.find((item) => !isClosed(item)) ?? same[0];
}

const figures = (text: string) => (text.match(/\d+/g) ?? []).join();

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
  // Who has read chapter 1 still wants to read chapter 2.
  const isOther = (item: ListItem) => source.type === 'you' && figures(item.what) !== figures(what);
  const same =
    items.find((item) => item.key === key && sameWords(item) && !isOther(item)) ??
    items.find((item) => gtask && item.gtask?.taskId === gtask.taskId);
  if (same) return same;

  let best: ListItem | undefined;
  let bestScore = 0;
  for (const item of items) {
    if (item.status === 'done' && now - closedAt(item) > weekMs) continue;
    if ((gtask && item.gtask) || isOther(item)) continue;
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
  const { what, typed, due, dueAllDay, remindAt, who, source, flags, gtask, memoryId } = proposal;
  const reworded = source.type === 'you' && item.source.type !== 'you';
  const merged: ListItem = {
    ...item,
    ...(reworded && { what, typed }),
    ...(due && { due, dueAllDay }),
    ...(remindAt !== undefined && { remindAt }),
    // A new day in the listener's own words takes the old reminder with it.
    ...(due && remindAt === undefined && source.type === 'you' && { remindAt: undefined }),
    who: item.who ?? who,
    source: { ...item.source, link: item.source.link ?? source.link },
    flags: mergeFlags(item.flags, flags),
    gtask: item.gtask ?? gtask,
    memoryId: item.memoryId ?? memoryId,
    updatedAt: editTime(item, now),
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
