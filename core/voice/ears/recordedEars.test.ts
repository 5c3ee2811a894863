/*
 * Tests RecordedEars with a bench microphone on fake time. A test feeds stretches of loudness, the
 * real capture code decides where speech begins and ends, and a stub in place of the speech server
 * reports on the clip it was given, so the answer of listen tells what was recorded. The count of
 * open microphones shows whether the device was let go. The last groups cover failing servers and
 * transcripts without words.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RouteError } from '@/core/brains';
import { ProviderError } from '@/core/server';
import type { Microphone } from './microphone';
import { RecordedEars } from './recordedEars';
import { type Ears, type ListenRequest, NoSpeech } from './types';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const rate = 16_000;
const room = 0.0005;
const voice = 0.2;

/** A microphone that hears what a test puts into it; its recordings are the levels of their frames. */
function benchMicrophone({ records = false } = {}) {
  // Goes up when a microphone is opened and down when the signal it was opened with aborts, so it
  // follows the life of the device and not that of a single listen.
  let open = 0;
  const handlers = new Set<(samples: Float32Array) => void>();
  const recorded = new Set<number[]>();
  const microphone: Microphone = {
    rate,
    live: true,
    onFrame(handler) {
      handlers.add(handler);
      return () => void handlers.delete(handler);
    },
    record() {
      // Without a recorder the clip has to be built from the frames. With one, the blob's text
      // lists a level per frame, so a test can read back which frames it holds.
      if (!records) return undefined;
      const levels: number[] = [];
      recorded.add(levels);
      return {
        async stop() {
          recorded.delete(levels);
          return new Blob([levels.join()], { type: 'audio/webm' });
        },
      };
    },
  };
  /** As many milliseconds of one loudness. */
  async function hears(level: number, ms: number) {
    // One step is a frame of 20 ms, which is 16,000 / 50 = 320 samples; 500 ms of voice are 25
    // frames.
    for (let at = 0; at < ms; at += 20) {
      // Recordings get the frame before the handlers do, because a handler may stop the recording
      // on this very frame and it would be missing at the end.
      for (const levels of recorded) levels.push(level);
      for (const handler of handlers) handler(new Float32Array(rate / 50).fill(level));
      await vi.advanceTimersByTimeAsync(20);
    }
  }
  return {
    // A getter, so that bench.open gives the count at the time of asking. The copy made by
    // spreading the bench into the options stays at its first value.
    get open() {
      return open;
    },
    async openMic(signal: AbortSignal) {
      open++;
      signal.addEventListener('abort', () => open--);
      return microphone;
    },
    hears,
    // One whole utterance of 1.6 s: quiet, half a second of voice, then enough quiet for the
    // capture to end by itself.
    async hearsWords() {
      await hears(room, 300);
      await hears(voice, 500);
      await hears(room, 800);
    },
  };
}

const request = (more?: Partial<ListenRequest>): ListenRequest => ({
  signal: new AbortController().signal,
  maxMs: 12_000,
  ...more,
});

/** How long a clip lasts. */
const seconds = (clip: Blob) => (clip.size - 44) / 2 / rate;

test('whoever begins just before the wait is over is heard to the end', async () => {
  const bench = benchMicrophone();
  // The clip's length is worked out from its size, 44 bytes in front and two bytes a sample: 4.5 s
  // are 44 + 4.5 × 16,000 × 2 = 144,044 bytes.
  const transcribe = vi.fn(async (clip: Blob) => `${seconds(clip).toFixed(1)} s`);
  const ears = new RecordedEars({ name: 'Den', ...bench, transcribe });
  const words = ears.listen(request());
  // The voice starts half a second before the 12 s limit and goes on until 15.5 s, so a limit that
  // cut off running speech would shorten the clip.
  await bench.hears(room, 11_500);
  await bench.hears(voice, 4000);
  await bench.hears(room, 800);
  // With a little of the silence on both sides.
  expect(await words).toBe('4.5 s');
  expect(bench.open).toBe(0);
});

test('a first word is in the recording, whenever it comes', async () => {
  // The same word is spoken after silences of different lengths, since the amount of silence kept
  // in front may depend on when the voice begins.
  for (const silence of [3900, 4000, 4100, 4900, 5100, 9000]) {
    const bench = benchMicrophone({ records: true });
    const ears = new RecordedEars({ name: 'Den', ...bench, transcribe: (clip) => clip.text() });
    const words = ears.listen(request());
    await bench.hears(room, silence);
    await bench.hears(voice, 1000);
    await bench.hears(room, 800);
    const levels = (await words).split(',').map(Number);
    // The position of the first voice frame times 20 ms is the silence in front. Were there no
    // voice at all, indexOf would give -1 and the result of -20 would fail the lower bound.
    const before = levels.indexOf(voice) * 20;
    // A second of voice is 50 frames, so exactly 50 levels mean that none was cut off.
    expect(levels.filter((level) => level === voice)).toHaveLength(50);
    expect(before).toBeGreaterThanOrEqual(300);
    expect(before).toBeLessThanOrEqual(5200);
  }
});

