/*
 * Pins the wording and tone that reachStatus and outOfReachText give for the last request to a
 * provider. The table covers each state, with both routes for a working or unreachable one, and
 * the last test covers the banner sentences.
 */
import { expect, test } from 'vitest';
import { outOfReachText, type ReachStatus, reachStatus } from './reachTexts';

type Asked = Parameters<typeof reachStatus>;

// A row holds the three arguments of reachStatus, then the expected tone and text. In the Ollama
// row the detail loses its full stop, so that ": Claude stands in" can follow it within one
// sentence.
test.each<[...Asked, ReachStatus['tone'], string]>([
  [
    'brain',
    { state: 'ok', route: 'via-device', deviceName: 'Studio' },
    {},
    'ok',
    'Through Studio: working',
  ],
  ['brain', { state: 'ok', route: 'direct' }, { here: true }, 'ok', 'On this device: working'],
  ['brain', { state: 'ok', route: 'direct' }, {}, 'ok', 'Working from this device'],
  [
    'voice',
    { state: 'device-offline', route: 'via-device' },
    {},
    'warn',
    "The device it runs on is offline: hosts use this device's voice",
  ],
  [
    'brain',
    { state: 'unreachable', route: 'direct', detail: 'Ollama did not answer in time.' },
    { fallbackName: 'Claude' },
    'warn',
    'Ollama did not answer in time: Claude stands in',
  ],
  [
    'stt',
    { state: 'unreachable', route: 'via-device', deviceName: 'Studio' },
    {},
    'warn',
    'Could not reach it through Studio: type your side of the call',
  ],
  [
    'brain',
    { state: 'model-error', route: 'direct' },
    {},
    'error',
    'The model answered with an error',
  ],
])('a %s whose last request went %o', (kind, status, options, tone, text) => {
  expect(reachStatus(kind, status, options)).toEqual({ tone, text });
});

test('a banner names the device that is off, or this one', () => {
  // Without a fallback name the kind decides the ending: a brain falls back to short lines, while
  // speech to text depends on the recognizer flag.
  expect(outOfReachText('brain', 'Ollama', { state: 'device-offline', deviceName: 'Studio' })).toBe(
    'Studio is offline, so Ollama (brain) is out of reach: hosts read short lines.',
  );
  expect(outOfReachText('stt', 'Whisper', { state: 'unreachable' }, { recognizer: true })).toBe(
    "Whisper (speech to text) is out of reach from this device: this device's own speech recognition listens.",
  );
});
