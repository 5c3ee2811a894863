import { editTime, type MemoryCard } from '@/core/db';
import { dayMs, newId, textSimilarity } from '@/core/text';
import { cleanCardText, isCardExpired, isKeptCard } from './card';
import { type CardProblem, checkCard } from './cardCheck';

const maxCards = 60;
const alike = 0.7;

/** What a writer offers to remember. */
export interface CardProposal extends Pick<MemoryCard, 'text' | 'kind' | 'source'> {
  learnedAt?: number;
  expiresAt?: number;
  pinned?: boolean;
  pattern?: string;
  evidence?: MemoryCard['evidence'];
  /** The listener asked to remember it. */
  asked?: boolean;
  sources?: readonly string[];
}

/** What adding a card means for those stored. */
export interface MergePlan {
  put?: MemoryCard;
  drop: string[];
  /** `put` is a stored card that took in the new one. */
  updated?: boolean;
  refused?: CardProblem | 'full';
}

function findSimilarCard(
  cards: readonly MemoryCard[],
  { text, kind, pattern }: Pick<CardProposal, 'text' | 'kind' | 'pattern'>,
): MemoryCard | undefined {
  if (pattern) return cards.find((card) => card.pattern === pattern);
  let best: MemoryCard | undefined;
  let bestScore = alike;
  for (const card of cards) {
    if (card.pattern) continue;
    const score = textSimilarity(card.text, text) - (card.kind === kind ? 0 : 0.15);
    if (score >= bestScore) [best, bestScore] = [card, score];
  }
  return best;
}

/** The card whose loss hurts least, or none when the listener holds on to all of them. */
function evictionCandidate(cards: readonly MemoryCard[], now: number): MemoryCard | undefined {
  const rank = (card: MemoryCard) => {
    if (isCardExpired(card, now)) return 0;
    if (card.asked) return 3;
    // What was picked up in passing goes before a habit that took weeks to learn.
    return card.pattern ? 2 + Math.min(card.evidence?.count ?? 0, 20) / 100 : 1;
  };
  return cards
    .filter((card) => !isKeptCard(card))
    .sort((a, b) => rank(a) - rank(b) || a.updatedAt - b.updatedAt)[0];
}

export function mergeCard(
  cards: readonly MemoryCard[],
  proposal: CardProposal,
  now: number,
): MergePlan {
  const { kind, source, pattern, evidence, expiresAt, pinned } = proposal;
  const text = cleanCardText(proposal.text);
  const asked = proposal.asked || source === 'you';
  const check = checkCard(text, { asked, sources: proposal.sources });
  if (!check.ok) return { drop: [], refused: check.problem };

  const details = {
    ...(expiresAt !== undefined && { expiresAt }),
    ...(evidence && { evidence }),
    ...(pinned && { pinned }),
    ...(proposal.asked && { asked: true }),
    ...(check.sensitive && { sensitive: true }),
  };
  const similar = findSimilarCard(cards, { text, kind, pattern });
  if (similar) {
    const { expiresAt: end, ...kept } = similar;
    const listenersWords =
      source !== 'you' && (similar.source === 'you' || similar.editedAt !== undefined);
    const put = {
      ...kept,
      // An end that has passed is that of the earlier plan, not of the one just told.
      ...(end !== undefined && end >= now && { expiresAt: end }),
      ...(!listenersWords && { text, kind }),
      updatedAt: editTime(similar, now),
      ...details,
    };
    return { put, drop: [], updated: true };
  }

  const isOver = (card: MemoryCard) => isCardExpired(card, now - dayMs) && !isKeptCard(card);
  const live = cards.filter((card) => !isOver(card));
  const drop = cards.filter(isOver).map((card) => card.id);
  if (live.length >= maxCards) {
    const evicted = evictionCandidate(live, now);
    if (!evicted) return { drop: [], refused: 'full' };
    drop.push(evicted.id);
  }
  const put: MemoryCard = {
    id: `m_${newId()}`,
    text,
    kind,
    source,
    learnedAt: proposal.learnedAt ?? now,
    createdAt: now,
    updatedAt: now,
    ...(pattern && { pattern }),
    ...details,
  };
  return { put, drop };
}

interface TidyPlan {
  drop: string[];
  keep: MemoryCard[];
}

/** Two devices may each have found the same pattern before they met. */
const isRepeated = (a: MemoryCard, b: MemoryCard) =>
  a.pattern || b.pattern
    ? a.pattern === b.pattern
    : a.kind === b.kind && textSimilarity(a.text, b.text) >= alike;

/** Without what is over, patterns that faded, and cards that say the same. */
export function tidyCards(cards: readonly MemoryCard[], now: number): TidyPlan {
  const faded = (card: MemoryCard) =>
    !!card.pattern && card.updatedAt < now - 21 * dayMs && (card.evidence?.count ?? 0) < 6;
  let keep = cards.filter((card) => isKeptCard(card) || !(isCardExpired(card, now) || faded(card)));

  const duplicates = new Set<MemoryCard>();
  const byAge = [...keep].sort((a, b) => b.updatedAt - a.updatedAt);
  for (const [i, newer] of byAge.entries()) {
    for (const older of byAge.slice(i + 1)) {
      if (duplicates.has(newer)) break;
      if (duplicates.has(older) || !isRepeated(older, newer)) continue;
      if (!isKeptCard(older)) duplicates.add(older);
      else if (!isKeptCard(newer)) duplicates.add(newer);
    }
  }
  keep = keep.filter((card) => !duplicates.has(card));

  while (keep.length > maxCards) {
    const evicted = evictionCandidate(keep, now);
    if (!evicted) break;
    keep = keep.filter((card) => card !== evicted);
  }
  const kept = new Set(keep);
  return { drop: cards.filter((card) => !kept.has(card)).map((card) => card.id), keep };
}
