/*
 * Drives a CallSession through whole calls on a fake clock, from the ring to the music coming
 * back. aCall builds the session with parts a test controls: ears that stay open until a test
 * settles them or time runs out, a mouth that spends a fixed time per word, and a brain whose
 * answer can be replaced midway. Mouth, microphone and music write to one shared log, so its order
 * shows what was said and what closed when. Tests alternate between feeding words and advancing
 * the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abortable, sleep } from '@/core/flow';
import type { Effect } from '@/core/radio';
import { aHost } from '@/core/radio/fixture';
import { type Ears, type ListenRequest, MicBlocked, NoSpeech } from '@/core/voice';
import { CallSession, type SessionParts } from './callSession';
import type { CallLimits } from './callState';
import type { HostLine, SayOptions } from './hostMouth';
import { splitReply } from './replyText';
import type { CallReply, ReplyOptions } from './types';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Sets the length of speech: "Hello there." lasts 600 ms, and the waits in the tests are worked
 * out from it.
 */
const msPerWord = 300;
const maya = aHost('Maya');
const line = (text: string): HostLine => ({ hostId: maya.id, text });

/** Ears that hear what a test says, and a host who takes as long as a speaker would. */
function aCall({
  ears: earsKind = 'recorded' as Ears['kind'],
  limits = {} as Partial<CallLimits>,
} = {}) {
  // Holds just the listens still open, so an empty array means no open ear and index 0 is the
  // oldest one.
  const listens: (ListenRequest & { hear(words: string): void; fail(error: Error): void })[] = [];
  const log: string[] = [];
  const asked: string[] = [];
  let answer = async (_said: string, _options: ReplyOptions): Promise<CallReply> => ({
    lines: [line('All right.')],
  });
  let cut = new AbortController();

  const ears: Ears = {
    kind: earsKind,
    overlap: true,
    async listen(request) {
      let settle = {} as Pick<(typeof listens)[number], 'hear' | 'fail'>;
      const words = new Promise<string>((hear, fail) => {
        settle = { hear, fail };
      });
      const entry = { ...request, ...settle };
      listens.push(entry);
      try {
        const silence = sleep(request.maxMs, request.signal).then(() => '');
        return await abortable(Promise.race([words, silence]), request.signal);
      } finally {
        listens.splice(listens.indexOf(entry), 1);
      }
    },
    release: () => void log.push('microphone closed'),
  };
  const parts: SessionParts = {
    brain: {
      hosts: [maya],
      lead: maya,
      greeting: () => line('Hello there.'),
      stillThere: () => line('Still there?'),
      wrapUp: () => line('I lost you.'),
      signOff: () => line('Bye now.'),
      limit: () => line('Time is up.'),
      limitWarning: (minutes) => line(`${minutes} minutes left.`),
      reply(said, _transcript, options = {}) {
        asked.push(said);
        return answer(said, options);
      },
    },
    ears,
    mouth: {
      prime() {},
      async say(lines: readonly HostLine[], { signal, onLine, onHeard }: SayOptions) {
        cut = new AbortController();
        // Kept apart from `cut`, which a later say replaces while this one may still be finishing.
        const own = cut.signal;
        signal?.addEventListener('abort', () => cut.abort());
        for (const said of lines) {
          onLine?.(said);
          log.push(said.text);
          const pieces = splitReply(said.text);
          for (const [at, piece] of pieces.entries()) {
            await sleep(piece.split(' ').length * msPerWord, own);
            // A piece that was cut off is not reported as heard, which is what the yes-or-no test
            // rests on.
            if (own.aborted) return;
            onHeard?.(said, pieces.slice(at + 1).join(' '));
          }
        }
      },
      stop: () => cut.abort(),
    },
    music: {
      hold: async () => {},
      resume: async () => {
        log.push('music');
        return true;
      },
    },
    ring: (signal) => sleep(1000, signal),
    questionHeard: async ({ line }) => void log.push(`heard: ${line}`),
    answerQuestion: async (answer) => ({
      kind: 'done',
      fact: '',
      line: answer === 'yes' ? 'It is in your calendar.' : 'I left it.',
    }),
    limits,
  };
  const session = new CallSession(parts);
  const over = session.start();
  return {
    session,
    over,
    listens,
    log,
    asked,
    replies(next: typeof answer) {
      answer = next;
    },
    /** Past the ring and the greeting. */
    async pickedUp() {
      // The ring takes 1000 ms and the two-word greeting 600 ms, so the clock stands at 1600 when
      // the first turn begins.
      await pass(1000 + 2 * msPerWord);
    },
    async say(words: string) {
      // Passing 0 ms afterwards lets pending promise steps run, so the session has taken the words
      // in before the test goes on.
      listens[0]?.hear(words);
      await pass(0);
    },
  };
}

