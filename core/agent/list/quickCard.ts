import type { ListItem } from '@/core/db';
import { isListItemOpen } from '@/core/memory';

/** What a card's buttons answer: a task, a question of the hosts, a mail, or an invitation. */
export type QuickCardSet = 'task' | 'ask' | 'reply' | 'invite';

export const quickCardButtons = {
  task: [
    ['done', 'Done'],
    ['snooze', 'Snooze'],
    ['dismiss', 'Dismiss'],
  ],
  ask: [
    ['yes', 'Yes'],
    ['no', 'No'],
    ['not-sure', 'Not sure'],
  ],
  reply: [
    ['replied', 'Replied'],
    ['snooze', 'Snooze'],
    ['not-needed', 'Not needed'],
  ],
  invite: [
    ['going', 'Going'],
    ['snooze', 'Snooze'],
    ['dismiss', 'Dismiss'],
  ],
} as const;

export type QuickAnswer = (typeof quickCardButtons)[QuickCardSet][number][0];

/** A Your list item that the hosts speak of, for the listener to settle with one tap. */
export interface QuickCard {
  itemId: string;
  what: string;
  kind: ListItem['kind'];
  set: QuickCardSet;
  shownAt: number;
  /** A line about it is on air now. */
  speaking: boolean;
  /** The listener touches it. */
  held: boolean;
  /** Absent while it is spoken of or held. */
  hideAt?: number;
  answered?: { answer: QuickAnswer; at: number };
}

export interface QuickUndo {
  itemId: string;
  what: string;
  answer: QuickAnswer;
  label: string;
  until: number;
  snoozedUntil?: number;
}

export interface QuickState {
  /** In the order they appeared. */
  cards: readonly QuickCard[];
  undo?: QuickUndo;
}

export const quickUndoLabels: Record<QuickAnswer, string> = {
  done: 'Ticked off',
  yes: 'Ticked off',
  replied: 'Marked replied',
  going: 'Marked going',
  snooze: 'Snoozed',
  'not-sure': 'Snoozed',
  no: 'Kept on Your list',
  dismiss: 'Dismissed',
  'not-needed': 'Taken off Your list',
};

/** A stranger's words or a warning are nothing to settle with a tap. */
export const canShowQuickCard = (item: ListItem, now: number) =>
  isListItemOpen(item, now) && !item.flags?.careful && !item.flags?.newSender;

const wantsReply =
  /asks:|(?<!\p{L})(?:reply|respond|answer|write back|get back to|rsvp|let \p{L}+ know)(?!\p{L})/iu;

export function quickCardSet({ kind, source, what }: ListItem, asked: boolean): QuickCardSet {
  if (asked) return 'ask';
  if (kind === 'invite') return 'invite';
  const mailed = source.type === 'email' && (kind === 'todo' || kind === 'deadline');
  return mailed && wantsReply.test(what) ? 'reply' : 'task';
}
