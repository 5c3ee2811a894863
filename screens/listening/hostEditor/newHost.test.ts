import { expect, test } from 'vitest';
import type { Brain, VoiceProvider } from '@/core/db';
import { languageOptions } from './hostWords';
import { newHost } from './newHost';

const brain = (id: string, kind: string) => ({ id, kind }) as Brain;

test.each([
  ['en-US', 'en', 'English'],
  [undefined, 'en', 'English'],
  ['pt-BR', 'pt-BR', 'Portuguese (Brazil)'],
  ['de-DE', 'de-DE', 'English'],
])('on a device in %s a new host speaks %s and shows %s', (device, language, label) => {
  const host = newHost({ brains: [], voices: [], language: device });
  expect(host.language).toBe(language);
  expect(languageOptions(host).find(({ value }) => value === language)?.label).toBe(label);
  expect(host).toMatchObject({ brainId: null, voice: { voiceProviderId: 'device' } });
});

test('a new host thinks with the first brain that can write', () => {
  const brains = [brain('c', 'connector'), brain('fallback', 'builtin'), brain('b', 'openai')];
  const voices = [{ id: 'v' } as VoiceProvider];
  const { brainId, voice } = newHost({ brains, voices, language: 'en' });
  expect([brainId, voice.voiceProviderId]).toEqual(['b', 'v']);
});
