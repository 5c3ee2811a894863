/*
 * Puts the browser's and the phone's recognizer through the same tests. Each opener stubs the
 * globals its platform code looks for, imports the ears only then, and returns a Bench that plays
 * the recognizer's part and logs the calls it gets. The tests run on fake time, so a wait of many
 * seconds passes at once and the order of calls is exact.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ListenRequest } from './types';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Besides the clock and the globals, the module cache is cleared, so that the next import runs
  // the platform code again and meets the stubs of its own test.
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.resetModules();
});

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** What a test makes a recognizer do, and what it was told. */
interface Bench {
  listen(request: ListenRequest): Promise<string>;
  hears(text: string): void;
  fails(reason: string): void;
  told: string[];
}

/** The browser's: it ends by itself after a pause, here when it is stopped. */
async function inBrowser(): Promise<Bench> {
  const told: string[] = [];
  class Recognizer {
    onresult?: (event: object) => void;
    onerror?: (event: object) => void;
    onend?: () => void;
    start() {
      told.push('start');
      // The ears create the recognizer themselves, so the bench learns which one to speak through
      // when it is started.
      current = this;
    }
    stop() {
      told.push('stop');
      this.onend?.();
    }
    abort() {
      told.push('abort');
      this.onend?.();
    }
  }
  let current: Recognizer | undefined;
  vi.stubGlobal('navigator', { maxTouchPoints: 0, userAgent: '' });
  vi.stubGlobal('webkitSpeechRecognition', Recognizer);
  const { webEars } = await import('./webEars');
  return {
    listen: (request) => webEars('en-US').listen(request),
    // A bar separates results: "play|something quiet" becomes two results with one alternative
    // each. The phone's bench turns the same bar into a space, since its plugin reports one
    // running text.
    hears: (text) =>
      current?.onresult?.({ results: text.split('|').map((transcript) => [{ transcript }]) }),
    fails(error) {
      // The error comes first and the end right after it, so the reason is known by the time the
      // session is over.
      current?.onerror?.({ error });
      current?.onend?.();
    },
    told,
  };
}

async function onPhone(): Promise<Bench> {
  const told: string[] = [];
  const handlers: Record<string, (event: object) => void> = {};
  let refuse: (error: Error) => void = () => {};
  const end = () => handlers.listeningState?.({ state: 'stopped', sessionId: 7 });
  const plugin = {
    available: async () => ({ available: true }),
    checkPermissions: async () => ({ speechRecognition: 'granted' }),
    async addListener(name: string, handler: (event: object) => void) {
      handlers[name] = handler;
      return { remove: async () => void delete handlers[name] };
    },
    start() {
      told.push('start');
      // The session before this one ends late.
      handlers.listeningState?.({ state: 'stopped', sessionId: 6 });
      handlers.listeningState?.({ state: 'started', sessionId: 7 });
      // Stays pending while the session runs and is settled only by fails, so a normal end has to
      // come through the listening state.
      return new Promise((_, reject) => {
        refuse = reject;
      });
    },
    async stop() {
      told.push('stop');
      end();
    },
    async forceStop() {
      told.push('abort');
      end();
    },
  };
  vi.stubGlobal('tembrelPhone', {
    platform: 'android',
    plugin: (name: string) => (name === 'SpeechRecognition' ? plugin : undefined),
  });
  const { nativeEars } = await import('./nativeEars');
  return {
    listen: (request) => nativeEars('en-US').listen(request),
    hears: (text) => handlers.partialResults?.({ accumulatedText: text.replace('|', ' ') }),
    fails: (reason) => refuse(new Error(reason)),
    told,
  };
}

const shells = [
  ['browser', inBrowser, 'not-allowed'],
  ['phone', onPhone, 'Missing permission'],
] as const;

test.each(shells)('the %s hears out who began just before the wait was over', async (_, open) => {
  const bench = await open();
  const partials: string[] = [];
  const onPartial = (text: string) => partials.push(text);
  const words = bench.listen({ signal: new AbortController().signal, maxMs: 12_000, onPartial });
  // The first word comes at 11 s of a 12 s limit. At 15 s nothing may have been stopped yet, and
  // 17 s later exactly one stop must have been sent.
  await wait(11_000);
  bench.hears('play');
  await wait(4000);
  bench.hears('play|something quiet');
  expect(bench.told).toEqual(['start']);
  await wait(17_000);
  expect(bench.told).toEqual(['start', 'stop']);
  expect(await words).toBe('play something quiet');
  expect(partials).toEqual(['play', 'play something quiet']);
});

test.each(shells)('the %s says that it may not listen', async (_, open, reason) => {
  const bench = await open();
  const words = bench.listen({ signal: new AbortController().signal, maxMs: 12_000 });
  // The expectation is attached before the failure, so the rejection already has a handler when it
  // comes.
  const refused = expect(words).rejects.toMatchObject({ name: 'MicBlocked' });
  // Lets the permission, the listeners and the start go through; before that, fails would reach no
  // running session.
  await wait(10);
  bench.fails(reason);
  await refused;
});

test.each(shells)('the %s gives the microphone back when a call ends', async (_, open) => {
  const bench = await open();
  const hangUp = new AbortController();
  const words = bench.listen({ signal: hangUp.signal, maxMs: 12_000 });
  await wait(10);
  bench.hears('never mind');
  hangUp.abort();
  await expect(words).rejects.toBe(hangUp.signal.reason);
  // Hanging up has to use abort rather than stop, and the words already heard are dropped with it.
  expect(bench.told).toEqual(['start', 'abort']);
});
