/*
 * Checks the two planners for stored cards: mergeCard, which fits one proposal into a list, and
 * tidyCards, which cleans a whole list. Both take the cards and the time as arguments and return a
 * plan, so the tests need no database and compare ids and cards directly.
 */
import { expect, test } from 'vitest';
import type { MemoryCard } from '@/core/db';
import { mergeCard, tidyCards } from './cardMerge';
import { memoryCard as card, wednesday as now } from './fixtures';

const day = 86_400_000;
/** Cards that have no word in common. */
const many = (count: number, fields: Partial<MemoryCard> = {}) =>
  Array.from({ length: count }, (_, i) => card(`m${i}`, `x${i}x y${i}y`, fields));

// Either sign is enough to protect the wording: a card whose source is "you", or a learned one
// that was edited later. The merge then just moves `updatedAt`.
test.each([{ source: 'you' }, { source: 'callin', editedAt: now }] as const)(
  'what the hosts learn rewords no card that the listener wrote: %o',
  (written) => {
    const own = card('a', 'I love hiking in Ghent', written);
    const proposal = { text: 'You love hiking in Ghent', kind: 'about', source: 'callin' } as const;
    expect(mergeCard([own], proposal, now)).toEqual({
      put: { ...own, updatedAt: now },
      drop: [],
      updated: true,
    });
  },
);

test('a plan told again does not keep the end it had the last time', () => {
  const over = card('a', "You're having dinner with Ana", { kind: 'plans', expiresAt: now - day });
  const proposal = {
    text: "You're having dinner with Ana",
    kind: 'plans',
    source: 'callin',
  } as const;
  // The stored end lies a day back, so the merge leaves it out; with it, the renewed plan would
  // already count as over.
  expect(mergeCard([over], proposal, now).put).not.toHaveProperty('expiresAt');
  const dated = { ...proposal, expiresAt: now + day };
  expect(mergeCard([over], dated, now).put?.expiresAt).toBe(now + day);
});

test('a full memory gives up what matters least, never what the listener keeps', () => {
  const proposal = { text: 'You play the cello', kind: 'about', source: 'callin' } as const;
  // With the three cards below, these 57 make exactly 60, the limit at which a new card needs
  // another to go.
  const others = [...many(56, { pinned: true }), card('asked', 'Asked for', { asked: true })];
  const oldest = card('old', 'Ordinary', { updatedAt: now - 12 * day });
  const pattern = card('habit', 'Habit', {
    pattern: 'listen:early',
    evidence: { count: 3, days: 3 },
  });
  // Over for just a millisecond. Cards are cleared out unasked after a day, so this one has to go
  // through the ranking, where it comes first.
  const expired = card('over', 'Over', { expiresAt: now - 1 });
  const gone = [];
  let cards = [...others, oldest, pattern, expired];
  // Each round swaps the dropped card for a pinned one. The list stays at 60, and the next round
  // shows which card is next in rank.
  while (gone.length < 4) {
    const [dropped = ''] = mergeCard(cards, proposal, now).drop;
    gone.push(dropped);
    cards = cards.map((kept) =>
      kept.id === dropped ? card(`p${dropped}`, dropped, { pinned: true }) : kept,
    );
  }
  expect(gone).toEqual(['over', 'old', 'habit', 'asked']);
  expect(mergeCard(cards, proposal, now)).toEqual({ drop: [], refused: 'full' });
  // Far below the limit, a card that ended two days ago is still dropped, unless it is pinned.
  const longOver = ['pinned', 'plain'].map((id) =>
    card(id, id, { expiresAt: now - 2 * day, pinned: id === 'pinned' }),
  );
  expect(mergeCard(longOver, proposal, now).drop).toEqual(['plain']);
});

test('tidying drops what is over, faded or told twice', () => {
  const cards = [
    card('over', 'You go to Lisbon', { expiresAt: now - 1 }),
    card('faded', 'Skips the news', { pattern: 'skip-seg:news:early', updatedAt: now - 22 * day }),
    card('older', 'Your cat is called Miso', { updatedAt: now - 12 * day }),
    card('newer', 'Your cat is called Miso now'),
    card('own', 'I play the cello', { source: 'you', updatedAt: now - 12 * day }),
    card('repeat', 'You play the cello'),
    card('here', 'Likes Jazz', { pattern: 'like-genre:jazz' }),
    card('there', 'Likes Jazz', { pattern: 'like-genre:jazz', updatedAt: now - 12 * day }),
  ];
  // "own" is older than "repeat" but survives: of two cards that say the same, the newer goes when
  // just the older is one to keep. The ids follow the order of the input.
  expect(tidyCards(cards, now).drop).toEqual(['over', 'faded', 'older', 'repeat', 'there']);
  expect(tidyCards(many(63), now).keep).toHaveLength(60);
});
