import type { ListItem } from '@/core/db';
import {
  dismissListItem,
  isAllDay,
  listItemDueAt,
  markListItemDone,
  snoozeListItem,
  updateListItem,
} from '@/core/memory';
import { hourMs, minuteMs } from '@/core/text';
import type { QuickAnswer } from './quickCard';

/** An answer that the next break's hosts are told of. */
export interface KeptAnswer {
  itemId: string;
  what: string;
  answer: QuickAnswer;
  at: number;
  snoozedUntil?: number;
}

/** Nine in the morning; who is up before five has not begun the new day. */
function nextMorning(now: number): number {
  const date = new Date(now);
  const days = date.getHours() < 5 ? 0 : 1;
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, 9).getTime();
}

/** A snoozed item is back in time for what it is about, and tomorrow morning at the latest. */
export function quickSnoozeUntil(item: ListItem, now: number): number {
  const morning = nextMorning(now);
  const due = listItemDueAt(item);
  if (due === undefined || due <= now) return morning;
  const back =
    item.remindAt === undefined && isAllDay(item)
      ? new Date(due).setHours(9, 0, 0, 0)
      : due - hourMs;
  const soon = now + Math.max(15 * minuteMs, (due - now) / 2);
  return Math.min(morning, back < now + 30 * minuteMs ? soon : back);
}

/** Does to the item what the listener tapped; gives the end of a snooze. */
export async function applyQuickAnswer(
  item: ListItem,
  answer: QuickAnswer,
  now: number,
): Promise<number | undefined> {
  const until = quickSnoozeUntil(item, now);
  switch (answer) {
    case 'done':
    case 'yes':
    case 'replied':
    case 'going':
      await markListItemDone(item.id, 'you', now);
      return undefined;
    case 'dismiss':
    case 'not-needed':
      await dismissListItem(item.id, now);
      return undefined;
    case 'no': {
      const patch = { status: 'snoozed', snoozedUntil: until, suggestDone: undefined } as const;
      await updateListItem(item.id, patch, now);
      return until;
    }
    default: {
      const end = answer === 'not-sure' ? Math.min(now + 3 * hourMs, until) : until;
      await snoozeListItem(item.id, end, now);
      return end;
    }
  }
}

const settled: QuickAnswer[] = ['done', 'yes', 'replied', 'going'];
export const isSettled = ({ answer }: KeptAnswer) => settled.includes(answer);

/** For the hosts of the next break. */
export function describeQuickAnswer({ what, answer, snoozedUntil = 0 }: KeptAnswer, now: number) {
  const later =
    snoozedUntil >= nextMorning(now) - minuteMs
      ? 'leave it until tomorrow'
      : 'leave it for now, it comes back later';
  const told: Record<QuickAnswer, string> = {
    done: 'they tapped Done. It is ticked off.',
    yes: 'they tapped Yes. It is ticked off.',
    replied: 'they tapped Replied (they answered it themselves). It is ticked off.',
    going:
      'they tapped Going. It is ticked off on Your list (the invitation itself was not answered from here).',
    snooze: `they tapped Snooze: ${later}.`,
    'not-sure': `they tapped Not sure: ${later}.`,
    no: `they tapped No, not done yet. It stays on Your list: ${later}.`,
    dismiss: 'they tapped Dismiss. It is off Your list.',
    'not-needed': 'they tapped Not needed. It is off Your list.',
  };
  return `"${what}": ${told[answer]}`;
}
