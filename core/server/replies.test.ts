/*
 * Checks that a model's reply comes out the same however its bytes arrive, and that reading it
 * stops, fails or repeats when it should. The first tests feed hand-made Response bodies straight
 * to the two readers, readChatStream and readServerReply; two smaller ones drive ThinkSplitter and
 * cutReply alone. The last group goes through serverAi to a test server that is started once and
 * shared. Its tests therefore set their own answer for the chat route, and the session they
 * configure stays in place for what runs after them.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { serverClient } from './account';
import { serverAi } from './ai';
import { readChatStream } from './chatStream';
import { cutReply } from './replyLength';
import { readServerReply } from './serverReply';
import { type ReplyActivity, ThinkSplitter } from './thinkTags';

/** A body that arrives in two pieces, cut at the given byte. */
function cutAt(body: string, type: string, at: number): Response {
  // The cut counts bytes, not characters, so it can fall inside "é" or the four bytes of "🎶". A
  // decoder that treated the two pieces separately would spoil such a character.
  const bytes = new TextEncoder().encode(body);
  const stream = new ReadableStream({
    start(controller) {
      controller.enqueue(bytes.slice(0, at));
      controller.enqueue(bytes.slice(at));
      controller.close();
    },
  });
  return new Response(stream, { headers: { 'content-type': type } });
}

function signal<Value>() {
  // The empty function only gives the variable a value for the type checker. A promise runs its
  // executor at once, so the real resolver is in place before the return below reads it.
  let resolve: (value: Value) => void = () => {};
  const promise = new Promise<Value>((done) => {
    resolve = done;
  });
  return { promise, resolve };
}

/**
 * One more offset than there are bytes: 0 and the full length are included, where one of the two
 * pieces is empty.
 */
const everyByte = (body: string) =>
  Array.from({ length: new TextEncoder().encode(body).length + 1 }, (_, at) => at);

/**
 * The line ends are mixed on purpose, CRLF and then a bare LF, so a reader has to take both as the
 * blank line that closes an event. What is in rest stands beside delta, as finish_reason does.
 */
const chunk = (delta: object, rest = {}) =>
  `data: ${JSON.stringify({ choices: [{ delta, ...rest }] })}\r\n\n`;

