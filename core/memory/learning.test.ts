/*
 * Runs learnFromWords against a local model server that plays back queued answers, then checks
 * which memory cards and how many requests come of it. A test queues what the brain will say,
 * hands over a sentence, and reads the result from allCards or counts server.chats. Tables and
 * recorded chats are emptied before each test, so neither cards nor daily counts carry over. The
 * time is passed in, which keeps dates and the daily allowance predictable.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, startModelServer } from '@/bench/models';
import { type Brain, db, putKv, saveSettings } from '@/core/db';
import { dayKey } from '@/core/text';
import { takeAppNotes } from './appNotes';
import { allCards, forgetEverything, putCard } from './cards';
import { memoryCard, wednesday as now } from './fixtures';
import { learnFromWords, worthLearning } from './learning';

let server: ModelServer;
let brain: Brain;

beforeAll(async () => {
  server = await startModelServer();
  brain = brainAt(server.url);
});
afterAll(() => server.stop());
beforeEach(async () => {
  await Promise.all([db.memories.clear(), db.journal.clear(), db.kv.clear()]);
  server.chats.length = 0;
});

/**
 * Answers in the form askForMemoryActions looks for, with the actions as given, so a test can also
 * propose ones that must be refused.
 */
const proposes = (...actions: object[]) =>
  server.next({ toolCalls: [{ name: 'update_memory', arguments: { actions } }] });

test('only what tells of the listener is worth a request', () => {
  expect(
    ['my sister Ana moved to Ghent', "did you know I'm moving?"].filter(
      (words) => !worthLearning(words),
    ),
  ).toEqual([]);
  // In turn: too short, a song request, a memory command, a plain question, and nothing about the
  // listener.
  expect(
    [
      'I love it',
      'play my favorite song now',
      'remember that my sister moved',
      'what is my next song?',
      'that was a lovely one',
    ].filter(worthLearning),
  ).toEqual([]);
});

test('a brain keeps what was said, and nothing it made up', async () => {
  await putCard(memoryCard('job', 'You work at the bakery'));
  await putCard(memoryCard('own', 'I work with Ana', { source: 'you' }));
  // Only the first may survive: the words back the new job, while "own" was written by the
  // listener and no Eva was mentioned.
  proposes(
    { op: 'update', id: 'job', text: 'You work at the library' },
    { op: 'forget', id: 'own' },
    { op: 'add', kind: 'people', text: 'Your sister Eva works at the library' },
  );
  const said = 'I just started to work at the library, next weekend is my first';
  const outcomes = await learnFromWords(said, 'call', { brain, now });
  expect(outcomes).toEqual([
    { op: 'updated', text: 'You work at the library', cardId: 'job', from: 'call' },
  ]);
  expect((await allCards()).map(({ id }) => id).sort()).toEqual(['job', 'own']);
});

test('a plan ends with its weekend, also from a brain that takes no tools', async () => {
  // Two answers for one call: the refusal of tools, then the plain JSON that the fallback asks
  // for.
  server.next(
    () => ({ status: 400, json: { error: { message: 'this model does not support tools' } } }),
    '{"actions":[{"op":"add","kind":"people","text":"Your sister visits next weekend","date":"2026-03-14"}]}',
  );
  await learnFromWords('my sister visits us next weekend', 'call', { brain, now });
  // March 14, 2026 is a Saturday, so the card lasts until the last millisecond of Sunday the 15th.
  // The date also turns "people" into "plans".
  expect(await allCards()).toMatchObject([
    {
      kind: 'plans',
      text: 'Your sister visits the weekend of March 14',
      expiresAt: new Date(2026, 2, 16).getTime() - 1,
    },
  ]);
});

test('the day has thirty requests', async () => {
  // With 29 used, the first call takes the thirtieth request and the second is turned away.
  await putKv('memory:learned', { day: dayKey(now), n: 29 });
  const learn = (at: number) => learnFromWords('my cat is called Miso', 'call', { brain, now: at });
  await learn(now);
  await learn(now);
  expect(server.chats).toHaveLength(1);
  await learn(now + 86_400_000);
  expect(server.chats).toHaveLength(2);
});

test('hosts who may not learn from the words ask nobody about them', async () => {
  const learn = () => learnFromWords('my cat is called Miso', 'call', { brain, now });
  const allow = (fromWords: boolean) => saveSettings({ connections: { memory: { fromWords } } });
  await allow(false);
  expect(await learn()).toEqual([]);
  expect(server.chats).toHaveLength(0);
  await allow(true);
  await learn();
  expect(server.chats).toHaveLength(1);
});

test('what a brain learned before everything was forgotten is not kept', async () => {
  // Runs while the request is under way, so the forgetting starts after learnFromWords has begun
  // and before it reads the answer.
  server.next(() => {
    void forgetEverything();
    const cat = { op: 'add', kind: 'people', text: 'Your cat is called Miso' };
    return { toolCalls: [{ name: 'update_memory', arguments: { actions: [cat] } }] };
  });
  expect(await learnFromWords('my cat is called Miso', 'call', { brain, now })).toEqual([]);
  expect(await allCards()).toEqual([]);
});

test("a note of the listener's AI app is taken in once", async () => {
  const note = {
    id: 'n1',
    kind: 'note' as const,
    text: 'Remember that I play the cello',
    createdAt: 1,
  };
  await takeAppNotes([note]);
  await takeAppNotes([note]);
  expect(await allCards()).toMatchObject([{ text: 'You play the cello', source: 'app' }]);
  // One journal entry as well: the second reading of the same note leaves no trace.
  expect(await db.journal.toArray()).toMatchObject([{ kind: 'app' }]);
});
