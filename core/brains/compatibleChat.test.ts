/*
 * Puts the client for OpenAI-compatible servers through replies that are fussy, slow, broken or in
 * another form. It asks through askBrainOnce and listBrainModels, so their time limit, length
 * limit and error wording are tested along with it. Each test has its own server, whose behaviour
 * is set before the request goes out. Where a request may be repeated, the recorded requests are
 * checked too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, type Script, startModelServer } from '@/bench/models';
import { askBrainOnce } from './brainClient';
import { listBrainModels } from './brainModels';

let server: ModelServer;
beforeEach(async () => {
  server = await startModelServer();
});
afterEach(() => {
  // Takes back the replaced fetch even if the test that set it fails.
  vi.unstubAllGlobals();
  return server.stop();
});

/**
 * The default is 400 because withoutRefused looks for the names of options only at 400 and 422.
 */
const refuse =
  (message: string, status = 400): Script =>
  () => ({ status, json: { error: { message } } });
const hello = { system: 'Be kind.', messages: [{ role: 'user' as const, content: 'Hello?' }] };
const bodies = () => server.chats.map(({ body }) => body);

test('drops what a fussy server refuses, one thing at a time', async () => {
  const brain = brainAt(server.url, { temperature: 0.7 });
  // The message does not name the option; only loc does. The retry works only if the error's
  // wording includes it.
  const field = { loc: ['body', 'temperature'], msg: 'Extra inputs are not permitted' };
  server.next(
    () => ({ status: 422, json: { detail: [field] } }),
    refuse('stream is not supported'),
    { text: '<think>plan</think>Hello' },
  );
  expect(await askBrainOnce(brain, hello)).toBe('Hello');
  // Each retry keeps what was dropped before: the 422 costs the temperature, the 400 then costs
  // streaming, and the third request has neither.
  expect(bodies().map(({ temperature, stream }) => [temperature, stream])).toEqual([
    [0.7, true],
    [undefined, true],
    [undefined, false],
  ]);
  expect(bodies()[2]).not.toHaveProperty('stream_options');
});

// The first two errors name nothing that can be dropped, so one request is all. The loop error
// drops response_format and asks again; when it returns, nothing is left to drop, which makes two.
test.each([
  ['a fault of its own', refuse('Out of memory', 500), 1],
  ['an option the request does not have', refuse('top_k is too high'), 1],
  ['forced JSON that goes round in circles', refuse('Repeat loop detected', 500), 2],
])('asks again only where that can help: %s', async (_, refusal, requests) => {
  // JSON is forced only on servers of the internet.
  const { fetch } = globalThis;
  // Leads the internet address to the local server. The real fetch is taken beforehand, or the
  // replacement would call itself.
  vi.stubGlobal('fetch', (address: string, init: RequestInit) =>
    fetch(address.replace('https://models.example', server.url), init),
  );
  server.usually(refusal);
  const asked = askBrainOnce(brainAt('https://models.example'), { ...hello, json: true });
  await expect(asked).rejects.toThrow(/HTTP \d+/);
  expect(server.chats).toHaveLength(requests);
});

test('tells silence after thinking from silence', async () => {
  // The first reply has reasoning but no text, the second only a space, and each gets its own
  // message.
  server.next({ reasoning: 'Hm.' }, { text: ' ' });
  const brain = brainAt(server.url);
  await expect(askBrainOnce(brain, hello)).rejects.toThrow('spent its answer thinking');
  await expect(askBrainOnce(brain, hello)).rejects.toThrow('The model returned an empty answer');
});

test('stops reading an answer that is long enough, at a sentence', async () => {
  // The sentence with its space is 20 characters long, so 200 of them make 4,000. With 100 tokens
  // at most 450 may come back, and the last sentence must be whole.
  server.next('One two three four. '.repeat(200));
  const answer = await askBrainOnce(brainAt(server.url), { ...hello, maxTokens: 100 });
  expect(answer.length).toBeLessThanOrEqual(450);
  expect(answer).toMatch(/four\.$/);
});

test('says when a server hangs up in the middle of its answer', async () => {
  server.order('POST /v1/chat/completions', { cut: true });
  await expect(askBrainOnce(brainAt(server.url), hello)).rejects.toThrow(
    'Bench stopped before its answer was complete',
  );
});

test.each<[string, Script, string]>([
  ['a web page', () => ({ body: '<!doctype html><p>Sign in</p>' }), 'answered with a web page'],
  ['another form', () => ({ json: { reply: 'Hello' } }), 'gave an answer Tembrel cannot read'],
  [
    'an error that repeats the key',
    () => ({ json: { error: { message: 'No credit for sk-bench-1234' } } }),
    'No credit for …',
  ],
])('says what it got instead of an answer: %s', async (_, answer, message) => {
  server.next(answer);
  // The key has to be on the brain for the third case, since withoutKey takes it out of the
  // message by looking at the headers that were sent.
  const brain = brainAt(server.url, { apiKey: 'sk-bench-1234' });
  await expect(askBrainOnce(brain, hello)).rejects.toThrow(message);
});

test('gives up after the time limit with a sentence', async () => {
  // The server waits 400 ms and the caller only 50, so the limit ends the request before a reply
  // comes.
  server.order('POST /v1/chat/completions', { delayMs: 400 });
  const asked = askBrainOnce(brainAt(server.url), hello, { timeoutMs: 50 });
  await expect(asked).rejects.toThrow('The provider took too long to answer');
});

test('lists the models that write text', async () => {
  server.add({
    'GET /v1/models': () => ({
      json: {
        data: ['models/x', 'text-embedding-3-small', 'whisper-1', 'gpt-4o-mini-tts', 'x', 'a'].map(
          (id) => ({ id }),
        ),
      },
    }),
  });
  // "models/x" loses its prefix and falls together with "x". The embedding, whisper and tts models
  // are filtered out, and the rest comes sorted.
  expect(await listBrainModels(brainAt(server.url))).toEqual(['a', 'x']);
});