describe('a streamed reply', () => {
  it('comes out whole wherever it is cut', async () => {
    // Both think tags are split between events, on top of the cut in the bytes. The call with
    // index 7e9 comes first but is expected last, so calls are ordered by index and not by
    // arrival; that number is also beyond the largest index an array can have. The name "weather"
    // and its arguments have to be joined from two events.
    const body = [
      chunk({ content: '<thi' }),
      chunk({ content: 'nk>plan é</th' }),
      chunk({ content: 'ink>Olá, João 🎶' }),
      chunk({ tool_calls: [{ index: 7e9, id: 'b', function: { name: 'news' } }] }),
      chunk({ tool_calls: [{ index: 0, id: 'a', function: { name: 'wea', arguments: '{"a"' } }] }),
      chunk({ tool_calls: [{ index: 0, function: { name: 'ther', arguments: ':1}' } }] }),
      chunk({}, { finish_reason: 'tool_calls' }),
      'data: [DONE]',
    ].join('');
    for (const at of everyByte(body)) {
      const reply = await readChatStream(cutAt(body, 'text/event-stream', at));
      expect(reply, `cut at ${at}`).toMatchObject({
        text: 'Olá, João 🎶',
        reasoning: 'plan é',
        finish: 'tool_calls',
        toolCalls: [
          { id: 'a', name: 'weather', arguments: '{"a":1}' },
          { id: 'b', name: 'news', arguments: '' },
        ],
      });
    }
  });

  it('comes out whole from the account server too', async () => {
    const body = [
      { t: 'reasoning', d: 'hm' },
      { t: 'text', d: 'Olá 🎶' },
      { t: 'done', text: 'Olá 🎶', model: 'm', thoughtMs: 5 },
    ]
      .map((line) => JSON.stringify(line))
      .join('\n');
    for (const at of everyByte(body)) {
      const reply = await readServerReply(cutAt(body, 'application/x-ndjson', at));
      expect(reply).toMatchObject({ text: 'Olá 🎶', model: 'm', reasoning: 'hm', thoughtMs: 5 });
    }
    // The text line itself is complete here, but the body ends without a "done" line, and that
    // alone makes the reply fail.
    const cutShort = cutAt('{"t":"text","d":"Ol"}', 'application/x-ndjson', 3);
    await expect(readServerReply(cutShort)).rejects.toMatchObject({
      code: 'upstream_error',
      message: 'The answer stopped before it was complete',
    });
  });

  it('is read whole when the server does not stream', async () => {
    const message = { content: '<think>plan</think>Hello' };
    const reply = await readChatStream(Response.json({ choices: [{ message }] }));
    expect(reply).toMatchObject({ text: 'Hello', reasoning: 'plan' });
    expect(reply.thoughtMs).toBeUndefined();
    // Response.json answers with status 200, so the error has to be found in the body.
    await expect(readChatStream(Response.json({ error: { message: 'Out' } }))).rejects.toThrow(
      'Out',
    );
  });

  it.each([
    ['[DONE]', `${chunk({ content: 'Hello' })}data: [DONE]\n\n`],
    ['its reason to end', chunk({ content: 'Hello' }) + chunk({}, { finish_reason: 'stop' })],
  ])('ends with %s, though the server keeps the connection open', async (_, body) => {
    // Nothing closes this stream, so a reader that waited for its end would hang until the test
    // timed out.
    const open = new ReadableStream({
      start: (controller) => controller.enqueue(new TextEncoder().encode(body)),
    });
    const response = new Response(open, { headers: { 'content-type': 'text/event-stream' } });
    expect(await readChatStream(response)).toMatchObject({ text: 'Hello' });
  });

  it('has two calls where two ids share a number', async () => {
    // The second event of a call has no id and belongs to the call opened last under that index.
    // The plain string body below also gets the content type text/plain, so the events have to be
    // recognized without the event-stream header.
    const call = (id: string, name: string) =>
      chunk({ tool_calls: [{ index: 0, id, function: { name, arguments: '' } }] }) +
      chunk({ tool_calls: [{ index: 0, function: { arguments: `{"${id}":1}` } }] });
    const body = call('a', 'weather') + call('b', 'news');
    expect((await readChatStream(new Response(body))).toolCalls).toEqual([
      { id: 'a', name: 'weather', arguments: '{"a":1}' },
      { id: 'b', name: 'news', arguments: '{"b":1}' },
    ]);
  });

  it('is no longer than asked when it comes whole, and ends with a sentence', async () => {
    const read = (content: string, finish_reason: string) =>
      readChatStream(Response.json({ choices: [{ message: { content }, finish_reason }] }), {
        replyChars: 40,
      });
    // A sentence has 14 characters, so two with the space between them make 29, and a third would
    // end at 44, beyond the 40 allowed. The second reply is within the limit, but its finish
    // reason "length" means it was broken off, so the half sentence goes.
    expect((await read('One more song. '.repeat(280), 'stop')).text).toBe(
      'One more song. One more song.',
    );
    expect((await read('One more song. And the', 'length')).text).toBe('One more song.');
  });

  it('ends the request once it is long enough, at a sentence', async () => {
    const stop = vi.fn();
    const cancelled = vi.fn();
    const sentence = chunk({ content: 'One more song. ' });
    // The stream makes another sentence whenever it is read from, so only a cancel can end it. The
    // stop callback and the cancel are both expected, once each.
    const endless = new ReadableStream({
      pull: (controller) => controller.enqueue(new TextEncoder().encode(sentence)),
      cancel: cancelled,
    });
    const response = new Response(endless, { headers: { 'content-type': 'text/event-stream' } });
    const reply = await readChatStream(response, { replyChars: 40, stop });
    expect(reply).toMatchObject({ text: 'One more song. One more song.', cut: true });
    expect(stop).toHaveBeenCalledTimes(1);
    expect(cancelled).toHaveBeenCalledTimes(1);
  });
});

it('takes text back that turns out to be thinking', () => {
  const events: ReplyActivity[] = [];
  const splitter = new ThinkSplitter((event) => events.push(event));
  // The first piece goes out as text at once, since nothing marks it as thinking yet. "</thi" is
  // held back as a possible tag, and "nk>" completes it, which resets the text and sends it again
  // as reasoning. The "<" in the last piece is followed by other letters, so it is not held.
  for (const piece of ['Let me see', '</thi', 'nk>Yes, ', 'a < b']) splitter.push(piece);
  splitter.end();
  expect(events).toEqual([
    { kind: 'text', text: 'Let me see' },
    { kind: 'text', text: '', reset: true },
    { kind: 'reasoning', text: 'Let me see' },
    { kind: 'text', text: 'Yes, ' },
    { kind: 'text', text: 'a < b' },
  ]);
});

// In order: a closing quote stays with its sentence; a short first sentence is enough; the point
// in 3.5 ends nothing, as no space follows; a last line without a line break counts as unfinished;
// and without any sentence end the cut falls between words.
it.each([
  ['He said "go." Then he left the room', 20, 'He said "go."'],
  ['Hi. A very long sentence without an end', 20, 'Hi.'],
  ['It is 3.5 degrees. And it sn', 28, 'It is 3.5 degrees.'],
  ['The list:\n- milk\n- egg', 23, 'The list:\n- milk'],
  ['A very long sentence', 15, 'A very long'],
])('%s is cut at %i', (text, limit, expected) => {
  expect(cutReply(text, limit)).toBe(expected);
});

