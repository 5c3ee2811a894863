/*
 * Chooses what the hosts may bring up: a few memory cards and a few quotes from the journal. Both
 * functions compare the words of the moment with stored texts through contentTokens and keep what
 * overlaps, within limits on number and length. They work only on the arrays they are given, so
 * the caller loads the cards and entries first. Sensitive matter is held back in both, though by
 * different rules.
 */
import type { JournalEntry, MemoryCard } from '@/core/db';
import {
  capitalized,
  clockTime,
  contentTokens,
  dayKey,
  dayMs,
  relativeTime,
  wordRegex,
} from '@/core/text';
import { isCardExpired, memoryFactLine } from './card';
import { sensitiveTopic } from './cardCheck';

/** How many of a text's tokens another text has. */
export const sharedTokens = (text: string, tokens: ReadonlySet<string>) =>
  contentTokens(text).filter((token) => tokens.has(token)).length;

interface RecallMoment {
  now: number;
  /** What the break is about. */
  topics?: string;
  /** What the listener said when they called in. */
  callIn?: string;
}

const newestFirst = (field: 'updatedAt' | 'learnedAt') => (a: MemoryCard, b: MemoryCard) =>
  b[field] - a[field];

/** The few cards that fit a moment. */
export function pickMemories(
  cards: readonly MemoryCard[],
  {
    now,
    topics = '',
    callIn = '',
    max = 8,
    budget = 700,
  }: RecallMoment & { max?: number; budget?: number },
): MemoryCard[] {
  // Words of the call-in are in both sets, so a card word from the call-in scores 1 + 2 = 3, and
  // one from the topics alone scores 1.
  const about = new Set(contentTokens(`${topics} ${callIn}`));
  const asked = new Set(contentTokens(callIn));
  // A sensitive card needs a word the listener used in this call-in; a matching topic is not
  // enough.
  const eligible = cards.filter(
    (card) => !isCardExpired(card, now) && (!card.sensitive || sharedTokens(card.text, asked) > 0),
  );
  const scores = new Map(
    eligible.map((card) => [
      card,
      sharedTokens(card.text, about) + 2 * sharedTokens(card.text, asked),
    ]),
  );
  const score = (card: MemoryCard) => scores.get(card) ?? 0;
  // A plan without an end counts as endless, so it fails the 14-day test below and never reaches
  // the subtraction in the sort.
  const end = (card: MemoryCard) => card.expiresAt ?? Number.POSITIVE_INFINITY;
  const seen = (card: MemoryCard) => card.evidence?.count ?? 0;

  // A set keeps the order of insertion, so the order of the rounds below is also the priority when
  // the result is cut.
  const picked = new Set<MemoryCard>();
  const pick = (
    count: number,
    fits: (card: MemoryCard) => boolean,
    order: (a: MemoryCard, b: MemoryCard) => number,
  ) => {
    const found = eligible.filter((card) => !picked.has(card) && fits(card)).sort(order);
    for (const card of found.slice(0, count)) picked.add(card);
  };
  // The rounds can yield 3 + 2 + 3 + 1 + 1 = 10 cards; with the default max of 8 the last two are
  // cut.
  pick(3, (card) => !!card.pinned, newestFirst('updatedAt'));
  pick(
    2,
    (card) => card.kind === 'plans' && end(card) < now + 14 * dayMs,
    (a, b) => end(a) - end(b),
  );
  pick(
    3,
    (card) => score(card) > 0,
    (a, b) => score(b) - score(a),
  );
  pick(
    1,
    (card) => card.source !== 'listening' && card.learnedAt > now - 3 * dayMs,
    newestFirst('learnedAt'),
  );
  pick(
    1,
    (card) => card.source === 'listening',
    (a, b) => seen(b) - seen(a),
  );

  let left = budget;
  // A card that does not fit is skipped rather than ending the list, so a shorter one after it can
  // still use what is left.
  return [...picked].slice(0, max).filter((card) => {
    const { length } = memoryFactLine(card);
    if (length > left) return false;
    left -= length;
    return true;
  });
}

/** The listener points back to earlier talk. */
const recallWords = wordRegex([
  'yesterday',
  'last time',
  'earlier',
  'before',
  'the other day',
  'you said',
  'i said',
  'i asked',
  'i told you',
  'remember',
  'we talked',
]);

/**
 * Doubles as the filter: a kind without a phrase here is not quoted.
 */
const sayings: Partial<Record<JournalEntry['kind'], string>> = {
  said: 'the listener said on a call-in',
  app: "the listener's AI app said",
  requested: 'the listener asked for the song',
};

/** What the listener said lately that fits, in their own words. */
export function recentlySaidLines(
  entries: readonly JournalEntry[],
  { now, topics = '', callIn = '', opening }: RecallMoment & { opening?: boolean },
): string[] {
  // The last minute is left out, so words just spoken do not come back as a memory.
  const recent = entries.filter(
    ({ kind, at }) => sayings[kind] && at >= now - 2 * dayMs && at < now - 60_000,
  );
  const today = dayKey(now);
  const about = new Set(contentTokens(`${topics} ${callIn}`));
  // The slices take entries from the front, so callers must pass the newest first.
  let fitting = recallWords.test(callIn)
    ? recent.slice(0, 3)
    : recent.filter(({ text }) => sharedTokens(text, about) > 0).slice(0, 2);
  if (!fitting.length && opening) {
    fitting = recent.filter((entry) => dayKey(entry.at) !== today).slice(0, 1);
  }
  // Runs after the slices, so a sensitive entry leaves a gap instead of letting an older one move
  // up.
  return fitting
    .filter(({ text }) => !sensitiveTopic(text))
    .map(({ kind, at, text }) => {
      const when = `${capitalized(relativeTime(at, now, true))} ${clockTime(at)}`;
      return `${when}, ${sayings[kind]}: "${text.slice(0, 160)}"`;
    });
}