// The checks bracket the first silence limit between 11,900 and 12,100 ms. "Still there?" then
// takes 600 ms, and the longer second wait starts only after it, so 29,900 ms later the call is
// still listening.
test('a listener who says nothing is asked for, then let go', async () => {
  const { session, log, pickedUp, over } = aCall();
  await pickedUp();
  await pass(11_900);
  expect(log).toEqual(['Hello there.']);
  await pass(200);
  expect(log.at(-1)).toBe('Still there?');
  await pass(29_900);
  expect(session.state.status).toBe('listening');
  await pass(2000);
  await over;
  expect(log.slice(2)).toEqual(['microphone closed', 'I lost you.', 'music']);
  expect(session.state).toMatchObject({ status: 'ended', endedReason: 'silence' });
});

// The story has eleven words and lasts 3300 ms, so at 600 ms the host is still speaking. onVoice
// changes the state within the same call, without time passing.
test('who cuts in silences the host at once, and is answered next', async () => {
  const { session, listens, log, asked, replies, pickedUp, say } = aCall();
  await pickedUp();
  replies(async () => ({ lines: [line('Let me tell you a very long story about the sea.')] }));
  await say('what is new');
  await pass(600);
  expect(session.state).toMatchObject({
    status: 'speaking',
    caption: expect.stringMatching('sea'),
  });
  listens[0]?.onVoice?.();
  expect(session.state).toMatchObject({ status: 'listening', caption: undefined });
  replies(async () => ({ lines: [line('Of course.')] }));
  await say('wait, another one');
  expect(asked).toEqual(['what is new', 'wait, another one']);
  expect(log.at(-1)).toBe('Of course.');

  // The host's own words, as a recognizer hears them.
  listens[0]?.onPartial?.('of course');
  // The partial matches the line being spoken, so it is taken for an echo and does not cut in.
  expect(session.state.status).toBe('speaking');
});

test('a muted listener is not heard, and the microphone is closed', async () => {
  const { session, listens, log, asked, replies, pickedUp, say } = aCall();
  await pickedUp();
  replies(async () => ({ lines: [line('A line that takes its time to be said.')] }));
  await say('hello');
  // This is the listen beside the speaking host. Muting must close it without stopping the host's
  // line.
  const [beside] = listens;
  session.toggleMute();
  expect(beside?.signal.aborted).toBe(true);
  expect(log.at(-1)).toBe('microphone closed');
  await pass(5000);
  expect(session.state).toMatchObject({ status: 'listening', mic: 'muted' });
  expect(listens).toEqual([]);

  session.talk();
  await pass(0);
  expect(session.state.mic).toBe('on');
  await say('back again');
  expect(asked).toEqual(['hello', 'back again']);
});

// Times are counted from the start of the ring: 1200 falls 200 ms into the greeting. Hanging up
// during the ring gives no parting line, because the call was not picked up.
test.each<[string, number, string[]]>([
  ['while it rings', 500, []],
  ['in the greeting', 1200, ['Hello there.', 'Bye now.']],
  ['while the host listens', 3000, ['Hello there.', 'Bye now.']],
])('hanging up %s leaves nothing open', async (_, afterMs, said) => {
  const { session, listens, log, over } = aCall();
  await pass(afterMs);
  void session.hangUp();
  await pass(0);
  expect(listens).toEqual([]);
  // With both lines said, the closing sits at index 1, between greeting and goodbye; with none it
  // comes first, at 0.
  expect(log.indexOf('microphone closed')).toBe(Math.max(0, said.length - 1));
  await pass(8000);
  await over;
  expect(log.filter((entry) => !/^m/.test(entry))).toEqual(said);
  expect(log.at(-1)).toBe('music');
});

test('leaving cuts the last word short', async () => {
  const { session, over, pickedUp } = aCall();
  await pickedUp();
  void session.hangUp();
  // "Bye now." takes 600 ms, so 100 ms in the session is still ending and leave() has a word to
  // cut.
  await pass(100);
  expect(session.state.status).toBe('ending');
  void session.leave();
  await pass(0);
  await over;
  expect(session.state.status).toBe('ended');
});

