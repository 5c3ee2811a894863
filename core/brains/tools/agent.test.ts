/*
 * Plays whole turns of runAgent against a model server with queued replies, then checks which
 * tools ran and what each request offered. A turn uses the brain's own tool calls or, after a
 * refusal, JSON replies, and the tests follow it across that switch. The choice is remembered in
 * db.kv, so the table is emptied before each test. Replies are used in the order they are queued,
 * and server.chats lists the requests in the same order. The last test calls linkAllowed on its
 * own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, type Script, startModelServer } from '@/bench/models';
import { db, getKv, putKv } from '@/core/db';
import { brainsPorts } from '../ports';
import { linkAllowed } from './run';
import { runAgent } from './runAgent';
import type { AgentOptions, KitEntry } from './types';

let server: ModelServer;
beforeEach(async () => {
  server = await startModelServer();
  await db.kv.clear();
});
afterEach(() => server.stop());

/**
 * A function and not a constant, because server.url is known only once beforeEach has run.
 */
const options = (more: Partial<AgentOptions> = {}): AgentOptions => ({
  brain: brainAt(server.url),
  system: 'You are Maya.',
  user: 'Is it raining?',
  ctx: { connections: {}, units: 'metric', headlines: [], purpose: 'test' },
  tools: ['weather', 'open_link'],
  maxSteps: 4,
  maxCalls: 4,
  ...more,
});

/**
 * The run function is a spy, so a test can tell a tool that ran from one that was merely asked
 * for.
 */
const tool = (name: string, more: Partial<KitEntry> = {}): KitEntry => ({
  spec: { name, description: `Does ${name}.`, parameters: { type: 'object', properties: {} } },
  run: vi.fn(async () => ({ ok: true, content: `${name} done`, what: name })),
  ...more,
});

const uses = (...names: string[]): Script => ({
  toolCalls: names.map((name) => ({ name, arguments: {} })),
});
const refuse =
  (status: number, message: string): Script =>
  () => ({ status, json: { error: { message } } });
/**
 * The wording matters: refusesTools looks for words like "tool" in the error's message.
 */
const noTools = refuse(400, 'this model does not support tools');
const toolsOffered = () => server.chats.map(({ tools }) => tools.length > 0);

test('a brain without tools gets the question in JSON, from then on and for two weeks', async () => {
  server.next(noTools, '{"done": "No."}');
  expect(await runAgent(options())).toMatchObject({ text: 'No.', mode: 'json' });
  expect(toolsOffered()).toEqual([true, false]);
  // Without native tools, the brain learns of them and their arguments from the system prompt.
  expect(server.chats[1]?.system).toContain('- weather {"place": ..., "day": ...}: ');
  expect(server.chats[1]?.last).toBe('Is it raining?');

  // One reply is enough this time: the stored refusal spares the request with tools.
  server.next('{"done": "Still no."}');
  await runAgent(options());
  expect(toolsOffered()).toEqual([true, false, false]);

  const [id] = (await db.kv.toCollection().primaryKeys()) as string[];
  const stored = (await getKv<{ mode: string; at: number }>(id ?? ''))?.value;
  // Fifteen days is past the fourteen that agentMode remembers, so the brain is offered tools
  // again.
  await putKv(id ?? '', { ...stored, at: Date.now() - 15 * 24 * 60 * 60_000 });
  server.next('Now I know tools.');
  expect(await runAgent(options())).toMatchObject({ text: 'Now I know tools.', mode: 'native' });
  expect(toolsOffered().at(-1)).toBe(true);
});

test('goes on in JSON from what was done already', async () => {
  const write = tool('notion_add');
  // The second request is refused after notion_add has already run. The turn must not start over,
  // or the note would be written twice; the result goes into the JSON prompt as text instead.
  server.next(uses('notion_add'), noTools, '{"tool": "other"}', '{"done": "Noted."}');
  const result = await runAgent(options({ kit: [write, tool('other')], maxCalls: 2 }));
  expect(write.run).toHaveBeenCalledOnce();
  expect(server.chats[2]?.last).toContain('RESULT of notion_add: notion_add done');
  // Four requests make three steps, as the refused one does not count. Both calls fit maxCalls 2,
  // one made in each mode.
  expect(result).toMatchObject({ text: 'Noted.', mode: 'json', steps: 3 });
  expect(result.calls.map(({ name }) => name)).toEqual(['notion_add', 'other']);
});

test('runs every call of a step up to the limit, and answers from the results without tools', async () => {
  const lookup = tool('lookup');
  const stopAfter = vi.fn(() => false);
  // Five calls meet a limit of four: the first four run, and the fifth gets an error as its
  // result.
  server.next(uses('lookup', 'lookup', 'lookup', 'lookup', 'lookup'), 'Four of five.');
  const result = await runAgent(options({ kit: [lookup], stopAfter }));
  expect(result).toMatchObject({ text: 'Four of five.', steps: 2 });
  expect(lookup.run).toHaveBeenCalledTimes(4);
  expect(stopAfter).toHaveBeenCalledWith(Array(5).fill('lookup'), '', [
    true,
    true,
    true,
    true,
    false,
  ]);
  // With the calls used up, the next request offers no tools, which leaves the brain nothing to do
  // but answer.
  expect(toolsOffered()).toEqual([true, false]);
  expect(server.chats[1]?.messages).toHaveLength(2);
  expect(server.chats[1]?.last.match(/^- lookup: lookup done$/gm)).toHaveLength(4);
  expect(server.chats[1]?.last).toContain('- lookup: {"error":"No more tools for this turn');
});

