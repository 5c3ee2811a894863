/*
 * Sends recordings to a local model server and reads back the form that arrived, then checks how
 * answers are parsed and which ears a device chooses. The server tests go through the real request
 * code, so file name, fields and headers are compared as they were sent.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startModelServer } from '@/bench/models';
import type { SttProvider } from '@/core/db';
import { chooseEars } from './chooseEars';
import { parseTranscript, transcribe } from './transcribe';

/**
 * A provider with a blank model and no address or key; a test adds just what it is about.
 */
const engine = (more: Partial<SttProvider>): SttProvider => ({
  ...{ id: 'den', name: 'Den', kind: 'openai-compatible', model: '', transport: 'device' },
  ...{ createdAt: 1, updatedAt: 1 },
  ...more,
});

async function speechServer() {
  const server = await startModelServer();
  onTestFinished(() => server.stop());
  const sent = async () => {
    // Only the latest call counts, since a test may send more than one.
    const [call] = server.callsTo('POST /v1/audio/transcriptions').slice(-1);
    const type = String(call?.headers['content-type']);
    const body = new Uint8Array(call?.body ?? []);
    // A Response with the original content type, which carries the form's boundary, parses the
    // multipart body.
    const form = await new Response(body, { headers: { 'Content-Type': type } }).formData();
    const fields = [...form].map(([name, value]) => [
      name,
      typeof value === 'string' ? value : value.name,
    ]);
    return { ...Object.fromEntries(fields), key: call?.headers.authorization };
  };
  // The slash at the end is deliberate: joining the path must not double it.
  return { server, sent, baseUrl: `${server.url}/v1/` };
}

test('a recording goes to the speech server as a form', async () => {
  const { server, sent, baseUrl } = await speechServer();
  // Odd spaces and a line break in the answer have to come out as single spaces.
  server.hears('  what is\n on today ');
  const webm = new Blob(['sound'], { type: 'audio/webm;codecs=opus' });
  const own = engine({ baseUrl, apiKey: 'secret' });
  expect(await transcribe(own, webm, { language: 'pt-BR' })).toBe('what is on today');
  expect(await sent()).toEqual({
    file: 'speech.webm',
    model: 'whisper-1',
    language: 'pt',
    response_format: 'json',
    key: 'Bearer secret',
  });

  // This kind gets no response_format, and its default model gets no language though one is given.
  // A blob without a type is named speech.wav, and without a key there is no authorization.
  const cloud = engine({ baseUrl, kind: 'openai' });
  await transcribe(cloud, new Blob(['sound']), { language: 'en-US' });
  expect(await sent()).toEqual({ file: 'speech.wav', model: 'gpt-transcribe', key: undefined });
});

test('what a speech server sends in place of words is nobody’s words', async () => {
  const { server, baseUrl } = await speechServer();
  const hear = () => transcribe(engine({ baseUrl }), new Blob(['sound']));
  const route = 'POST /v1/audio/transcriptions';
  // Ordered for one call only, so the next order meets a server that answers normally again. Both
  // bad answers are sent in place of a transcript and must reject instead of being taken for
  // words.
  server.order(route, { reply: { body: '<!doctype html><p>Sign in to the Wi-Fi' }, times: 1 });
  await expect(hear()).rejects.toThrow('The provider answered with a web page (HTTP 200)');
  server.order(route, { reply: { json: { error: { message: 'No model' } } }, times: 1 });
  await expect(hear()).rejects.toThrow('No model');
  // No address is set, so the error comes before a request is made.
  await expect(transcribe(engine({}), new Blob())).rejects.toThrow('Add the address of Den');
});

test.each([
  ['{"segments":[{"text":" play "},{},{"text":"it"}]}', 'play it'],
  ['{"language":"en"}', ''],
  ['{not json\nat all', '{not json at all'],
  ['plain\nwords ', 'plain words'],
  [' ', ''],
])('the answer %s says "%s"', (body, text) => {
  expect(parseTranscript(body)).toBe(text);
});

const here = engine({ id: 'here', baseUrl: 'http://localhost:1/v1', runsOn: { deviceId: 'me' } });
/**
 * Differs from the one above in its id and in the device it runs on.
 */
const there = engine({ ...here, id: 'there', runsOn: { deviceId: 'mac' } });
const cloud = engine({ id: 'cloud', baseUrl: 'https://api.example.com' });

test.each([
  ['its own recognizer', { recognizer: true }, 'phone'],
  ['the chosen server, also with a recognizer', { recognizer: true, choice: 'cloud' }, 'cloud'],
  ['its recognizer when that was chosen', { recognizer: false, choice: 'phone' }, 'phone'],
  ['the server that runs on it', { recognizer: false, me: 'me' }, 'here'],
  ['the cloud before another device', { recognizer: false, choice: 'deleted' }, 'cloud'],
])('a device listens with %s', (_, question, id) => {
  // The server on the other device comes first in the list, so simply taking the first provider
  // would fail.
  const pick = chooseEars({ providers: [there, cloud, here], ...question });
  expect(pick.kind === 'stt' ? pick.provider.id : pick.kind).toBe(id);
});