describe('the account server as a road to a brain', () => {
  let server: AccountServer;
  beforeAll(async () => {
    server = await startAccountServer();
    serverClient.configure({ baseUrl: server.url, session: { user: { id: 'u' } } });
  });
  // Needed when a test fails before it restores the timers itself, or the next ones would wait on
  // a clock that stands still.
  afterEach(() => vi.useRealTimers());
  afterAll(() => server.stop());

  const ask = { brainId: 'b', messages: [] };

  it('gives up on a stream that falls silent, and closes it', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const over = signal<void>();
    const closed = signal<boolean>();
    // Sends one line and falls silent until released, then writes blank lines for about a second
    // so that a closed connection is noticed. The finally block reports true only if the generator
    // was stopped before its hundredth line.
    async function* silent() {
      let sent = 0;
      try {
        yield '{"t":"text","d":"Well"}\n';
        await over.promise;
        for (; sent < 100; sent++) {
          yield '\n';
          await new Promise((resolve) => setTimeout(resolve, 10));
        }
      } finally {
        closed.resolve(sent < 100);
      }
    }
    server.add({
      'POST /api/ai/chat': () => ({
        headers: { 'Content-Type': 'application/x-ndjson' },
        stream: silent(),
      }),
    });
    const heard = signal<unknown>();
    // The expectation is attached before the clock moves, so the rejection has a handler when it
    // comes.
    const failed = expect(
      serverAi.chatStream(ask, { activity: heard.resolve }),
    ).rejects.toMatchObject({
      name: 'StallError',
      message: 'The Tembrel server sent nothing for 60 s',
    });
    // The first words must have arrived before time is advanced, because anything that arrives
    // starts the wait anew.
    await heard.promise;
    vi.advanceTimersByTime(60_000);
    await failed;
    // The generator waits with setTimeout between its lines, so the real timers have to be back
    // before it is released.
    vi.useRealTimers();
    over.resolve();
    expect(await closed.promise).toBe(true);
  });

  it('asks once more after a 503, but never after the first words', async () => {
    server.add({
      'POST /api/ai/chat': () => ({ json: { text: 'Hello' } }),
    });
    server.order('POST /api/ai/chat', { reply: { status: 503 }, times: 1 });
    expect(await serverAi.chatStream(ask)).toMatchObject({ text: 'Hello' });

    // Earlier requests to the shared server count too, so only the difference shows that the
    // second one was not repeated.
    const before = server.callsTo('POST /api/ai/chat').length;
    server.add({
      'POST /api/ai/chat': () => ({
        headers: { 'Content-Type': 'application/x-ndjson' },
        body: '{"t":"text","d":"Well"}\n{"t":"error","status":503,"message":"Gone"}\n',
      }),
    });
    await expect(serverAi.chatStream(ask)).rejects.toThrow('Gone');
    expect(server.callsTo('POST /api/ai/chat')).toHaveLength(before + 1);
  });

  it('hands a changed key over once and sends only its reference', async () => {
    const keys: unknown[] = [];
    server.add({
      'PUT /api/secrets/:ref': ({ params, json }) => {
        keys.push([params.ref, json]);
        return { status: 204 };
      },
      'POST /api/ai/chat': ({ json }) => ({ json: { text: JSON.stringify(json) } }),
    });
    const brain = {
      id: 'b',
      kind: 'openai',
      preset: 'openai',
      name: 'B',
      model: 'm',
      transport: 'server',
      createdAt: 0,
      updatedAt: 0,
      apiKey: 'sk-1',
    } as const;
    for (const apiKey of ['sk-1', 'sk-1', 'sk-2']) {
      const { text } = await serverAi.chat(ask, { brain: { ...brain, apiKey } });
      expect(JSON.parse(text).brain).toMatchObject({ id: 'b', secretRef: 'brain:b' });
      expect(text).not.toContain('sk-');
    }
    // The note of a key already handed over includes the user's id, so the same "sk-2" is sent
    // again for another account.
    serverClient.configure({ session: { user: { id: 'another' } } });
    await serverAi.chat(ask, { brain: { ...brain, apiKey: 'sk-2' } });
    expect(keys).toEqual([
      ['brain:b', { value: 'sk-1' }],
      ['brain:b', { value: 'sk-2' }],
      ['brain:b', { value: 'sk-2' }],
    ]);
  });
});
