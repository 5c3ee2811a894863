/*
 * Exercises the road of a brain's request: straight to its model server, through the device the
 * model is placed on, or on to a fallback brain. A local model server answers the direct requests
 * and counts them in server.chats, while link() swaps brainsPorts.deviceLinks for functions that
 * answer in its place. A test that never calls link() runs unlinked, and one that does can tell
 * the two roads apart by who was asked. The last two tests cover the probe of a local server and
 * the shape of a relayed request.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { aDevice, linkDevices } from '@/bench/devices';
import { type ModelServer, startModelServer } from '@/bench/models';
import { type Brain, db, saveBrain } from '@/core/db';
import { askBrain, askBrainWithTools, testBrain } from './ask';
import { askBrainOnce } from './brainClient';
import { getModelStatus } from './modelStatus';
import { brainsPorts, type DeviceLinks, type RelayRequest } from './ports';
import { relayRequest } from './relay';
import { probeLocalModel } from './route';
import { setAgentMode } from './toolMode';

let server: ModelServer;
beforeEach(async () => {
  server = await startModelServer();
  // A fallback is found by its id among the stored brains, so none may stay behind from an earlier
  // test.
  await db.brains.clear();
});
// The promise of stop() is returned so that the runner waits for it before the next server starts.
afterEach(() => {
  linkDevices();
  return server.stop();
});

const hello = { system: '', messages: [{ role: 'user' as const, content: 'Hello?' }] };
let count = 0;
/** Routes are remembered by provider, so every test has its own. */
const brain = (more: Partial<Brain> = {}) =>
  brainAt(server.url, { id: `brain-${count++}`, name: 'Llama', ...more });
/**
 * The id matches the second device of link(): once linked, a request for this brain belongs to
 * that device and not to server.url.
 */
const onMac = (more: Partial<Brain> = {}) => brain({ runsOn: { deviceId: 'mac' }, ...more });

/**
 * With online false and waitOnline answering false, the Mac stays out of reach. What a test passes
 * in more is spread last and replaces these defaults.
 */
function link(more: Partial<DeviceLinks> = {}, online = true): void {
  linkDevices(aDevice('phone'), aDevice('mac', { name: 'Studio Mac', online }));
  brainsPorts.deviceLinks = {
    waitOnline: async () => false,
    wake() {},
    fetch: async () => Response.json({ choices: [{ message: { content: 'From the Mac' } }] }),
    ...more,
  };
}

test('asks the device a model runs on, and keeps the key here', async () => {
  const sent: RelayRequest[] = [];
  link({
    fetch: async (_device, _provider, request) => {
      sent.push(request);
      return Response.json({ choices: [{ message: { content: 'From the Mac' } }] });
    },
  });
  const llama = onMac({ apiKey: 'secret' });
  expect(await askBrainOnce(llama, hello)).toBe('From the Mac');
  expect(server.chats).toHaveLength(0);
  expect(sent).toMatchObject([{ method: 'POST', path: 'chat/completions' }]);
  // The comparison is exact, so an authorization header that travelled along with the key would
  // fail it.
  expect(sent[0]?.headers).toEqual({ 'content-type': 'application/json' });
  expect(JSON.parse(new TextDecoder().decode(sent[0]?.body)).messages.at(-1).content).toBe(
    'Hello?',
  );
  expect(getModelStatus('brain', llama.id)).toMatchObject({
    route: 'via-device',
    state: 'ok',
    deviceName: 'Studio Mac',
  });
});

/**
 * The code picks the sentence in deviceErrorToRouteError. The text "no" shows up only for a code
 * without a sentence, as with link_lost below.
 */
const failing = (code: string) => async () => {
  throw Object.assign(new Error('no'), { code });
};

// The last column counts the calls of wake. A device that is offline or lost its link is woken
// once for a second try, while a refusal such as not_allowed is final and gives 0.
test.each<[string, Partial<DeviceLinks>, string, number]>([
  [
    'is gone when asked, after one more try',
    { fetch: failing('offline'), wake: vi.fn() },
    'Studio Mac is offline. Open Tembrel there to use the Llama brain.',
    1,
  ],
  [
    'does not share',
    { fetch: failing('not_allowed'), wake: vi.fn() },
    'Studio Mac does not let your other devices use its models (Settings, Your devices, on Studio Mac).',
    0,
  ],
  [
    'lost the link twice',
    { fetch: failing('link_lost'), wake: vi.fn() },
    'Could not connect to Studio Mac. no',
    1,
  ],
])('says what to do when the other device %s', async (_, more, message, wakes) => {
  link(more);
  await expect(askBrainOnce(onMac(), hello)).rejects.toMatchObject({
    message,
    code: 'route_brain',
  });
  expect(more.wake).toHaveBeenCalledTimes(wakes);
});

