/*
 * Checks reply cleaning, Anthropic's message form, the choice of a brain per device, warm-up and
 * the check of a brain. Each test gets a model server of its own, so queued replies and recorded
 * requests do not leak into the next one. Tests that talk to it queue the replies first, then
 * compare what the caller gets, and often what the server received. The database is not renewed
 * between tests, so a test that fills it has to clear up.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { brainAt } from '@/bench/brains';
import { aDevice, linkDevices } from '@/bench/devices';
import { type ModelServer, startModelServer } from '@/bench/models';
import { db, saveBrain, saveSettings, setDeviceChoice } from '@/core/db';
import { testBrain } from './ask';
import { askBrainOnce, askBrainWithToolsOnce } from './brainClient';
import { parseJsonLoose, stripThinking } from './replyText';
import { resolveBrain, scriptedBrain } from './resolve';
import type { BrainMessage } from './types';
import { warmUpBrain } from './warmUp';

let server: ModelServer;
beforeEach(async () => {
  server = await startModelServer();
});
afterEach(() => server.stop());

// In the second case a closing tag has no opening one, so everything before it counts as
// reasoning. In the third the tag is never closed, so the rest of the reply goes. The last one
// shows that capitals, line breaks and several blocks make no difference.
test.each([
  ['<think>plan</think>Hello', 'Hello'],
  ['reasoning...</think>Hello', 'Hello'],
  ['Hello<think>unfinished', 'Hello'],
  ['<THINK>a\nb</THINK> Hello <think>c</think>there', 'Hello there'],
])('takes the reasoning out of %j', (reply, answer) => {
  expect(stripThinking(reply)).toBe(answer);
});

// The brace inside the string "}" must not end the object, and a first brace that leads to no
// valid JSON must not stop the search at the second. When nothing parses, the result is undefined
// and not an error.
test.each([
  ['Sure!\n```json\n{"a": "}"}\n```\nAnything else?', { a: '}' }],
  ['{broken {"a": 1}', { a: 1 }],
  ['[1, 2]', [1, 2]],
  ['No JSON {here}', undefined],
])('finds the JSON in %j', (reply, value) => {
  expect(parseJsonLoose(reply)).toEqual(value);
});

const user = (content: string): BrainMessage => ({ role: 'user', content });

test("speaks Anthropic's form, with one turn for all results of a step", async () => {
  const claude = brainAt(server.url, { kind: 'anthropic', baseUrl: server.url, temperature: 1.3 });
  const call = (id: string) => ({ id, name: 'weather', args: { day: id } });
  server.next({ text: 'Wait.', toolCalls: [{ name: 'weather', arguments: { day: 'today' } }] });
  const reply = await askBrainWithToolsOnce(claude, {
    system: 'Be kind.',
    messages: [
      { role: 'assistant', content: 'Hi!', toolCalls: [call('a'), call('b')] },
      { role: 'tool', toolCallId: 'a', content: 'Rain' },
      { role: 'tool', toolCallId: 'b', content: '' },
    ],
    tools: [{ name: 'weather', description: '', parameters: { type: 'object', properties: {} } }],
  });
  expect(reply).toMatchObject({
    text: 'Wait.',
    toolCalls: [{ name: 'weather', args: { day: 'today' } }],
  });
  const [asked] = server.chats;
  // The brain's temperature of 1.3 goes out as 1, and max_tokens is sent although the request sets
  // none.
  expect(asked?.body).toMatchObject({ temperature: 1, max_tokens: expect.any(Number) });
  // The conversation starts with the assistant, so a user turn is put before it. The results of
  // calls a and b share one user turn, and the empty result of b is sent as "(nothing)".
  expect(asked?.messages).toMatchObject([
    { role: 'user', content: 'Go ahead.' },
    { role: 'assistant', content: [{ text: 'Hi!' }, { id: 'a' }, { id: 'b' }] },
    { role: 'user', content: [{ content: 'Rain' }, { tool_use_id: 'b', content: '(nothing)' }] },
  ]);
  // A reply of one space counts as empty.
  server.next(' ');
  await expect(askBrainOnce(claude, { system: '', messages: [user('Hi')] })).rejects.toThrow(
    'Claude returned an empty answer',
  );
});

// Neither reply sets an error status, so the fault has to be found in the body: content that is
// text and not a list of blocks, or an error object whose message is passed on.
test.each([
  [{ content: 'Hello' }, 'The provider gave an answer Tembrel cannot read'],
  [{ type: 'error', error: { message: 'Overloaded' } }, 'Overloaded'],
])('tells what is wrong with %j from Anthropic', async (json, message) => {
  const claude = brainAt(server.url, { kind: 'anthropic', baseUrl: server.url });
  server.next(() => ({ json }));
  const asked = askBrainOnce(claude, { system: '', messages: [user('Hello?')] });
  await expect(asked).rejects.toThrow(message);
});

test('a device uses its own choice of brain, or none', async () => {
  await saveBrain(brainAt('', { id: 'cloud' }));
  const home = await saveBrain(brainAt('', { id: 'home' }));
  const none = setDeviceChoice({}, 'phone', { kind: 'brains', from: 'quiet', value: 'none' });
  // Built on the result of the first choice, so the phone ends up with both: none for quiet, and
  // home for cloud.
  const deviceChoices = setDeviceChoice(none, 'phone', {
    kind: 'brains',
    from: 'cloud',
    value: 'home',
  });
  await saveSettings({ deviceChoices });
  // No device is linked yet, so the phone's choice does not apply and cloud stays cloud. After the
  // link below, the same id leads to home.
  expect((await resolveBrain('cloud')).id).toBe('cloud');
  linkDevices(aDevice('phone'));
  expect(await resolveBrain('cloud')).toEqual(home);
  // The phone's choice turns quiet off, and no brain is saved here under the other names. The
  // comparison is by identity, so the very same scriptedBrain object must come back.
  for (const id of ['quiet', 'deleted', 'builtin', '', null]) {
    expect(await resolveBrain(id)).toBe(scriptedBrain);
  }
  // Undone by hand, since afterEach only stops the server.
  linkDevices();
  await db.brains.clear();
});

test('wakes a brain at home once, and takes an empty answer for awake', async () => {
  const home = brainAt(server.url, { preset: 'ollama' });
  server.usually('');
  // Two calls at the same time share one request, and the third finds the brain awake, which is
  // why the server has seen a single chat.
  expect(await Promise.all([warmUpBrain(home), warmUpBrain(home)])).toEqual([true, true]);
  expect(await warmUpBrain(home)).toBe(true);
  expect(server.chats).toHaveLength(1);
  expect(server.chats[0]?.body.max_tokens).toBe(8);
});

test('the check of a brain tells its answer, or its own failure', async () => {
  // The replies are used in order: the first check gets the text, the second the 404.
  server.next('Hello from the studio.', () => ({ status: 404 }));
  expect(await testBrain(brainAt(server.url))).toMatchObject({
    ok: true,
    message: expect.stringMatching(/^Works\. Answered in \d+\.\d s\.$/),
    sample: 'Hello from the studio.',
  });
  expect(await testBrain(brainAt(server.url))).toMatchObject({
    ok: false,
    message: 'Not found: check the address and model (HTTP 404)',
  });
});
