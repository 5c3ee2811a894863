/*
 * Puts a model request through both ends of an in-memory link: `fetchRemoteModel` on the asking
 * device and `ModelServer` on the one that runs the model. `home` joins them over a
 * `MemoryServer`, and a test passes in only the sources it wants to differ. The cases at the end
 * call `buildModelRequest` and `parsePlanChat` directly, without a link, to pin down which
 * addresses, parameters and chat fields get through.
 */
import { expect, it, vi } from 'vitest';
import type { ModelProvider, RelayRequest } from '@/core/brains';
import type { Brain } from '@/core/db';
import { encodeUtf8 } from '@/core/text';
import type { ModelResponder } from '../links/deviceLink';
import { DeviceLinks } from '../links/deviceLinks';
import { MemoryServer, memoryDirect } from '../links/fixture';
import type { FetchBody } from '../links/frames';
import { fetchRemoteModel } from './fetchRemoteModel';
import { buildModelRequest, parsePlanChat } from './modelRequest';
import { ModelServer, type ModelSources } from './modelServer';

/**
 * `runsOn` has to name the same device as `me` in `home`, or the request is refused as not set up
 * there.
 */
const llama: Brain = {
  id: 'llama',
  name: 'Llama',
  kind: 'openai',
  preset: '',
  model: '',
  transport: 'device',
  baseUrl: 'http://127.0.0.1:11434/v1',
  apiKey: 'secret',
  runsOn: { deviceId: 'kitchen' },
  createdAt: 0,
  updatedAt: 0,
};
const plan: Brain = { ...llama, kind: 'chatgpt', baseUrl: undefined, model: 'gpt' };

/**
 * The cookie is here to be dropped: the first test expects it to be missing from what reaches the
 * model.
 */
const chat: RelayRequest = {
  method: 'POST',
  path: 'chat/completions',
  headers: { 'content-type': 'application/json', cookie: 'x' },
  body: encodeUtf8('{"q":1}'),
};

/** A kitchen computer that runs a model, and how other devices ask it. */
function home(sources: Partial<ModelSources>, respond?: ModelResponder) {
  const server = new MemoryServer();
  const direct = memoryDirect();
  // With these defaults a request succeeds. `sources` is spread last, so a test can replace any
  // one of them.
  const models = new ModelServer({
    me: () => 'kitchen',
    enabled: () => true,
    approved: () => true,
    provider: async () => llama,
    fetch: async () => new Response('hello'),
    onActive() {},
    ...sources,
  });
  // Connects a device and returns its way to ask the kitchen. A given `respond` takes the place of
  // the model server, for a test that writes the raw answer itself.
  const device = (id: string) => {
    const links = new DeviceLinks({
      hub: server.connect(id),
      sharing: () => false,
      models: () => id === 'kitchen',
      fetchRespond: respond ?? models.respond,
      direct,
      times: { presenceWaitMs: 0 },
    });
    links.start();
    return (request = chat, signal?: AbortSignal) =>
      fetchRemoteModel(links, 'kitchen', { kind: 'brain', id: 'llama' }, request, signal);
  };
  // Called only to bring the kitchen online; without it the phone would have nobody to ask.
  device('kitchen');
  return { ask: device('phone'), device };
}

it('a model at home answers with the key that only its device knows', async () => {
  // The 429 has to arrive unchanged, as an answer and not as a failure, while `set-cookie` has to
  // stay behind.
  const fetch = vi.fn(async (..._: Parameters<ModelSources['fetch']>) => {
    const headers = {
      'content-type': 'text/event-stream',
      'set-cookie': 'secret',
      'x-request-id': '7',
    };
    return new Response('word by word', { status: 429, headers });
  });
  const { ask } = home({ fetch });
  const answer = await ask();
  expect([answer.status, await answer.text()]).toEqual([429, 'word by word']);
  expect(Object.fromEntries(answer.headers)).toEqual({
    'content-type': 'text/event-stream',
    'x-request-id': '7',
  });
  // The fallback only keeps the destructuring valid when `fetch` was not called; the comparison
  // below then fails.
  const [address, { headers, method, body }] = fetch.mock.calls[0] ?? ['', {}];
  // The path is joined to the base address, and the authorization comes from the brain's `apiKey`,
  // which the phone never sent.
  expect([address, method, headers, new TextDecoder().decode(body as Uint8Array)]).toEqual([
    'http://127.0.0.1:11434/v1/chat/completions',
    'POST',
    { 'content-type': 'application/json', authorization: 'Bearer secret' },
    '{"q":1}',
  ]);
});

// Each row breaks one source and names the code and message that the asking device must see.
it.each<[string, Partial<ModelSources>]>([
  ['not_allowed: This device does not answer that device', { approved: () => false }],
  [
    'not_allowed: This device does not let your other devices use its models',
    { enabled: () => false },
  ],
  [
    'not_found: That model is not set up to run on this device',
    { provider: async () => undefined },
  ],
  [
    'not_allowed: This device does not run ChatGPT plan brains for your other devices',
    { provider: async () => plan },
  ],
  [
    'upstream_failed: This device could not reach 127.0.0.1:11434',
    { fetch: () => Promise.reject(new Error('refused')) },
  ],
  [
    'upstream_failed: Connection refused',
    {
      // `Response.json` answers with status 200 here, so it is the header that marks this as a
      // failure, and the body gives the message.
      fetch: async () =>
        Response.json(
          { error: { message: 'Connection refused' } },
          { headers: { 'x-tb-proxy-error': '1' } },
        ),
    },
  ],
])('a request fails with %s', async (failure, sources) => {
  // The rejection becomes a string. A request that wrongly succeeded would resolve to a `Response`
  // and not match.
  await expect(
    home(sources)
      .ask()
      .catch(({ code, message }) => `${code}: ${message}`),
  ).resolves.toBe(failure);
});

