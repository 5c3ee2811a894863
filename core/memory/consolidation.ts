/*
 * Asks a brain to tidy the stored memory cards and carries out only those of its proposals that
 * pass the checks here. The cards go out as one line of text each, under their ids, and the parsed
 * answer comes back as actions that point to those ids. Checking is kept apart from storing: it
 * touches no storage and yields replacements, which are then applied one after another. Cards are
 * read once, before the request, and the answer is judged against that reading.
 */
import { askBrain, isObject, parseJsonLoose } from '@/core/brains';
import { type Brain, editTime, type MemoryCard } from '@/core/db';
import { formatTime, fullDate } from '@/core/text';
import { cleanCardText, isCardExpired, isKeptCard } from './card';
import { checkCard } from './cardCheck';
import { allCards, replaceCards } from './cards';

const maxActions = 10;
const maxShown = 60;

const system = (
  now: number,
) => `You tidy up a radio host's memory cards about one listener. Today is ${fullDate(now)}.
Merge cards that say the same thing into one short card. When a newer card changes an older fact (a new job, a move, a new pet name), forget the older card and name the newer one in "by".
Forget plans that are over. Never change cards marked "keep". Change nothing that is fine; no new facts.
Answer with JSON only: {"actions":[{"op":"merge","ids":["m_1","m_2"],"text":"..."},{"op":"forget","id":"m_3","by":"m_4"},{"op":"update","id":"m_5","text":"..."}]}, or {"actions":[]}.`;

/** Neither the listener's own nor a pattern, which the journal keeps up to date. */
const isOpenToChange = (card: MemoryCard) => !isKeptCard(card) && !card.pattern;

/**
 * The id in brackets is what the brain must repeat in its actions. The keep mark follows the same
 * test that decides below which cards can be touched, so prompt and check agree.
 */
function cardLine(card: MemoryCard): string {
  const learned = formatTime(card.learnedAt, { month: 'short', day: 'numeric', year: 'numeric' });
  const keep = isOpenToChange(card) ? '' : ', keep';
  return `[${card.id}] (${card.kind}, ${learned}${keep}) ${card.text}`;
}

/** Cards to take away, and the one that takes their place. */
interface Replacement {
  seen: MemoryCard[];
  put?: MemoryCard;
}

/** What of a brain's answer the rules allow. */
export function checkConsolidation(
  answer: unknown,
  cards: readonly MemoryCard[],
  now: number,
): Replacement[] {
  const actions = isObject(answer) && Array.isArray(answer.actions) ? answer.actions : [];
  // Cards an action may still claim, by id. Kept cards and patterns never enter, so an action that
  // names one finds nothing and is dropped.
  const free = new Map(cards.filter(isOpenToChange).map((card) => [card.id, card]));

  // The new text is checked against the texts of the cards it came from. The result keeps the id,
  // kind and learnedAt of the given card, and a sensitive mark it already has stays, since the
  // spread only ever adds one.
  const reworded = (text: unknown, from: MemoryCard[], card: MemoryCard) => {
    if (typeof text !== 'string') return undefined;
    const clean = cleanCardText(text);
    const asked = from.some((source) => source.sensitive);
    const { ok, sensitive } = checkCard(clean, {
      asked,
      sources: from.map((source) => source.text),
    });
    if (!ok) return undefined;
    return {
      ...card,
      text: clean,
      updatedAt: editTime(card, now),
      ...(sensitive && { sensitive: true }),
    };
  };

  const read = (action: Record<string, unknown>): Replacement | undefined => {
    if (action.op === 'merge') {
      const ids = Array.isArray(action.ids) ? [...new Set(action.ids)] : [];
      const seen = ids.flatMap((id) => free.get(id) ?? []);
      // Repeated ids are gone by now, so a shorter list means that an id is unknown, kept or
      // already used. With no card m_9, ids m_1, m_2 and m_9 find 2 cards of 3, and the whole
      // merge is refused.
      if (seen.length < 2 || seen.length < ids.length) return undefined;
      const newest = seen.reduce((a, b) => (b.learnedAt > a.learnedAt ? b : a));
      const put = reworded(action.text, seen, newest);
      return put && { seen, put };
    }
    const card = free.get(String(action.id));
    if (!card) return undefined;
    if (action.op === 'update') {
      const put = reworded(action.text, [card], card);
      return put && { seen: [card], put };
    }
    // Looked up among all cards, not just the free ones: a kept card can be the newer fact that
    // makes another outdated.
    const replacedBy = cards.find(({ id }) => id === action.by);
    const outdated =
      replacedBy && replacedBy.kind === card.kind && replacedBy.learnedAt > card.learnedAt;
    const over = isCardExpired(card, now) || outdated;
    return action.op === 'forget' && over ? { seen: [card] } : undefined;
  };

  // The cut comes before the check, so refused actions use up the limit too. Actions are read in
  // order, and an earlier one wins a card that two of them name.
  return actions.slice(0, maxActions).flatMap((action) => {
    const replacement = isObject(action) ? read(action) : undefined;
    // Each card takes part in one action.
    for (const { id } of replacement?.seen ?? []) free.delete(id);
    return replacement ?? [];
  });
}

/** Lets a brain merge and correct what was learned; gives how many changes came of it. */
export async function consolidateMemory(brain: Brain, now: number): Promise<number> {
  const cards = await allCards();
  if (cards.filter(isOpenToChange).length < 2) return 0;
  const content = ['CARDS:', ...cards.slice(0, maxShown).map(cardLine)].join('\n');
  const answer = await askBrain(
    brain,
    { system: system(now), messages: [{ role: 'user', content }], json: true, maxTokens: 500 },
    { timeoutMs: 40_000 },
  );
  let changed = 0;
  for (const { seen, put } of checkConsolidation(parseJsonLoose(answer), cards, now)) {
    // A replacement counts only when replaceCards reports success.
    if (await replaceCards(seen, put)) changed++;
  }
  return changed;
}
