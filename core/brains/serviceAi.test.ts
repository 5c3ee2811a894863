/*
 * Pins down which hosts applyServiceAi changes, what they receive and in which order they are
 * returned, using hosts saved in a real database.
 */
import { beforeEach, expect, test } from 'vitest';
import { type Brain, db, type Host, openDatabase, saveBrain, saveHost, seedHosts } from '@/core/db';
import { applyServiceAi } from './serviceAi';

let n = 0;
/**
 * The rising createdAt gives the hosts a known order, on which the round of voices depends.
 */
const host = (id: string, more: Partial<Host> = {}) =>
  // biome-ignore lint/style/noNonNullAssertion: the seeds are there
  saveHost({ ...seedHosts[0]!, id, createdAt: ++n, ...more });

beforeEach(async () => {
  await openDatabase();
  await Promise.all([db.hosts, db.stations, db.brains, db.voices].map((table) => table.clear()));
});

test('voices go round by the order of the hosts, whoever already has one', async () => {
  const own = { voiceProviderId: 'mine', voiceId: 'x', speed: 1, pitch: 1 };
  // Host b keeps its voice but still uses up its turn: c at index 2 gets the third voice, and e at
  // index 4 wraps round to the first (4 % 4 = 0).
  for (const id of ['a', 'b', 'c', 'd', 'e']) await host(id, id === 'b' ? { voice: own } : {});
  const changed = await applyServiceAi({ voices: true });
  expect(changed.map(({ id, voice }) => [id, voice.voiceId])).toEqual([
    ['a', 'qwen-betty'],
    ['c', 'qwen-luna'],
    ['d', 'qwen-eric'],
    ['e', 'qwen-betty'],
  ]);
});

test('only hosts without a brain that exists get the service’s, of which there is one', async () => {
  const mine: Brain = await saveBrain({
    name: 'Mine',
    kind: 'openai',
    preset: 'custom',
    model: 'm',
    transport: 'device',
  });
  await host('kept', { brainId: mine.id });
  await host('orphan', { brainId: 'deleted' });
  expect((await applyServiceAi({ brain: true })).map(({ id }) => id)).toEqual(['orphan']);
  expect(await applyServiceAi({ brain: true })).toEqual([]);
  // Even with force, orphan is left out because it already has the service's brain and nothing
  // about it changes.
  expect((await applyServiceAi({ brain: true, force: true })).map(({ id }) => id)).toEqual([
    'kept',
  ]);
  expect(await db.brains.where('id').notEqual(mine.id).count()).toBe(1);
});