it('an answer comes as fast as it is read, and stops when nobody reads on', async () => {
  let pulled = 0;
  let stopped = false;
  // With a high-water mark of 0 the stream buffers nothing by itself, so `pulled` counts only the
  // pieces that somebody asked for.
  const body = () =>
    new ReadableStream(
      {
        pull(controller) {
          pulled++;
          controller.enqueue(new Uint8Array(65_536));
        },
        cancel() {
          stopped = true;
        },
      },
      { highWaterMark: 0 },
    );
  const { ask } = home({ fetch: async () => new Response(body()) });
  const stop = new AbortController();
  const reader = (await ask(chat, stop.signal)).body?.getReader();
  await reader?.read();
  // Gives the kitchen time to run ahead. At 65,536 bytes a piece, a window of 1 MB is 16 pieces,
  // so a sender that respects it stays below 25 while one that ignores it goes far beyond.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // A window of 1 MB, and what was read.
  expect(pulled).toBeLessThan(25);
  // The abort has to show at both ends: the reader fails with the given reason, and the model's
  // own stream is cancelled. The second happens across the link, so the test waits for it.
  stop.abort(new Error('Enough'));
  await expect(reader?.read()).rejects.toThrow('Enough');
  await vi.waitFor(() => expect(stopped).toBe(true));
});

it('a model that says nothing is given up, one that is asked too much is busy for that device', async () => {
  // This `fetch` never settles, so only the idle time of 30 ms can end the request for the list of
  // models.
  const { ask, device } = home({ fetch: () => new Promise(() => {}), idleMs: 30 });
  const models: RelayRequest = { method: 'GET', path: 'models', headers: {} };
  await expect(ask(models)).rejects.toMatchObject({ code: 'timeout' });
  // These four chats stay unanswered, so the phone's fifth is turned away.
  for (let n = 0; n < 4; n++) void ask();
  await expect(ask()).rejects.toMatchObject({ code: 'busy' });
  // The tablet gets as far as the timeout instead of `busy`, which shows that the limit is counted
  // for each asking device.
  await expect(device('tablet')(models)).rejects.toMatchObject({ code: 'timeout' });
});

it('an answer that no browser takes fails like any other', async () => {
  // A line break in a header value makes the `Headers` constructor throw; the caller must see a
  // coded error instead of that raw one.
  const { ask } = home({}, (_, __, answer) =>
    answer.respond({ status: 200, headers: { 'retry-after': '1\r\nset-cookie: x' } }),
  );
  await expect(ask()).rejects.toMatchObject({ code: 'bad_answer' });
});

it('an answer that is too large breaks off', async () => {
  // The default answer `hello` has 5 bytes, one more than allowed. The answer itself still
  // arrives, and the failure comes while its text is read.
  const { ask } = home({ maxAnswerBytes: 4 });
  await expect((await ask()).text()).rejects.toMatchObject({ code: 'too_large' });
});

const asked = (method: 'GET' | 'POST', path: string): FetchBody => ({
  provider: { kind: 'brain', id: 'llama' },
  method,
  path,
  headers: {},
  size: 0,
  window: 1,
});

// The first column is the built address or the message of the refusal. A path with a leading slash
// starts at the root of the host, so `/api/tags` loses the `/v1` that `models` keeps.
// `constructor` is a name that plain objects inherit, so a careless lookup in a table of paths
// would find it. The last row shows that an address on the home network is still refused when it
// brings its own query.
it.each<[string, FetchBody, Partial<ModelProvider>]>([
  ['http://127.0.0.1:11434/api/tags', asked('GET', '/api/tags'), {}],
  ['http://127.0.0.1:11434/v1/models?limit=50', asked('GET', 'models?limit=50'), {}],
  ['POST is not how this model takes that request', asked('POST', 'models'), {}],
  [
    'That request has parameters this device does not pass on',
    asked('GET', 'models?limit=50&x=1'),
    {},
  ],
  ['That is not a request this model takes', asked('GET', '../admin'), {}],
  ['That is not a request this model takes', asked('GET', 'constructor'), {}],
  [
    'That model is not set up to run on this device',
    asked('GET', 'models'),
    { runsOn: { deviceId: 'tv' } },
  ],
  [
    'This device only reaches models on its own computer or network for you',
    asked('GET', 'models'),
    { baseUrl: 'https://ai.example/v1' },
  ],
  [
    'This device only reaches models on its own computer or network for you',
    asked('GET', 'models'),
    { baseUrl: 'http://192.168.1.1/reboot?now=' },
  ],
])('leads to "%s"', (outcome, request, change) => {
  const build = () => buildModelRequest(request, { ...llama, ...change } as Brain, 'kitchen').url;
  let told: string;
  try {
    told = build();
  } catch (error) {
    told = (error as Error).message;
  }
  expect(told).toBe(outcome);
});

it('a chat for the ChatGPT plan brings its words, not its model', () => {
  // The model asked for, `dear`, gives way to the brain's own `gpt`, the missing `system` becomes
  // an empty text, and the unusable `json` value is left out.
  const parse = (body: object) =>
    parsePlanChat(asked('POST', 'chatgpt/chat'), plan, 'kitchen', encodeUtf8(JSON.stringify(body)));
  expect(parse({ messages: [1], brain: { model: 'dear' }, json: 'yes' })).toEqual({
    brain: { kind: 'chatgpt', model: 'gpt' },
    system: '',
    messages: [1],
  });
  expect(() => parse({ messages: 'hello' })).toThrow('That is not a chat this brain takes');
});
