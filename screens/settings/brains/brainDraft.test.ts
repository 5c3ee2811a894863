/*
 * Checks the rules for saving a brain, the choice of a model once a server has listed its own, and
 * which addresses count as private. Drafts are built from the real presets through draftOf, so a
 * changed preset can change the outcome here.
 */
import { expect, test } from 'vitest';
import { findBrainPreset } from '@/core/brains';
import { privateAddressPattern } from '../privateAddress';
import {
  type BrainDraft,
  brainDraftFromPreset,
  brainToSave,
  modelAfterLoading,
} from './brainDraft';

/**
 * Throws on an unknown id, so a renamed preset fails with its id as the message.
 */
const draftOf = (id: string, more: Partial<BrainDraft> = {}): BrainDraft => {
  const preset = findBrainPreset(id);
  if (!preset) throw new Error(id);
  return { ...brainDraftFromPreset(preset), ...more };
};

test.each<[string, BrainDraft, string]>([
  ['without a model', draftOf('lmstudio'), 'Pick a model'],
  ['without an address', draftOf('custom', { model: 'm', baseUrl: ' ' }), 'Add the server address'],
])('a brain %s is not saved', (_, draft, message) => {
  expect(() => brainToSave(draft)).toThrow(message);
});

test('a saved brain is tidy: its name, its road and a placement that means something', () => {
  const preset = findBrainPreset('ollama');
  const draft = draftOf('ollama', { name: ' ', model: ' llama3.2 ', transport: 'server' });
  expect(brainToSave(draft, { preset })).toMatchObject({
    name: 'Ollama',
    model: 'llama3.2',
    transport: 'server',
  });
  // No preset is passed this time, so the blank name falls through to the last fallback, and
  // deviceOnly overrules the server transport of the draft.
  expect(brainToSave(draft, { deviceOnly: true })).toMatchObject({
    name: 'Brain',
    transport: 'device',
  });
  // With a public address and the server transport, a device in runsOn must not survive saving.
  const moved = { ...draft, baseUrl: 'https://api.example.com', runsOn: { deviceId: 'mac' } };
  expect(brainToSave(moved)).not.toHaveProperty('runsOn');
  expect(brainToSave(draftOf('anthropic', { baseUrl: '' })).baseUrl).toBe('');
});

test.each([
  ['llama3.2', 'a'],
  ['', 'a'],
  ['typed', 'typed'],
])('of a server with other models, "%s" becomes "%s"', (model, after) => {
  expect(modelAfterLoading(model, ['a', 'b'], 'llama3.2')).toBe(after);
});

test.each([
  ['http://192.168.1.20:11434/v1', true],
  ['https://[::1]/v1', true],
  ['http://100.2.3.4', true],
  ['http://172.31.0.1', true],
  ['http://172.32.0.1', false],
  ['HTTP://localhost', false],
  ['https://api.example.com', false],
])('the online service leaves %s to this device: %s', (address, isPrivate) => {
  expect(privateAddressPattern.test(address)).toBe(isPrivate);
});
