/*
 * Holds the wording of quick cards: what an answered card says, the small line above an open one,
 * and the text for screen readers. The last is worked out by comparing two states of the store, so
 * the caller has to keep the earlier one.
 */
import type { IconName } from '@/components';
import type { QuickAnswer, QuickCard, QuickState } from '@/core/agent';

/** What a card says once it is answered, and the answer's icon. */
export const quickAnswerTexts: Record<QuickAnswer, { text: string; icon: IconName }> = {
  done: { text: 'Ticked off', icon: 'check' },
  yes: { text: 'Ticked off', icon: 'check' },
  replied: { text: 'Marked replied', icon: 'reply' },
  going: { text: 'Marked going', icon: 'calendar' },
  snooze: { text: 'Snoozed', icon: 'clock' },
  'not-sure': { text: 'Snoozed for now', icon: 'clock' },
  no: { text: 'Kept on Your list', icon: 'close' },
  dismiss: { text: 'Dismissed', icon: 'close' },
  'not-needed': { text: 'Taken off Your list', icon: 'close' },
};

/** These tick the item off. */
export const closingAnswers: readonly QuickAnswer[] = ['done', 'yes', 'replied', 'going'];

/**
 * The first match wins, so a bill that is being spoken of reads On air now, and a bill in the ask
 * set reads Your hosts ask. Of the kinds, only bill and deadline have words of their own here.
 */
export function quickCardEyebrow({ speaking, set, kind }: QuickCard): string {
  if (speaking) return 'On air now';
  if (set === 'ask') return 'Your hosts ask';
  if (set === 'reply') return 'Email to answer';
  if (set === 'invite') return 'Invitation';
  return { bill: 'Bill', deadline: 'Deadline' }[kind as string] ?? 'On Your list';
}

/** What a screen reader hears of cards and banners that it hasn't told of yet. */
export function announcement(
  { cards, undo }: QuickState,
  before: QuickState,
  buttons: (card: QuickCard) => readonly string[],
): string {
  const open = ({ answered }: QuickCard) => !answered;
  // Only cards that were open before count as known, so one that was answered and is open again,
  // as after an undo, is announced again.
  const known = new Set(before.cards.filter(open).map(({ itemId }) => itemId));
  const told = cards
    .filter((card) => open(card) && !known.has(card.itemId))
    .map((card) => `${card.what}: ${buttons(card).join(', ')}.`);
  // The same item with another end time is a new chance to undo and is told again.
  const isNew = undo && (undo.itemId !== before.undo?.itemId || undo.until !== before.undo.until);
  if (isNew) told.push(`${undo.label}: ${undo.what}. Undo is available.`);
  return told.join(' ');
}