test('who answers into the last word of a host is heard from the start', async () => {
  const bench = benchMicrophone({ records: true });
  const transcribe = async (clip: Blob) => `${clip.type} ${seconds(clip).toFixed(1)} s`;
  // The microphone has to outlive the first listen. With no time to stay open it would be closed
  // between the two, and what was heard before the abort could not be joined to what follows.
  const ears = new RecordedEars({ name: 'Den', ...bench, transcribe, keepOpenMs: 20_000 });
  const spoken = new AbortController();
  // Aborting its signal makes this listen reject; the catch keeps that from failing the test.
  const beside = ears.listen(request({ signal: spoken.signal, overHost: true })).catch(() => {});
  await bench.hears(room, 1000);
  await bench.hears(voice, 160);
  spoken.abort();
  await beside;
  const words = ears.listen(request());
  await bench.hears(voice, 1000);
  // The expected type is audio/wav although this bench has a recorder, whose blobs are audio/webm:
  // the clip must come from the frames, as the word began before the second listen did.
  await bench.hears(room, 800);
  // 1.16 s of voice, with a little silence behind it.
  expect(await words).toBe('audio/wav 1.3 s');
});

test('who begins as the wait ends is heard from the start, though a host speaks up', async () => {
  const bench = benchMicrophone();
  const transcribe = async (clip: Blob) => `${Math.round(seconds(clip) * 1000)} ms`;
  const ears = new RecordedEars({ name: 'Den', ...bench, transcribe, keepOpenMs: 20_000 });
  const waited = ears.listen(request({ maxMs: 2000 }));
  await bench.hears(room, 1920);
  // These 80 ms end exactly at the limit of 2000 ms, so the first listen returns nothing. They
  // must still open the next clip: 80 + 920 ms of voice and 140 ms of silence make 1140 ms.
  await bench.hears(voice, 80);
  expect(await waited).toBe('');
  const words = ears.listen(request({ overHost: true }));
  await bench.hears(voice, 920);
  await bench.hears(room, 800);
  // A second of voice, with a little silence behind it.
  expect(await words).toBe('1140 ms');
});

test('the microphone is free at once when the call lets go of it, and opens for the next listen', async () => {
  const bench = benchMicrophone();
  const ears = new RecordedEars({
    name: 'Den',
    ...bench,
    transcribe: async () => 'hi',
    keepOpenMs: 20_000,
  });
  const hangUp = new AbortController();
  const dropped = ears.listen(request({ signal: hangUp.signal }));
  await bench.hears(voice, 500);
  expect(bench.open).toBe(1);
  hangUp.abort();
  // The abort ends only the listen; the microphone would stay open for another 20 s if it were not
  // released.
  ears.release();
  await expect(dropped).rejects.toBe(hangUp.signal.reason);
  expect(bench.open).toBe(0);

  const words = ears.listen(request());
  await bench.hearsWords();
  expect(await words).toBe('hi');
  // After an ordinary listen it is kept for the next one, and closes only when the full 20 s have
  // passed unused.
  expect(bench.open).toBe(1);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(bench.open).toBe(0);
});

test('who is done before the microphone was allowed has said nothing, and it never opens', async () => {
  let life: AbortSignal | undefined;
  const openMic = (signal: AbortSignal) => {
    life = signal;
    // Never settles, like a permission question that nobody answers.
    return new Promise<never>(() => {});
  };
  const ears = new RecordedEars({ name: 'Den', openMic, transcribe: async () => 'hi' });
  const done = new AbortController();
  const words = ears.listen(request({ finish: done.signal }));
  done.abort();
  expect(await words).toBe('');
  // With no user left and no time to stay open, the life signal is aborted, which tells the
  // pending opening to give up.
  expect(life?.aborted).toBe(true);
});

const phone: Ears = { kind: 'web', overlap: true, listen: async () => 'by the phone' };
/**
 * The three errors take different ways: one without a status is forgiven once, a route error goes
 * to the backup if there is one, and a 401 counts as a refusal at once.
 */
const slow = new ProviderError('The provider took too long to answer');
const offline = new RouteError('Studio is offline.', 'device-offline', 'studio', 'stt');
const refused = new ProviderError('bad key (HTTP 401)', 401);

test.each<[string, Error[], Ears | undefined, unknown]>([
  [
    'refuses',
    [refused],
    undefined,
    'Den could not turn your words into text (bad key (HTTP 401)). Type your side of the call.',
  ],
  ['is slow once', [slow], undefined, slow],
  [
    'is slow twice',
    [slow, slow],
    undefined,
    'Den could not turn your words into text (The provider took too long to answer). Type your side of the call.',
  ],
  [
    'is out of reach',
    [offline],
    undefined,
    'Studio is offline. Type your side of the call meanwhile.',
  ],
  ['is out of reach of a phone that listens itself', [offline], phone, 'by the phone'],
])('a speech server that %s', async (_, errors, backup, outcome) => {
  const bench = benchMicrophone();
  const transcribe = async () => {
    // Takes one error per listen, so the loop below makes as many listens as there are errors, and
    // the last outcome is the one compared.
    throw errors.shift();
  };
  const ears = new RecordedEars({ name: 'Den', ...bench, transcribe, backup });
  let result: unknown;
  while (errors.length) {
    const words = ears.listen(request()).catch((error) => error);
    await bench.hearsWords();
    result = await words;
  }
  // A NoSpeech is compared by the note the listener gets to see; an error that was passed on must
  // be the very same object.
  expect(result instanceof NoSpeech ? result.note : result).toBe(outcome);
  expect(bench.open).toBe(0);
});

// Brackets, parentheses and bare dots stand for sounds or silence, so the answer has to be empty.
test.each([['[music]'], ['(wind blowing)'], [' … ']])('nobody said "%s"', async (text) => {
  const bench = benchMicrophone();
  const ears = new RecordedEars({ name: 'Den', ...bench, transcribe: async () => text });
  const words = ears.listen(request());
  await bench.hearsWords();
  expect(await words).toBe('');
});
