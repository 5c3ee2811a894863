/*
 * Checks brains that answer by way of the account server: whole replies, streamed replies with
 * tool calls, refusals, and the reasons given when a brain cannot answer. Each test has its own
 * server, but serverClient is shared, so it is pointed at that server before a test and emptied
 * after it. Tests add a handler for the chat path and then ask through the brain client.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type AccountServer, refusal, startAccountServer } from '@/bench/account';
import { brainAt } from '@/bench/brains';
import { serverClient } from '@/core/server';
import { brainUnavailableReason } from './availability';
import { askBrainOnce, askBrainWithToolsOnce } from './brainClient';

let server: AccountServer;
beforeEach(async () => {
  server = await startAccountServer();
  // The address and session must be set before probe(), which asks that server.
  serverClient.configure({ baseUrl: server.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
});
afterEach(async () => {
  serverClient.configure({ baseUrl: '', session: undefined });
  await server.stop();
});

const path = 'POST /api/ai/chat';
/**
 * The transport sends requests by the account server, so the provider address here is never
 * contacted.
 */
const viaServer = brainAt('https://models.example', { transport: 'server', name: 'Cloud' });
const parameters = { type: 'object' as const, properties: {} };
const request = {
  system: 'Be kind.',
  messages: [{ role: 'user' as const, content: 'Hello?' }],
  tools: [{ name: 'weather', description: '', parameters }],
};

test('a brain can answer through the account server', async () => {
  const lines = [
    { t: 'reasoning', d: 'Hm.' },
    { t: 'done', text: '', toolCalls: [{ id: 'a', name: 'weather', args: { day: 'today' } }] },
  ];
  const ndjson = { headers: { 'Content-Type': 'application/x-ndjson' } };
  server.add({
    // One handler serves both calls below: a request that asks for a stream gets the lines, any
    // other gets a single JSON object.
    [path]: ({ json }) =>
      (json as { stream?: boolean }).stream
        ? { ...ndjson, body: lines.map((line) => JSON.stringify(line)).join('\n') }
        : { json: { text: 'Hello.' } },
  });
  expect(await askBrainOnce(viaServer, request)).toBe('Hello.');
  // The reasoning line ends up in thought and the done line brings the calls, with the id that the
  // server gave.
  expect(await askBrainWithToolsOnce(viaServer, request)).toEqual({
    text: '',
    toolCalls: [{ id: 'a', name: 'weather', args: { day: 'today' } }],
    thought: { text: 'Hm.' },
  });
});

// The two 413 rows share their text, so the code alone makes one a TooManyToolsError and leaves
// the other an ApiError. The bad_request row speaks of tools only in its message.
test.each([
  [refusal(400, 'tools_unsupported', 'No tools'), 'ToolsUnsupportedError'],
  [refusal(413, 'included_prompt_too_long', 'Too long'), 'TooManyToolsError'],
  [refusal(400, 'bad_request', 'Tools must be a list of at most 8'), 'TooManyToolsError'],
  [refusal(413, 'other', 'Too long'), 'ApiError'],
])('tells the tool loop what the server refuses: %j', async (reply, name) => {
  server.add({ [path]: () => reply });
  await expect(askBrainWithToolsOnce(viaServer, request)).rejects.toMatchObject({ name });
});

test('says why an included brain or a ChatGPT plan cannot answer here', async () => {
  const included = brainAt('', { kind: 'tembrel', name: 'Tembrel AI' });
  const chatgpt = brainAt('', { kind: 'chatgpt' });
  expect(brainUnavailableReason(included)).toContain('only on the Tembrel online service');
  // While signed in, the ChatGPT brain passes this check and still fails when asked: no reason
  // here is no promise of an answer.
  expect(brainUnavailableReason(chatgpt)).toBeUndefined();
  await expect(askBrainOnce(chatgpt, request)).rejects.toThrow('Open this brain there once');
  // Signing out comes last, since the lines above need the session.
  serverClient.configure({ session: undefined });
  expect(brainUnavailableReason(chatgpt)).toContain('needs you signed in');
  await expect(askBrainOnce(chatgpt, request)).rejects.toThrow('Sign in to it in Settings');
});
