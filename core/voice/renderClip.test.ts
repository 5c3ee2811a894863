import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { aDevice, linkDevices } from '@/bench/devices';
import { type Peer, startPeer } from '@/bench/peer';
import { getModelStatus, setModelStatus } from '@/core/brains';
import {
  type HostVoice,
  saveSettings,
  saveStation,
  saveVoice,
  type VoiceProvider,
} from '@/core/db';
import { aHost, aStation } from '@/core/db/fixture';
import { listVoices } from './listVoices';
import { renderClip } from './renderClip';

let peer: Peer;

beforeAll(async () => {
  peer = await startPeer({
    'POST /v1/audio/speech': () => ({ body: 'sound' }),
    'POST /v1/text-to-speech/:voice': () => ({ body: 'sound' }),
  });
});
afterAll(() => peer.stop());

/**
 * Saves the record as well as returning it, since renderClip looks providers up by id. What is in
 * over wins, the address included.
 */
const provider = (id: string, over: Partial<VoiceProvider> = {}): Promise<VoiceProvider> =>
  saveVoice({
    ...{ id, name: id, kind: 'openai-compatible', model: '', transport: 'device' },
    baseUrl: `${peer.url}/v1`,
    ...over,
  } as VoiceProvider);

/**
 * The first argument is merged into the voice; the second replaces whole fields of the host.
 */
const host = (voice: Partial<HostVoice>, over = {}) =>
  aHost('Maya', {
    voice: { voiceProviderId: 'a', voiceId: 'v', speed: 1, pitch: 1, ...voice },
    ...over,
  });

/**
 * The body of the latest request; earlier ones are not looked at.
 */
const sent = () => peer.calls.at(-1)?.json as Record<string, unknown>;

// Each test starts with no choices made on this device, which is 'here', and with 'maya' first
// among the station's hosts.
beforeEach(async () => {
  peer.calls.length = 0;
  linkDevices(aDevice('here'));
  await saveSettings({ deviceChoices: {}, activeStationId: 'station' });
  await saveStation(aStation({ hostIds: ['maya', 'leo'] }));
});

test('without a provider the device speaks, in the voice chosen for it', async () => {
  const clip = await renderClip(host({ voiceProviderId: 'device', speed: 1.2 }), '*Hi*');
  expect(clip).toEqual({ kind: 'device', text: 'Hi', voiceId: 'v', rate: 1.2, pitch: 1 });
  // No such provider is saved. The voice id was meant for it, so it is emptied, while a host set
  // to the device keeps theirs.
  const deleted = await renderClip(host({ voiceProviderId: 'deleted' }), 'Hi');
  expect(deleted).toMatchObject({ kind: 'device', voiceId: '' });
  expect(peer.calls).toEqual([]);
});

// Ids carry over between providers of one kind, so 'v' stays. Another kind can't know it; the id
// is emptied and the request names 'coral', the default in the OpenAI preset.
test.each([
  ['a provider of the same kind', 'same', { voice: 'v' }],
  ['one of another kind', 'other', { voice: 'coral' }],
])('where this device uses %s', async (_, chosen, expected) => {
  await provider('a');
  await provider('same');
  await provider('other', { kind: 'openai' });
  // On the device 'here', whatever asks for provider 'a' gets the chosen one.
  await saveSettings({ deviceChoices: { here: { voices: { a: chosen }, at: 1 } } });
  expect((await renderClip(host({ speed: 3 }), 'Hi')).kind).toBe('audio');
  expect(sent()).toMatchObject({ input: 'Hi', speed: 3, ...expected });
});

test('ElevenLabs speaks for the lead host only', async () => {
  // Without the /v1 of the helper's address, because the route for this kind brings its own.
  await provider('a', { kind: 'elevenlabs', baseUrl: peer.url });
  await renderClip(host({ speed: 3 }, { energy: 5, humor: 1 }), 'Hi');
  const { stability, style, speed } = sent().voice_settings as Record<string, number>;
  // The speed of 3 arrives as 1.2, whereas the compatible servers above get it unchanged. Rounding
  // the stability keeps the comparison clear of floating-point remainders.
  expect([stability?.toFixed(2), style, speed]).toEqual(['0.30', 0, 1.2]);
  const second = await renderClip(host({}, { id: 'leo' }), 'Hi');
  expect(second).toMatchObject({ kind: 'device', voiceId: '' });
  // The second host's line was turned away before any request went out.
  expect(peer.calls).toHaveLength(1);
});

test('the stand-in speaks when the provider’s device is away, not when the provider refuses', async () => {
  // Nothing is expected to answer at this address, and the provider is marked as running on
  // another device.
  const away = { baseUrl: 'http://127.0.0.1:9/v1', runsOn: { deviceId: 'desk' } };
  await provider('a', { ...away, fallbackId: 'device' });
  setModelStatus('voice', 'a', { route: 'via-device', state: 'ok' });
  expect(await renderClip(host({}), 'Hi')).toMatchObject({ kind: 'device', voiceId: '' });
  expect(getModelStatus('voice', 'a')?.fellBack).toBe(true);

  await provider('a', { fallbackId: 'device' });
  const lift = peer.order('POST /v1/audio/speech', {
    reply: { status: 401, json: { error: 'No' } },
  });
  await expect(renderClip(host({}), 'Hi')).rejects.toThrow('HTTP 401');
  lift();
});

test('a server that lists no voices takes the usual names', async () => {
  const local = await provider('a');
  // The server has no such route yet, so the request fails and the 13 OpenAI voices are returned.
  expect(await listVoices(local)).toHaveLength(13);
  peer.add({
    'GET /v1/audio/voices': () => ({ json: { voices: ['af_heart', { name: 'Tara' }, {}] } }),
  });
  // The empty object has neither id nor name and is dropped.
  expect((await listVoices(local)).map(({ id, name }) => [id, name])).toEqual([
    ['af_heart', 'Heart'],
    ['Tara', 'Tara'],
  ]);
});
