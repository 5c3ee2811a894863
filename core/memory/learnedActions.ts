/*
 * Turns what a brain proposes to learn from a listener's words into changes to the memory cards.
 * Checking comes first and stores nothing: it drops proposals the words don't support, settles
 * kind and expiry, and gives typed actions. Applying then runs these in order and reports only the
 * changes that took hold.
 */
import { isObject } from '@/core/brains';
import type { MemoryCard } from '@/core/db';
import { contentTokens } from '@/core/text';
import { type CardKind, cardKinds, cleanCardText, isKeptCard } from './card';
import { checkCard } from './cardCheck';
import type { CardProposal } from './cardMerge';
import { addCard, replaceCards } from './cards';
import type { MemoryOutcome, WordsOrigin } from './commands';
import { absoluteDates, dateEnd, findDatePhrase, isOver } from './dates';

/** What a brain proposed and the rules allow. */
type LearnedAction =
  | { op: 'forget'; card: MemoryCard }
  | { op: 'update'; before: MemoryCard; card: MemoryCard }
  | { op: 'add'; draft: CardProposal };

interface Learning {
  words: string;
  cards: readonly MemoryCard[];
  now: number;
  from: WordsOrigin;
}

/** Keeps what is grounded in the listener's words and leaves their own cards alone. */
export const checkLearnedActions = (actions: readonly unknown[], learning: Learning) =>
  actions.flatMap((action) => (isObject(action) ? (checkAction(action, learning) ?? []) : []));

function checkAction(
  action: Record<string, unknown>,
  { words, cards, now, from }: Learning,
): LearnedAction | undefined {
  const before = cards.find((card) => card.id === action.id);
  const changeable = before && !isKeptCard(before);
  if (action.op === 'forget') {
    const said = new Set(contentTokens(words));
    // One content token shared by the words and the card is enough to ground a forget.
    const mentioned = before && contentTokens(before.text).some((token) => said.has(token));
    return changeable && mentioned ? { op: 'forget', card: before } : undefined;
  }
  if (typeof action.text !== 'string' || !action.text.trim()) return undefined;

  const { text: dated, date } = absoluteDates(action.text, now);
  const text = cleanCardText(dated);
  const saidDate = findDatePhrase(words, now);
  // The card may now say "Friday, March 6" where the listener said only "Friday", so the absolute
  // form joins the sources that the text is checked against.
  const sources = saidDate ? [words, saidDate.absolute] : [words];
  const source = from === 'app' ? 'app' : 'callin';
  const given = cardKinds.find((kind) => kind === action.kind);

  // A brain names a weekend by one day. With the word in the text or in the listener's words,
  // 2026-03-14, a Saturday, lasts through Sunday the 15th.
  const weekend = /weekend/i.test(`${text} ${words}`);
  const toCome = [
    saidDate && !isOver(words, saidDate) && saidDate.end,
    date && !isOver(action.text, date) && date.end,
  ];
  // A date found in words counts only if the card's own text names one or the card is a plan.
  // Otherwise a day mentioned in passing would give an end to an unrelated fact.
  const ends = [
    typeof action.date === 'string' && dateEnd(action.date, weekend),
    ...(date || given === 'plans' ? toCome : []),
  ];
  // Missing and rejected dates become 0 and the latest end wins. An end already past gives no
  // expiry.
  const end = Math.max(...ends.map((time) => time || 0));
  const expiresAt = end >= now ? end : undefined;
  // A fact about the listener or their people that has an end ahead becomes a plan, since only
  // plans carry an expiry.
  const kind = expiresAt && (given === 'people' || given === 'about') ? 'plans' : given;
  const expiry = (of: CardKind) => (of === 'plans' && expiresAt ? { expiresAt } : {});

  if (action.op === 'update') {
    // The old text counts as a source too, so an update may keep what the card already said.
    if (!changeable || !checkCard(text, { sources: [...sources, before.text] }).ok)
      return undefined;
    // The old expiry is taken off first; a card that is no longer a plan, or has no new date, must
    // not inherit it.
    const { expiresAt: _, ...card } = before;
    const changed = {
      text,
      kind: kind ?? card.kind,
      source,
      updatedAt: now,
      learnedAt: now,
    } as const;
    return { op: 'update', before, card: { ...card, ...changed, ...expiry(changed.kind) } };
  }
  // Adding needs a known kind, whereas an update can fall back on the kind its card has.
  if (action.op !== 'add' || !kind || !checkCard(text, { sources }).ok) return undefined;
  return {
    op: 'add',
    draft: { text, kind, source, learnedAt: now, sources, ...expiry(kind) },
  };
}

export async function applyLearnedActions(
  actions: readonly LearnedAction[],
  from: WordsOrigin,
  now: number,
): Promise<MemoryOutcome[]> {
  const outcomes: MemoryOutcome[] = [];
  const note = (op: MemoryOutcome['op'], { text, id }: MemoryCard) =>
    outcomes.push({ op, text, cardId: id, from });
  for (const action of actions) {
    if (action.op === 'add') {
      // An added draft may end up in a card that was already there, and is then reported as
      // updated.
      const { put, updated } = await addCard(action.draft, now);
      if (put) note(updated ? 'updated' : 'remembered', put);
    } else if (action.op === 'update') {
      if (await replaceCards([action.before], action.card)) note('updated', action.card);
    } else if (await replaceCards([action.card])) {
      note('forgot', action.card);
    }
  }
  return outcomes;
}
