/*
 * Pins down which memory cards a break gets, which journal entries are quoted back to the
 * listener, and what a search or an answer without a brain returns. The first three tests hand
 * plain arrays and a fixed time to the picking functions. The last one stores cards first, because
 * searchMemory and memoryAnswer read them from the database.
 */
import { beforeEach, expect, test } from 'vitest';
import { db, type JournalEntry, type MemoryCard } from '@/core/db';
import { memoryFactLine } from './card';
import { memoryCard } from './fixtures';
import { pickMemories, recentlySaidLines } from './recall';
import { memoryAnswer, searchMemory } from './search';

const day = 86_400_000;
/**
 * A Wednesday at 3 PM local time; the weekdays and clock times expected below follow from it.
 */
const now = new Date(2026, 2, 4, 15).getTime();

/**
 * The text doubles as the id, so cards with different texts stay apart in the database.
 */
const card = (text: string, fields?: Partial<MemoryCard>) => memoryCard(text, text, fields);

test('a break gets the cards that fit it', () => {
  const cards = [
    card('You play the cello'),
    card('Your surgery went well', { sensitive: true }),
    card('You are off to Lisbon', { kind: 'plans', expiresAt: now + 5 * day }),
    card('You were in Rome', { kind: 'plans', expiresAt: now - 1 }),
    card('You collect maps', { pinned: true }),
    card('You moved', { learnedAt: now - day }),
    card('Skips the news', { source: 'listening', evidence: { count: 3, days: 2 } }),
    card('Likes Jazz', { source: 'listening', evidence: { count: 9, days: 4 } }),
  ];
  const picked = (moment: { topics?: string; callIn?: string; budget?: number }) =>
    pickMemories(cards, { now, ...moment }).map(({ text }) => text);
  // The order is that of the picking rounds: pinned, plans that end soon, words shared with the
  // topics, newly learned, then the listening habit with the most evidence, so 9 beats 3. Rome
  // expired a millisecond ago, and a topic alone does not unlock the sensitive surgery card.
  expect(picked({ topics: 'a cello concerto, surgery' })).toEqual([
    'You collect maps',
    'You are off to Lisbon',
    'You play the cello',
    'You moved',
    'Likes Jazz',
  ]);
  expect(picked({ callIn: 'how was my surgery' })).toContain('Your surgery went well');
});

test('a card too long for the rest of the budget makes room for a shorter one', () => {
  const cards = [
    card('You collect maps', { pinned: true, updatedAt: now }),
    card(`You collect ${'very '.repeat(20)}old maps`, { pinned: true, updatedAt: now - 1 }),
    card('You sail', { pinned: true, updatedAt: now - 2 }),
  ];
  // The first card uses up half of this, which leaves too little for the long line but enough for
  // the shorter one after it.
  const budget = 2 * memoryFactLine(card('You collect maps')).length;
  expect(pickMemories(cards, { now, budget }).map(({ text }) => text)).toEqual([
    'You collect maps',
    'You sail',
  ]);
});

test('the listener is quoted where it fits', () => {
  const said = (hoursAgo: number, text: string, kind: JournalEntry['kind'] = 'said') =>
    ({ at: now - hoursAgo * 3_600_000, text, kind }) as JournalEntry;
  const journal = [
    said(0, 'just now, about the cello'),
    said(1, 'the cello is hard', 'app'),
    said(2, 'I feel sick, no cello today'),
    said(20, 'good night'),
    said(40, 'play Blue', 'requested'),
    said(49, 'the cello arrived'),
  ];
  const lines = (moment: object) => recentlySaidLines(journal, { now, ...moment });
  // The sick entry also mentions the cello but is held back as sensitive. The entry of this very
  // moment and the one 49 hours old fall outside the time window.
  expect(lines({ topics: 'cello' })).toEqual([
    'Today 2 PM, the listener\'s AI app said: "the cello is hard"',
  ]);
  expect(lines({ topics: 'weather', opening: true })).toEqual([
    'Yesterday 7 PM, the listener said on a call-in: "good night"',
  ]);
  // "Yesterday" points back, so the three newest entries in the window are taken without a word
  // match, and the sick one then drops out.
  expect(lines({ callIn: 'what did I say yesterday' })).toHaveLength(2);
  expect(recentlySaidLines(journal.slice(4), { now, callIn: 'you said' })).toEqual([
    'On Monday 11 PM, the listener asked for the song: "play Blue"',
  ]);
});

beforeEach(() => db.memories.clear());

test('the hosts look up plans by the words for them', async () => {
  await db.memories.bulkPut([
    card('You play the cello'),
    card('You are off to Lisbon', { kind: 'plans', expiresAt: now + 2 * day }),
  ]);
  expect(await searchMemory('anything this weekend?', now)).toEqual({
    cards: [
      {
        text: 'You are off to Lisbon',
        kind: 'Plans and dates',
        from: 'You said it on a call-in, Feb 23',
        until: 'Friday, March 6',
      },
    ],
  });
  // Without a word worth searching for, the search lists what there is.
  expect((await searchMemory('the', now)).cards).toHaveLength(2);
  const answer = async (question: string) => (await memoryAnswer(question, now))?.answer;
  expect(await answer('what are my plans?')).toBe('You told me: You are off to Lisbon.');
  expect(await answer('which instrument, a cello?')).toBe('You told me: You play the cello.');
  expect(await answer('who won?')).toBeUndefined();
});
