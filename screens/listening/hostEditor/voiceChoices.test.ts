import { expect, test } from 'vitest';
import type { VoiceProvider } from '@/core/db';
import type { VoiceEntry } from '@/core/voice';
import { engineOptions, secondLanguages, type VoiceSetting, voiceChoices } from './voiceChoices';

const provider = (kind: VoiceProvider['kind'], model = '') =>
  ({ id: kind, name: kind, kind, model }) as VoiceProvider;

const voices: VoiceEntry[] = [
  { id: 'zoe', name: 'Zoe', language: 'en', gender: 'female' },
  { id: 'ana', name: 'Ana', language: 'es', gender: 'neutral' },
  { id: 'bo', name: 'Bo', languages: ['en', 'cmn'], replaces: ['old-bo'] },
  {
    id: 'eleven-kim',
    name: 'Kim',
    language: 'en',
    premium: true,
    standIn: { id: 'zoe', name: 'Zoe' },
  },
];

const choices = (voiceId: string, more: Partial<VoiceSetting> = {}) => {
  const voice = { voiceProviderId: '', voiceId, speed: 1, pitch: 1 };
  const service = provider('tembrel');
  const host = { language: 'en-GB', voice };
  return voiceChoices({ host, provider: service, leads: true, voices, loaded: true, ...more });
};

test('voices of the host’s language come first, and say what they speak', () => {
  expect(choices('').options.map(({ label }) => label)).toEqual([
    'Provider default',
    'Bo · Bilingual: English, Mandarin Chinese',
    'Kim · English · Premium',
    'Zoe · English · female',
    'Ana · Spanish',
  ]);
});

const notLeading = { leads: false };
test.each<[string, string, Partial<VoiceSetting>, string, string]>([
  ['one that was replaced', 'old-bo', {}, 'bo', 'Bo · Bilingual: English, Mandarin Chinese'],
  ['one that is gone', 'gone', {}, 'gone', 'Retired voice — choose a replacement'],
  ['one that may still be listed', 'gone', { loaded: false }, 'gone', 'gone'],
  ['one outside the filter', 'zoe', { alsoSpeaks: 'zh' }, 'zoe', 'Current voice (outside filter)'],
  ['a lead’s, for another host', 'eleven-kim', notLeading, 'zoe', 'Zoe · English · female'],
  [
    'one of an engine for leads, for another host',
    'kim',
    { ...notLeading, provider: provider('elevenlabs') },
    '',
    'Best match for the language',
  ],
  ['none, on the device', '', { provider: undefined }, '', 'Best match for the language'],
])('the chosen voice: %s', (_, stored, setting, shown, label) => {
  const choice = choices(stored, setting);
  expect(choice.shown).toBe(shown);
  expect(choice.options.find(({ value }) => value === shown)?.label).toBe(label);
});

test('ElevenLabs is offered to the lead alone, also behind another kind of provider', () => {
  const providers = [provider('elevenlabs'), provider('openai', 'ElevenLabs/flash')];
  expect(engineOptions(providers, true, 'openai')).toHaveLength(3);
  expect(engineOptions(providers, false, 'device').map(({ value }) => value)).toEqual(['device']);
});

test('second languages are those of the voices that speak the first', () => {
  expect(secondLanguages(voices, 'en-US')).toEqual(['cmn']);
  expect(secondLanguages(voices, 'zh')).toEqual(['en']);
});
