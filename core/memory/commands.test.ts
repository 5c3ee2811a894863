/*
 * Follows spoken commands from words to effect: parseMemoryCommand sorts the words,
 * findCardToForget picks a card, and applyMemoryCommand changes the store. The parsing tests are
 * plain tables; the later ones read back stored cards, the hosts' note or the facts of a packet to
 * see what a command led to.
 */
import { beforeEach, expect, test } from 'vitest';
import { db, type MemoryCard } from '@/core/db';
import { allCards, putCard } from './cards';
import { applyMemoryCommand, findCardToForget, parseMemoryCommand } from './commands';
import { memoryNoteLine } from './commandTexts';
import type { ContextPacket } from './contextPacket';
import { memoryCard } from './fixtures';
import { memoryPacket } from './memoryPacket';

beforeEach(() => Promise.all([db.memories.clear(), db.journal.clear()]));

// Greetings, "can you please" and closing thanks are cut off, and the curly apostrophe is made
// straight before matching. In the last row "not allowed" belongs to the memory, and just the
// words before it decide whether this is a question.
test.each([
  ['Hey Maya, can you please remember that I moved, thanks!', 'I moved'],
  ['So remember I like jazz, please', 'I like jazz'],
  ['don’t forget: my cat is called Miso.', 'my cat is called Miso'],
  ["remember that I'm not allowed to eat nuts", "I'm not allowed to eat nuts"],
])('%s is something to remember', (words, text) => {
  expect(parseMemoryCommand(words)).toEqual({ op: 'remember', text });
});

test.each([
  ['Forget that.', ''],
  ['ok forget what I just said', ''],
  ['stop remembering about my old job', 'my old job'],
])('%s is something to forget', (words, text) => {
  expect(parseMemoryCommand(words)).toEqual({ op: 'forget', text });
});

test.each([
  'Do you remember my birthday?',
  'can you remember things?',
  'remember when we played that song',
  'I remember that song',
  'forgetful me',
])('%s asks nothing of the memory', (words) => {
  expect(parseMemoryCommand(words)).toBeUndefined();
});

test('a visit is remembered until it is over', async () => {
  // Months count from 0, so 2 is March. March 4 2026 is a Wednesday, which makes "next weekend"
  // the 14th and 15th.
  const at = (day: number) => new Date(2026, 2, day, 12).getTime();
  const outcome = await applyMemoryCommand(
    'can you remember that my sister visits next weekend',
    'call',
    at(4),
  );
  expect(outcome).toMatchObject({
    op: 'remembered',
    text: 'Your sister visits the weekend of March 14',
  });
  const packet = { now: {}, upcomingSongs: [], recentBreaks: [] } as unknown as ContextPacket;
  const facts = async (day: number) => (await memoryPacket(packet, { now: at(day) })).facts;
  const fact = '- Your sister visits the weekend of March 14 (they told you, Mar 4)';
  // The fact still holds on Sunday the 15th and is gone on Monday the 16th.
  expect([await facts(4), await facts(15), await facts(16)]).toEqual([[fact], [fact], []]);
});

test('what must not be kept is refused with its reason', async () => {
  const outcome = await applyMemoryCommand('remember my PIN is 4711');
  expect(outcome).toMatchObject({ op: 'refused', problem: 'secret' });
  expect(memoryNoteLine(outcome)).toContain('passwords, codes and numbers');
  expect((await applyMemoryCommand('forget everything about me'))?.op).toBe('forget-all');
});

test('forgetting hits the card that is meant', async () => {
  const now = Date.now();
  // `age` is in hours.
  const card = (id: string, text: string, age: number, source: MemoryCard['source'] = 'callin') =>
    memoryCard(id, text, { source, updatedAt: now - age * 3_600_000 });
  const cards = [
    card('hike', 'You like hiking', 5),
    card('dog', 'Your dog is called Biscuit and loves the beach', 6),
    card('country', 'You hate country music', 7),
    card('habit', 'Usually listens late at night', 1, 'listening'),
  ];
  const found = (words: string) => findCardToForget(cards, words, now)?.id;
  // "like" and "hate" name no subject, so pizza matches nothing. "pop music" shares one word of
  // two with the country card, below the two thirds needed. Empty words pass over the newer
  // "habit", which came from listening, and give "hike".
  expect([
    found('that I like pizza'),
    found('that I hate pop music'),
    found('the name of my dog'),
    found('the thing with hiking'),
    found(''),
  ]).toEqual([undefined, undefined, 'dog', 'hike', 'hike']);
  // A day later "hike" is 29 hours old, too old to be what was said last.
  expect(findCardToForget(cards, '', now + 24 * 3_600_000)).toBeUndefined();

  await Promise.all(cards.map(putCard));
  expect(await applyMemoryCommand('forget my dog')).toMatchObject({ op: 'forgot', cardId: 'dog' });
  expect((await allCards()).map(({ id }) => id)).toEqual(['habit', 'hike', 'country']);
});
