/*
 * Puts a scripted engine in place of the browser's speech synthesis and checks how a line ends,
 * how voices are awaited, how text is cut and which voice is picked. Each test gets a new engine
 * under fake timers, and onSpeak decides which handler of an utterance fires. Waits of many
 * seconds therefore pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  browserVoices,
  pickBrowserVoice,
  speakOnDevice,
  speechChunks,
  stopDeviceSpeech,
} from './deviceSpeech';

/** An engine that does with a line what the test says, and by itself tells nothing. */
class Engine extends EventTarget {
  voices: object[] = [{ name: 'Ada', lang: 'en-US' }];
  said: string[] = [];
  onSpeak: (line: SpeechSynthesisUtterance) => void = () => {};
  getVoices = () => this.voices;
  cancel = () => {};
  speak(line: SpeechSynthesisUtterance) {
    this.said.push(line.text);
    // The answer comes a moment later, as an event would, once the test lets the fake clock run.
    setTimeout(() => this.onSpeak(line), 1);
  }
}

let engine: Engine;

beforeEach(() => {
  vi.useFakeTimers();
  engine = new Engine();
  vi.stubGlobal('speechSynthesis', engine);
  vi.stubGlobal(
    'SpeechSynthesisUtterance',
    class {
      constructor(readonly text: string) {}
    },
  );
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Ten sentences of 39 characters. Four with their spaces make 159, a fifth would make 199 and pass
 * the limit of 180, so the pieces are 159, 159 and 79 long.
 */
const long = 'All the news that fits in one sentence. '.repeat(10).trim();

/** How the line went, and when, in seconds. */
async function speak(): Promise<() => string> {
  const start = Date.now();
  let end = 'speaks';
  let completed = '';
  const line = { text: long, voiceId: '', rate: 1, pitch: 1, lang: 'en-US' };
  speakOnDevice({ ...line, onCompleted: () => (completed = 'completely ') }).then(
    () => (end = `${completed}over after ${Math.round((Date.now() - start) / 1000)} s`),
    (error: Error) => (end = error.message),
  );
  await vi.advanceTimersByTimeAsync(100);
  // A function, because the outcome may still change after this returns.
  return () => end;
}

test('a line is over when all of it was said', async () => {
  engine.onSpeak = (line) => line.onend?.(new Event('end') as SpeechSynthesisEvent);
  expect((await speak())()).toBe('completely over after 0 s');
  expect(engine.said.map((text) => text.length)).toEqual([159, 159, 79]);
});

test('a stop ends it at once, also when the engine tells nothing', async () => {
  const end = await speak();
  expect(end()).toBe('speaks');
  stopDeviceSpeech();
  // No time passes, but the promises that the stop resolved get to run.
  await vi.advanceTimersByTimeAsync(0);
  expect(end()).toBe('over after 0 s');
  // The stop ends the wait for the first piece, and the other two are not begun.
  expect(engine.said).toHaveLength(1);
});

test('an engine that never speaks keeps nobody waiting', async () => {
  const end = await speak();
  await vi.advanceTimersByTimeAsync(60_000);
  // No start event came, so the first limit of 8 s holds, without the extra time for the text's
  // length. Giving up does not count as completed.
  expect(end()).toBe('over after 8 s');
});

test('an engine that refuses is told apart: nobody heard the line', async () => {
  engine.onSpeak = (line) =>
    line.onerror?.(
      Object.assign(new Event('error'), { error: 'synthesis-failed' }) as SpeechSynthesisErrorEvent,
    );
  expect((await speak())()).toBe('This device could not speak (synthesis-failed)');
});

test('voices may come late, or be asked for again', async () => {
  engine.voices = [];
  const none = browserVoices();
  // The whole wait for voices runs out, which also clears the shared promise, so the next call
  // begins a new wait.
  await vi.advanceTimersByTimeAsync(1500);
  expect(await none).toEqual([]);
  const some = browserVoices();
  engine.voices = [{ name: 'Ada' }];
  engine.dispatchEvent(new Event('voiceschanged'));
  expect(await some).toHaveLength(1);
});

test.each([
  ['This is Tembrel 88.1. Good morning!', 20, ['This is Tembrel 88.1.', 'Good morning!']],
  ['One. Two! "Three?" Four', 11, ['One. Two!', '"Three?"', 'Four']],
  ['x'.repeat(250), 180, ['x'.repeat(250)]],
])('"%s" is said in pieces', (text, limit, pieces) => {
  expect(speechChunks(text, limit)).toEqual(pieces);
});

test.each([
  ['b', 'en-US', 'b'],
  ['gone', 'en-GB', 'Ava (Premium)'],
  ['', 'de-AT', 'Carla'],
  ['', 'fi', undefined],
])('for the voice "%s" in %s speaks %s', (voiceId, language, name) => {
  const voice = (name: string, lang: string, isDefault = false) => ({
    ...{ voiceURI: name, name, lang, default: isDefault },
  });
  // "b" wins by its id although it is French. With "gone", the premium name beats the default Ada;
  // in German no name stands out, so the default Carla beats Ben, who comes first.
  const voices = [
    voice('b', 'fr-FR'),
    voice('Ada', 'en-US', true),
    voice('Ava (Premium)', 'en-GB'),
    voice('Ben', 'de-DE'),
    voice('Carla', 'de-DE', true),
  ];
  expect(pickBrowserVoice(voices, voiceId, language)?.name).toBe(name);
});
