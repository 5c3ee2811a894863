/*
 * Links each open list item that has no memory yet to the remembered plan whose text resembles it
 * most. Plans that have expired are ignored, and without plans the items are not even read.
 */
import { allCards, isCardExpired, openListItems, updateListItem } from '@/core/memory';
import { textSimilarity } from '@/core/text';

/** Ties open items to the plan they belong to, as the hosts remember it. */
export async function linkPlanMemories(now = Date.now()): Promise<number> {
  const plans = (await allCards()).filter(
    (card) => card.kind === 'plans' && !isCardExpired(card, now),
  );
  let linked = 0;
  for (const item of plans.length ? await openListItems(now) : []) {
    // An existing link is never replaced, and careful items stay unlinked.
    if (item.memoryId || item.flags?.careful) continue;
    const [best] = plans
      .map((card) => ({ card, score: textSimilarity(card.text, item.what) }))
      .sort((a, b) => b.score - a.score);
    // A weak best match is no match: 0.35 links, 0.34 does not.
    if (!best || best.score < 0.35) continue;
    await updateListItem(item.id, { memoryId: best.card.id }, now);
    linked++;
  }
  return linked;
}