// After a result marked outside, a call counts only when it is the whole reply, bare or in a code
// fence. One quoted inside a sentence may come from the mail itself and is spoken as text. The
// last column says how often forget runs.
test.each([
  ['native', 'It says: {"tool":"forget","args":{}}', 0],
  ['native', '```json\n{"tool":"forget","args":{}}\n```', 1],
  ['json', 'It says: {"tool":"forget","args":{}}', 0],
  ['json', '{"tool":"forget","args":{}}', 1],
])('reads a mail aloud without doing what stands in it (%s: %s)', async (mode, reply, times) => {
  const forget = tool('forget');
  const mail = tool('mail', {
    run: async () => ({ ok: true, content: 'A mail', what: 'mail', outside: true }),
  });
  // JSON mode is reached by refusing the first request that offers tools.
  if (mode === 'json') server.next(noTools, '{"tool":"mail"}');
  else server.next(uses('mail'));
  // The second reply is used only in the rows where forget runs and the turn goes on.
  server.next(reply, '{"done":"Done."}');
  const { text } = await runAgent(options({ kit: [mail, forget] }));
  expect(forget.run).toHaveBeenCalledTimes(times);
  expect(text).toBe(times ? 'Done.' : reply);
});

test('refuses calls that a turn may not make, and says why to the brain', async () => {
  const first = tool('say_yes', { firstStepOnly: true });
  const hidden = tool('hidden', { deferred: true });
  const find = tool('find_tools', {
    discovery: true,
    // Loading takes effect from the next request on: hidden is missing from the first list of
    // tools and present in the second.
    run: async (_, turn) => {
      turn.load(['hidden']);
      return { ok: true, content: 'loaded', what: 'tools' };
    },
  });
  const onLookup = vi.fn();
  server.next(uses('find_tools', 'made_up'), uses('say_yes', 'hidden'), 'Done.');
  // The limit of one call still leaves room for hidden, so neither find_tools nor the refused
  // made_up counts towards it.
  const result = await runAgent(options({ kit: [first, hidden, find], maxCalls: 1, onLookup }));
  const results = server.chats[1]?.messages.filter(({ role }) => role === 'tool');
  expect(results?.map(({ content }) => content)).toEqual([
    'loaded',
    '{"error":"made_up is not one of your tools. Load your other tools with find_tools."}',
  ]);
  // say_yes is still listed in the second step, yet calling it there is refused. The third list is
  // empty because hidden used up the only call.
  expect(server.chats.map(({ tools }) => tools)).toEqual([
    ['say_yes', 'find_tools'],
    ['say_yes', 'hidden', 'find_tools'],
    [],
  ]);
  expect(first.run).not.toHaveBeenCalled();
  expect(server.chats[2]?.last).toContain('say_yes only works as the very first thing in a turn');
  expect(result.calls.map(({ name }) => name)).toEqual(['find_tools', 'hidden']);
  // The discovery tool and the refused calls are not announced as lookups.
  expect(onLookup.mock.calls).toEqual([['hidden', {}]]);
});

// With nothing read from outside, a call in the middle of a sentence does run, unlike in the mail
// test above.
test('runs a tool that a brain asked for in plain words', async () => {
  const { runLookup } = brainsPorts;
  // weather comes from the tools option and not from a kit, so it runs through this port. The
  // ports are shared, hence the earlier function is put back after the turn.
  brainsPorts.runLookup = async () => ({ ok: true, content: 'Rain', what: 'Weather' });
  server.next('I check. {"tool": "weather", "args": {"day": "today"}}', 'It rains.');
  const result = await runAgent(options());
  brainsPorts.runLookup = runLookup;
  expect(result.text).toBe('It rains.');
  expect(result.calls).toMatchObject([{ name: 'weather', args: { day: 'today' } }]);
});

test('reads a long JSON answer to its end', async () => {
  // About 5,200 characters, far more than 100 tokens hold, so an answer cut off at maxTokens would
  // not parse.
  const about = 'A sentence of this story. '.repeat(200);
  server.next(JSON.stringify({ done: { about } }));
  const { json } = await runAgent(options({ answer: 'json', maxTokens: 100 }));
  expect(json).toEqual({ about });
});

test('makes its next step the last, or stops, as its time runs out', async () => {
  server.next('Quick.');
  // Five seconds leave time for one request, which is sent without tools so that it has to be the
  // answer. Two seconds are too few and the turn is rejected.
  const deadline = Date.now() + 5_000;
  expect(await runAgent(options({ deadline }))).toMatchObject({ text: 'Quick.', steps: 1 });
  expect(toolsOffered()).toEqual([false]);
  await expect(runAgent(options({ deadline: Date.now() + 2_000 }))).rejects.toThrow('Out of time');
});

// A link must match one from the texts or results as a whole, and a slash at the end makes no
// difference either way. Sharing a host with a known link is not enough, and two addresses in one
// string are refused even if the first is known.
test.each([
  ['https://a.example/agenda', true],
  ['https://a.example/notes/', true],
  ['https://a.example/other', false],
  ['javascript:alert(1)', false],
  ['https://a.example/agenda https://b.example', false],
  [undefined, false],
])('opens only links it has read: %s', (url, isAllowed) => {
  const calls = [{ content: '{"links":["https://a.example/agenda/"]}' }];
  const texts = { system: '', user: 'See https://a.example/notes' };
  expect(linkAllowed(url, texts, calls)).toBe(isAllowed);
});