const question: Effect = {
  kind: 'asked',
  fact: '',
  line: 'Just to check: add dentist to your calendar? Should I go ahead? Just say yes or no.',
};
const asks = async (): Promise<CallReply> => ({
  lines: [line('Sure.'), line(question.line)],
  actionId: 'a',
  question,
});

// The first question is cut off 1500 ms in, before its opening sentence ends at 2700, so it does
// not count as heard.
test('a yes counts once the question was heard, and before a goodbye', async () => {
  const { session, listens, log, asked, replies, pickedUp, say, over } = aCall();
  await pickedUp();
  replies(asks);
  await say('add the dentist');
  await pass(1500);
  listens[0]?.onVoice?.();
  await say('hm, say that again');
  expect(log).not.toContain(`heard: ${question.line}`);

  // "Sure." and the eight words up to "calendar?" make nine, or 2700 ms; the rest of the question
  // need not be heard.
  await pass(9 * msPerWord);
  expect(log).toContain(`heard: ${question.line}`);
  listens[0]?.onVoice?.();
  await say('Yes please, thanks, bye');
  await pass(10_000);
  await over;
  // The final yes is settled by answerQuestion, so the brain was asked about the first two
  // utterances only.
  expect(asked).toHaveLength(2);
  expect(log.slice(-4)).toEqual([
    'It is in your calendar.',
    'microphone closed',
    'Bye now.',
    'music',
  ]);
  expect(session.state.endedReason).toBe('goodbye');
});

test.each<[string, Error, object]>([
  [
    'refused',
    new MicBlocked('no'),
    { mic: 'blocked', notice: expect.stringMatching(/^Microphone access is off/) },
  ],
  [
    'useless',
    new NoSpeech('x', 'Den said no. Type.'),
    { mic: 'none', notice: 'Den said no. Type.' },
  ],
])('with a microphone that is %s the listener types', async (_, error, state) => {
  const { session, listens, log, asked, pickedUp } = aCall();
  await pickedUp();
  listens[0]?.fail(error);
  await pass(0);
  expect(session.state).toMatchObject(state);
  // This stays within the longer patience given to those who type; a talking listener would have
  // been asked for well before.
  await pass(55_000);
  session.type(' play something ');
  await pass(0);
  expect(asked).toEqual(['play something']);
  expect(log.at(-1)).toBe('All right.');
});

test('what is said before the brain looks something up is not said again', async () => {
  const { log, replies, pickedUp, say } = aCall();
  await pickedUp();
  replies(async (_, { onInterim }) => {
    onInterim?.('One moment.');
    await sleep(3000);
    // Repeats the interim sentence, which the session must strip: that one was said at once, and
    // the rest follows when the answer comes after 3000 ms.
    return { lines: [line('One moment. It will rain.')] };
  });
  await say('what about tomorrow');
  await pass(3500);
  expect(log.slice(1)).toEqual(['One moment.', 'It will rain.']);
});

// The warning says 2 minutes because 125,000 less 5000 ms is 120,000. It rides on the next reply,
// so passing 6000 ms alone does not speak it.
test('a long call ends on time, after a warning', async () => {
  const { session, log, pickedUp, say, over } = aCall({ limits: { warnMs: 5000, maxMs: 125_000 } });
  await pickedUp();
  await pass(6000);
  await say('and now');
  expect(session.state.lines.at(-1)?.text).toBe('All right.');
  await pass(600);
  expect(log.at(-1)).toBe('2 minutes left.');
  // Twelve rounds of 10 seconds, on top of the 7 already gone, pass the 125-second limit, while
  // each pause stays below the silence limit.
  for (let i = 0; i < 12; i++) {
    await say('go on');
    await pass(10_000);
  }
  await over;
  expect(log.slice(-2)).toEqual(['Time is up.', 'music']);
  expect(log.filter((entry) => entry === '2 minutes left.')).toHaveLength(1);
});

test('a brain that fails is no reason to hang up', async () => {
  const { session, log, replies, pickedUp, say } = aCall();
  await pickedUp();
  replies(async () => {
    throw new Error('HTTP 500');
  });
  await say('hello');
  expect(log.at(-1)).toBe("Sorry, my AI didn't answer just now.");
  await pass(3000);
  expect(session.state).toMatchObject({
    status: 'listening',
    notice: "Your hosts' AI did not answer (HTTP 500).",
  });
});
