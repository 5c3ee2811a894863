/*
 * Checks which model firstOutOfReach reports, in what order, and which ones it passes over. Both
 * tests share one set of hosts and providers and a table that calls every model offline, so
 * whatever is not told was left out by a rule and not by a good status.
 */
import { expect, test } from 'vitest';
import type { ModelStatus } from '@/core/brains';
import type { Brain, Host, SttProvider, VoiceProvider } from '@/core/db';
import { firstOutOfReach } from './modelReach';

const placed = { baseUrl: 'http://localhost:1234/v1', runsOn: { deviceId: 'mac' } };
const brain = (id: string, more = {}) =>
  ({ id, name: id, kind: 'openai', ...placed, ...more }) as Brain;
/**
 * A host made with a brain alone gets the voice "device", for which there is no provider and no
 * status below.
 */
const host = (brainId: string, voiceProviderId = 'device') =>
  ({ brainId, voice: { voiceProviderId } }) as Host;
const offline = { route: 'via-device', state: 'device-offline', at: 0 } as ModelStatus;

/**
 * The brain cloud is the one model not placed on a device. It serves as the fallback of llama and
 * should never be told itself.
 */
const models = {
  hosts: [host('llama', 'speaker'), host('qwen')],
  brains: [
    brain('llama', { fallbackId: 'cloud' }),
    brain('qwen'),
    brain('cloud', { runsOn: null }),
  ],
  voices: [{ id: 'speaker', name: 'speaker', kind: 'openai', ...placed } as VoiceProvider],
  stt: [{ id: 'ears', name: 'ears', kind: 'openai', ...placed } as SttProvider],
};
const allOff = Object.fromEntries(
  ['brain:llama', 'brain:qwen', 'brain:cloud', 'voice:speaker', 'stt:ears'].map((key) => [
    key,
    offline,
  ]),
);

test('troubles are told in the order of the hosts: brain, voice, then what listens', () => {
  const ears = models.stt[0];
  const told: string[] = [];
  // Each round passes the keys told so far as dismissed, so the next trouble comes up, until
  // nothing is left and the loop ends.
  for (let next = firstOutOfReach({ ...models, ears }, allOff); next; ) {
    told.push(next.key);
    next = firstOutOfReach({ ...models, ears }, allOff, told);
  }
  expect(told).toEqual(
    ['brain:llama', 'voice:speaker', 'brain:qwen', 'stt:ears'].map(
      (key) => `${key}:device-offline:via-device`,
    ),
  );
  expect(firstOutOfReach(models, allOff)?.fallbackName).toBe('cloud');
});

test('only models that this device would use, and that can’t be reached, are told', () => {
  const choices = { me: { at: 0, brains: { llama: 'cloud' }, voices: { speaker: 'other' } } };
  const first = (more: object, statuses: Record<string, ModelStatus> = allOff) =>
    firstOutOfReach({ ...models, ...more }, statuses)?.name;
  // The choices swap llama for cloud, which is not placed, and speaker for a voice that has no
  // provider, so qwen comes first. Without "me" on the next line they don't count, and llama is
  // back.
  expect(first({ choices, me: 'me' })).toBe('qwen');
  expect(first({ choices })).toBe('llama');
  expect(first({}, { 'brain:llama': { ...offline, state: 'model-error' } })).toBeUndefined();
  expect(first({ hosts: [host('cloud')] })).toBeUndefined();
});
