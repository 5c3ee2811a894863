/*
 * Chooses which list items a break mentions and why. Reminders come first and stand outside the
 * hourly budget; `pick` then fills the places left, in the order it is called, until the budget or
 * the break's limit runs out. The reason kept with each item decides its wording, and in
 * `listPacket` also whether it counts as a question.
 */
import type { ListItem } from '@/core/db';
import { dayMs, hourMs, minuteMs } from '@/core/text';
import { byListItemDue, isAllDay, isListItemOpen, listItemDueAt } from './listItem';
import type { ListReason } from './listLines';

interface ListPick {
  item: ListItem;
  why: ListReason;
}

export interface ListMoment {
  now: number;
  /** A call-in hears only a reminder that is due. */
  callIn?: boolean;
  /** The break goes through the day ahead. */
  morning?: boolean;
  /** How often the hosts spoke of items in the last hour. */
  recentMentions?: number;
}

/** The items a break speaks of: few enough that the hosts never nag. */
export function pickListItems(
  items: readonly ListItem[],
  { now, callIn, morning, recentMentions = 0 }: ListMoment,
): ListPick[] {
  const open = items.filter((item) => isListItemOpen(item, now)).sort(byListItemDue);
  // True for an item never mentioned, or mentioned longer ago than the window. The test is strict,
  // so exactly three hours is still too soon.
  const quiet = (item: ListItem, window = 3 * hourMs) =>
    !item.mentions || item.mentions.lastAt < now - window;

  // A reminder counts from ten minutes before its time to ten minutes after. Its shorter window of
  // 30 minutes lets an item mentioned 40 minutes ago still be reminded of.
  const picks: ListPick[] = open
    .filter(
      (item) =>
        item.remindAt !== undefined &&
        Math.abs(item.remindAt - now) <= 10 * minuteMs &&
        quiet(item, 30 * minuteMs),
    )
    .map((item) => ({ item, why: 'reminder' }));
  if (callIn) return picks.slice(0, 1);

  let budget = 4 - recentMentions;
  // Fixed before `pick` runs, so a reminder adds one place, not one for each reminder. Two
  // reminders already fill an ordinary break.
  const limit = (morning ? 3 : 1) + (picks.length ? 1 : 0);
  const pick = (why: ListReason, candidates: ListItem[]) => {
    for (const item of candidates) {
      if (budget <= 0 || picks.length >= limit) return;
      // Compares by identity, which works because the candidate lists are all filtered from `open`
      // and share its objects.
      if (picks.some((picked) => picked.item === item)) continue;
      picks.push({ item, why });
      budget--;
    }
  };

  const careful = open.filter(
    (item) =>
      item.flags?.careful &&
      item.source.type === 'email' &&
      !item.mentions &&
      item.createdAt > now - dayMs,
  );
  const plain = open.filter(
    (item) => !item.flags?.careful && !item.flags?.newSender && quiet(item),
  );
  // An item without a due date is infinitely far off, which makes it neither overdue nor soon.
  const dueIn = (item: ListItem) => (listItemDueAt(item) ?? Number.POSITIVE_INFINITY) - now;
  const overdue = plain.filter((item) => dueIn(item) < 0).reverse();
  const soon = plain.filter(
    (item) => dueIn(item) >= 0 && dueIn(item) <= (isAllDay(item) ? 36 : 6) * hourMs,
  );
  // The calls after this block run in the morning too. They fill places still free, and `pick`
  // passes over what is already in.
  if (morning) {
    pick('overdue', overdue.slice(0, 1));
    pick('careful', careful.slice(0, 1));
    pick('rundown', soon.slice(0, 2));
  }
  pick('careful', careful.slice(0, 1));
  pick('looks-done', plain.filter((item) => item.suggestDone).slice(0, 1));
  pick('overdue', overdue.slice(0, 1));
  pick('soon', soon.slice(0, 1));
  return picks;
}