// Without a link there is no device id of our own, so routedFetch asks the address directly
// despite the placement. Once the server has stopped, the failed connection becomes the advice to
// connect, and the Mac is just "another device" because its name is unknown here.
test('tries a placed model from here while this device is not linked', async () => {
  server.next('Straight');
  expect(await askBrainOnce(onMac(), hello)).toBe('Straight');
  await server.stop();
  await expect(askBrainOnce(onMac(), hello)).rejects.toThrow(
    'Llama runs on another device. Connect this device in Settings, Your devices, to use it from here.',
  );
});

test('only a device that cannot be reached brings in the fallback', async () => {
  const fallback = await saveBrain(brain({ name: 'Cloud' }));
  const llama = onMac({ fallbackId: fallback.id });
  link({}, false);
  // The queued reply is for Cloud, which has no placement and is therefore asked directly.
  server.next('From the cloud');
  expect(await askBrain(llama, hello)).toBe('From the cloud');
  // The status is kept under the id of the brain that was asked for, not of the one that answered.
  expect(getModelStatus('brain', llama.id)).toMatchObject({
    state: 'device-offline',
    fellBack: true,
  });

  // A test of a brain reports on that brain alone: its fallback is not asked, as the count at the
  // end confirms.
  const test = await testBrain(llama);
  expect(test).toMatchObject({ ok: false, message: expect.stringContaining('is offline') });

  // When the fallback fails as well, the message keeps the advice about the device and adds the
  // reason of the fallback.
  server.next(() => ({ status: 401, json: { error: { message: 'Invalid key.' } } }));
  await expect(askBrain(llama, hello)).rejects.toThrow(
    /to use the Llama brain; Cloud did not answer either \(Invalid key\. \(HTTP 401\)\)$/,
  );

  // Now the Mac answers, with an error of its own. That is no RouteError, so fallbackBrainId names
  // nobody and the plain HTTP 500 comes through.
  link({ fetch: async () => new Response('', { status: 500 }) });
  await expect(askBrain(llama, hello)).rejects.toThrow(/^HTTP 500$/);
  // The two chats are the reply from Cloud and its 401.
  expect(server.chats).toHaveLength(2);
});

test('a fallback that is known to take no tools is not offered any', async () => {
  const fallback = await saveBrain(brain({ name: 'Cloud' }));
  // Stores the refusal beforehand, as if Cloud had turned tools down in an earlier turn.
  await setAgentMode(fallback, 'json');
  link({}, false);
  const parameters = { type: 'object' as const, properties: {} };
  const tools = [{ name: 'weather', description: '', parameters }];
  const asked = askBrainWithTools(onMac({ fallbackId: fallback.id }), { ...hello, tools });
  // The error carries the fallback and not the brain that was asked, so the caller can tell which
  // of them takes no tools.
  await expect(asked).rejects.toMatchObject({
    name: 'ToolsUnsupportedError',
    message: 'Cloud takes no tools',
    brain: { id: fallback.id },
  });
  expect(server.chats).toHaveLength(0);
});

test('a check finds a server that has no model list, and one that is silent', async () => {
  const llama = brain();
  const status = () => getModelStatus('brain', llama.id);
  // A probe takes any status below 500 as a sign of life, so this 404 counts as ok. It is used
  // once, which leaves the next probe to the delayed order below.
  server.order('GET /v1/models', { reply: { status: 404 }, times: 1 });
  await probeLocalModel('brain', llama);
  expect(status()).toMatchObject({ state: 'ok', route: 'direct' });
  // The reply takes 300 ms and the probe waits 30, so its signal times out first.
  server.order('GET /v1/models', { delayMs: 300 });
  await probeLocalModel('brain', llama, 30);
  expect(status()).toMatchObject({
    state: 'unreachable',
    detail: 'Llama did not answer in time',
  });
});

test('forwards forms with their boundary, and nothing that changes or leaves the provider', async () => {
  const body = new FormData();
  body.set('model', 'whisper');
  const base = 'http://mac.local:8000/v1/';
  const relayed = await relayRequest('http://mac.local:8000/v1/audio/transcriptions', base, {
    method: 'post',
    body,
  });
  expect(relayed.path).toBe('audio/transcriptions');
  expect(relayed.headers['content-type']).toMatch(/^multipart\/form-data; boundary=/);
  // A path on the same origin but outside the base keeps its leading slash and its query, whereas
  // one below the base is sent relative to it.
  expect((await relayRequest('http://mac.local:8000/health?a=1', base, {})).path).toBe(
    '/health?a=1',
  );
  await expect(relayRequest(base, base, { method: 'DELETE' })).rejects.toThrow(
    'DELETE does not go to another device',
  );
  await expect(relayRequest('http://evil.example/v1/models', base, {})).rejects.toThrow(
    'That address does not belong to this provider',
  );
});
