import type { ListItem } from '@/core/db';
import { listTokens } from './matchWords';

/** One item, or the two or three that it may be, or none. */
export interface ListMatch {
  item?: ListItem;
  ambiguous?: ListItem[];
}

/** They say what was done, never to what. */
const actionVerbs = new Set(
  listTokens(`send pay do finish renew book call email submit return pick buy reply answer file
schedule order mail cancel fix sign get make give write drop hand take care complete mark tick check
cross`),
);

/** Two items that score this close to each other are told apart by asking. */
const tie = 0.05;

/** The item that a sentence about something done means. */
export function matchListItem(words: string, items: readonly ListItem[]): ListMatch {
  const said = new Set(listTokens(words));
  const nouns = [...said].filter((token) => !actionVerbs.has(token));
  const scored = items
    .filter((item) => !item.flags?.careful)
    .map((item) => {
      const tokens = new Set(listTokens(`${item.what} ${item.who ?? ''}`));
      const hits = nouns.filter((noun) => tokens.has(noun)).length;
      const shared = [...said].filter((token) => tokens.has(token)).length;
      const score = shared / Math.max(1, Math.min(said.size, tokens.size)) + 0.25 * hits;
      return { item, score: hits ? score : 0, isWhole: shared === tokens.size };
    })
    .filter(({ score }) => score >= 0.5)
    .sort((a, b) => b.score - a.score);

  const [best, second] = scored;
  // The hundredth keeps a sum of fractions that is just at the limit from falling short of it.
  if (best && second && best.score - second.score <= tie + 1e-9) {
    // "Buy milk" is not "Buy milk and eggs", however often one asks.
    const [whole, ...others] = scored.filter(({ isWhole }) => isWhole);
    if (whole && !others.length) return { item: whole.item };
    return { ambiguous: scored.slice(0, 3).map(({ item }) => item) };
  }
  return { item: best?.item };
}
