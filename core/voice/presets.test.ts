/*
 * Checks how voice ids become readable entries, how presets are found, and what remains of a
 * written line when it is spoken.
 */
import { expect, test } from 'vitest';
import { findVoicePreset, kokoroVoiceEntry } from './presets';
import { speechText } from './speechText';

// The letter x stands for no known language, so that field is absent; 'alloy' doesn't fit the
// pattern and keeps its id as its name.
test.each([
  ['af_heart', { name: 'Heart', language: 'en-US', gender: 'female' }],
  ['xm_old_tom', { name: 'Old Tom', gender: 'male' }],
  ['alloy', { name: 'alloy' }],
])('the voice %s of a local server', (id, entry) => {
  expect(kokoroVoiceEntry(id)).toEqual({ id, ...entry });
});

test('presets are found by id, the service’s own too', () => {
  expect(findVoicePreset('tembrel')?.defaultVoice).toBe('qwen-betty');
  expect(findVoicePreset('orpheus')?.baseUrl).toBe('http://localhost:5005/v1');
  expect(findVoicePreset('none')).toBeUndefined();
});

// Brackets alone don't decide: the laugh goes, but '(live)' stays, as does the sharp in 'C#'.
test.each([
  ['**Hello** there (laughs softly) [wave] 👋🏽  friend', 'Hello there friend'],
  ['## News\nA song in C# minor (live)', 'News A song in C# minor (live)'],
])('"%s" is spoken as "%s"', (line, spoken) => {
  expect(speechText(line)).toBe(spoken);
});
