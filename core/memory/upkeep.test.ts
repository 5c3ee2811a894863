/*
 * Checks the upkeep of memory from its rules up to a whole run. The first three tests feed made-up
 * brain answers to readPatterns and checkConsolidation, which need no database. The last two run
 * memoryUpkeep on cleared tables, once on counting alone and once with a brain whose reply comes
 * from a local model server.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, startModelServer } from '@/bench/models';
import {
  db,
  type Host,
  type JournalEntry,
  saveBrain,
  saveHost,
  saveSettings,
  saveStation,
  seedHosts,
  seedStation,
} from '@/core/db';
import { dayKey } from '@/core/text';
import { allCards, putCard } from './cards';
import { checkConsolidation } from './consolidation';
import { memoryCard as card, wednesday as now } from './fixtures';
import { readPatterns } from './reflection';
import { memoryUpkeep } from './upkeep';

const day = 86_400_000;

const said = (id: string, daysAgo: number, text: string): JournalEntry => {
  const at = now - daysAgo * day;
  // The day must match the time, since readPatterns counts distinct days by this field.
  return { id, at, day: dayKey(at), kind: 'said', text };
};

test('a pattern needs three rows of two days', () => {
  const rows = [
    said('a', 0, 'will it rain before my run'),
    said('b', 0, 'rain today? I want to run'),
    said('c', 0, 'is there rain, I run soon'),
    said('d', 1, 'rain during my run?'),
  ];
  const read = (...cited: unknown[]) =>
    readPatterns({ patterns: [{ text: 'Asks about rain before a run', rows: cited }] }, rows);
  // Each falls short in its own way: three rows of one day, a row cited twice that leaves two, and
  // an r9 that does not exist and also leaves two.
  expect([read('r1', 'r2', 'r3'), read('r2', 'r2', 'r4'), read('r1', 2, 'r9')]).toEqual([
    [],
    [],
    [],
  ]);
  // The bare 2 counts as r2, which makes three rows on two days.
  expect(read('r1', 2, 'r4')).toMatchObject([{ evidence: { count: 3, days: 2 }, fromWords: true }]);
});

test('a merge stays as delicate as what went into it', () => {
  const cards = [
    card('a', 'You had surgery in May', { sensitive: true }),
    card('b', 'You had it in Ghent', { learnedAt: now }),
  ];
  const merge = { op: 'merge', ids: ['a', 'b'], text: 'You had surgery in Ghent in May' };
  // The merged card takes the id of b, the one learned later, yet the sensitivity of a.
  expect(checkConsolidation({ actions: [merge] }, cards, now)).toMatchObject([
    { put: { id: 'b', sensitive: true } },
  ]);
});

test('a brain may not touch what the listener keeps, nor forget on a whim', () => {
  const cards = [
    card('old', 'You work at the bakery', { learnedAt: now - 12 * day }),
    card('new', 'You work at the library'),
    card('own', 'I work at the library', { source: 'you' }),
    card('over', 'You go to Lisbon', { kind: 'plans', expiresAt: now - 1 }),
    card('a', 'Your cat Miso is grey'),
    card('b', 'Your grey cat is called Miso', { learnedAt: now }),
  ];
  // Reduces a result to the ids it touches and the card it writes; undefined in second place means
  // the cards are only removed.
  const check = (...actions: object[]) =>
    checkConsolidation({ actions }, cards, now).map(({ seen, put }) => [
      seen.map(({ id }) => id).join('+'),
      put && `${put.id}: ${put.text}`,
    ]);
  // Three of the seven actions pass: "old" gives way to the newer "new", "over" has expired, and a
  // and b say the same. Refused are the merge with the listener's own card, forgetting "new"
  // without a reason or in favour of an older card, and the update that repeats the text of a
  // after its merge.
  expect(
    check(
      { op: 'merge', ids: ['new', 'own'], text: 'You work at the library' },
      { op: 'forget', id: 'new' },
      { op: 'forget', id: 'new', by: 'old' },
      { op: 'forget', id: 'old', by: 'new' },
      { op: 'forget', id: 'over' },
      { op: 'merge', ids: ['a', 'b'], text: 'Your grey cat is called Miso' },
      { op: 'update', id: 'a', text: 'Your cat Miso is grey' },
    ),
  ).toEqual([
    ['old', undefined],
    ['over', undefined],
    ['a+b', 'b: Your grey cat is called Miso'],
  ]);
});

let server: ModelServer;
beforeAll(async () => {
  server = await startModelServer();
});
afterAll(() => server.stop());
// The kv table holds when upkeep last ran; left over from one test, it would make the next find
// nothing due.
beforeEach(async () => {
  await Promise.all([db.memories, db.journal, db.kv].map((table) => table.clear()));
});

test('once a day the hosts reflect, once a week they tidy, with a brain or without', async () => {
  // Three likes on three days are enough for the counted pattern expected below.
  await db.journal.bulkPut(
    [1, 2, 3].map((ago) => ({
      ...said(`j${ago}`, ago, 'Blue by Ana'),
      kind: 'liked' as const,
      artist: 'Ana',
    })),
  );
  await putCard(card('over', 'You go to Lisbon', { expiresAt: now - 1 }));
  // The second call joins the run under way, so both report the same result and the work is done
  // once.
  const runs = await Promise.all([memoryUpkeep({ now }), memoryUpkeep({ now })]);
  expect(runs).toEqual([
    { reflected: true, consolidated: true },
    { reflected: true, consolidated: true },
  ]);
  expect(await allCards()).toMatchObject([{ text: 'Likes songs by Ana', source: 'listening' }]);
  // A millisecond later it is still the same day and the same week; a day later only the
  // reflection is due again.
  expect(await memoryUpkeep({ now: now + 1 })).toEqual({ reflected: false, consolidated: false });
  expect(await memoryUpkeep({ now: now + day })).toEqual({ reflected: true, consolidated: false });
});

test("the station's brain finds what counting does not", async () => {
  // The brain is reached through a chain: the active station names the host, and the host names
  // the brain.
  const brain = await saveBrain(brainAt(server.url));
  const [host] = seedHosts as [Host];
  await saveHost({ ...host, brainId: brain.id });
  await saveStation({ ...seedStation, hostIds: [host.id] });
  await saveSettings({ activeStationId: seedStation.id });
  await db.journal.bulkPut([1, 2, 3].map((ago) => said(`j${ago}`, ago, 'any rain before my run?')));
  // The reply must be waiting before upkeep asks. Its three rows lie on three different days, so
  // the evidence suffices.
  server.next('{"patterns":[{"text":"Asks about rain before a run","rows":["r1","r2","r3"]}]}');
  await memoryUpkeep({ now });
  // The source is callin because the cited rows were said by the listener, not derived from
  // listening.
  expect(await allCards()).toMatchObject([
    {
      text: 'Asks about rain before a run',
      kind: 'routines',
      source: 'callin',
      pattern: 'ai:asks-rain-befor-run',
    },
  ]);
});
