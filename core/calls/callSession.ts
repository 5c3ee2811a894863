/*
 * Runs one call as a loop of turns and publishes its state through `on`. start() rings, greets,
 * then repeats hearing and answering until `life` is aborted. Outside calls such as talk, type and
 * setMuted do not speak or listen themselves: they change state, fill the queue or abort the
 * current step, and the loop wakes up and decides again. begin() gives a step its own fresh
 * signal, so aborting it ends that step and not the call. The ways to end meet in end(), which
 * runs finish() once, and start() waits for that before it resolves.
 */
import { abortable, createEmitter, sleep } from '@/core/flow';
import type { Effect } from '@/core/radio';
import { type Ears, MicBlocked, NoSpeech } from '@/core/voice';
import { applyActivity, type LiveActivity, newActivity } from './activity';
import type { CallBrain } from './callBrain';
import { type CallLimits, defaultCallLimits, type EndReason, type SessionState } from './callState';
import { noAnswerLine, noAnswerNotice } from './fixedLines';
import { answerBeforeGoodbye, isGoodbye } from './goodbye';
import type { HostLine, HostMouth } from './hostMouth';
import { Listens } from './listens';
import { soundsLikeEcho } from './soundsLikeEcho';
import type { CallLine, CallReply } from './types';

export interface SessionParts {
  brain: Pick<
    CallBrain,
    | 'hosts'
    | 'lead'
    | 'greeting'
    | 'stillThere'
    | 'wrapUp'
    | 'signOff'
    | 'limit'
    | 'limitWarning'
    | 'reply'
  >;
  ears: Ears;
  mouth: Pick<HostMouth, 'prime' | 'say' | 'stop'>;
  music: { hold(): Promise<void>; resume(): Promise<boolean> };
  /** Resolves when it has rung. */
  ring(signal: AbortSignal): Promise<void>;
  /** The listener has heard what a host asks leave for: from now on their yes means it. */
  questionHeard(question: Effect): Promise<void>;
  /** Does or drops what was asked, without a brain. Nothing when no question is open. */
  answerQuestion(answer: 'yes' | 'no'): Promise<Effect | undefined>;
  /** When the listener pressed the button. */
  pressedAt?: number;
  limits?: Partial<CallLimits>;
}

const typeHere = 'Talking is not available here, so type your side of the call.';
const micOff = 'Microphone access is off. Type below, or allow the microphone and call again.';
/** Who types is slower than who talks. */
const typingPatience = 5;
const overHostMs = 120_000;
const lastWordsMs = 7000;
/** Between two listens, or ears that give up at once would keep the page busy. */
const listenGapMs = 300;
const failureGapMs = 500;
/** What a listener need not hear of a question to answer it. */
const questionEnd = /^(?:Should I go ahead\b[^?]*\?)?\s*(?:Just say yes or no\.)?$/;

const silent = { speakingHostId: undefined, caption: undefined } satisfies Partial<SessionState>;

interface SpeakOptions {
  /** The first line begins to be heard. */
  onFirst?(): void;
  /** What a line asks leave for. */
  question?: Effect;
}

/**
 * One call with a station's hosts, from the ring to the hang-up. It does one thing at a time: listen,
 * think or speak. Only a listener who cuts in is heard while a host speaks.
 */
export class CallSession {
  state: SessionState = { status: 'ringing', mic: 'on', lines: [], metrics: { turns: [] } };
  private readonly events = createEmitter<{ state: SessionState }>();
  readonly on = this.events.on;

  private readonly limits: CallLimits;
  private readonly listens: Listens;
  private readonly life = new AbortController();
  /**
   * Separate from `life`, which is already aborted when the parting line is said; aborting this
   * one skips or cuts that line.
   */
  private readonly lastWords = new AbortController();
  /** Cuts short what is being done now. */
  private step = new AbortController();
  /** What the listener said or typed and nobody has answered yet. */
  private readonly queued: string[] = [];
  /**
   * Start of the current silence. hear() measures its limits from here, and unmuting, losing the
   * microphone or a voice without words moves it forward.
   */
  private waitingSince = 0;
  private spokenNow = '';
  /**
   * Set once the open question has been heard. Whoever handles the next words awaits it, so that
   * the question is recorded before its answer arrives.
   */
  private questionNoted: Promise<void> | undefined;
  private isTimeUp = false;
  private isTimeNearlyUp = false;
  private timers: ReturnType<typeof setTimeout>[] = [];
  private ending: Promise<void> | undefined;

  constructor(private readonly parts: SessionParts) {
    this.limits = { ...defaultCallLimits, ...parts.limits };
    this.listens = new Listens(parts.ears);
    if (parts.ears.kind === 'none') this.set({ mic: 'none', notice: typeHere });
  }

  get live(): boolean {
    return !this.life.signal.aborted;
  }

  /** Resolves when the call is over and the music is back. */
  async start(): Promise<void> {
    const { brain, mouth, music, ring, pressedAt = Date.now() } = this.parts;
    try {
      const greeting = [brain.greeting()];
      mouth.prime(greeting);
      // allSettled lets the call go on when the music cannot be held or the ring fails.
      await Promise.allSettled([music.hold(), ring(this.life.signal)]);
      if (this.live) {
        this.pickUp();
        const onFirst = () =>
          this.set({ metrics: { ...this.state.metrics, pickupMs: Date.now() - pressedAt } });
        await this.speak(greeting, { onFirst });
      }
      while (this.live) await this.turn();
    } catch (error) {
      await this.leave();
      throw error;
    }
    await this.ending;
  }

  hangUp(): Promise<void> {
    return this.end('you');
  }

  /** Ends the call without a last word, also while one is being said. */
  leave(): Promise<void> {
    this.lastWords.abort();
    return this.end('you');
  }

  /** The listener wants to speak, or has spoken. */
  talk(): void {
    if (!this.live || this.state.status === 'ringing') return;
    if (this.state.mic === 'muted') this.setMuted(false);
    // An open listen is asked to finish, not aborted, so its words can still count. Otherwise the
    // host's speech or thinking is cut and the loop goes back to hearing.
    if (this.state.status === 'listening') this.listens.finish();
    else this.cutShort();
  }

  setMuted(muted: boolean): void {
    const { mic, status } = this.state;
    // Only `on` and `muted` change into each other. A blocked or missing microphone stays as it
    // is, and repeating the same request does nothing.
    if (!this.live || mic !== (muted ? 'on' : 'muted')) return;
    this.set(muted ? { mic: 'muted', partial: undefined } : { mic: 'on' });
    this.waitingSince = Date.now();
    if (muted) this.listens.close();
    // Wakes the wait in listen() so that hear() starts again with the new microphone state and its
    // patience. A speaking host is not interrupted.
    if (status === 'listening') this.step.abort();
  }

  toggleMute(): void {
    this.setMuted(this.state.mic !== 'muted');
  }

  /** Words in place of speech. */
  type(text: string): void {
    const words = text.trim();
    if (!this.live || !words) return;
    // Queued before the waits are cut, so hear() finds the words when the loop wakes. While a host
    // is thinking they just wait their turn.
    this.queued.push(words);
    if (this.state.status === 'listening') this.stopListening();
    if (this.state.status === 'speaking') this.cutShort();
  }

  private set(patch: Partial<SessionState>): void {
    this.state = { ...this.state, ...patch };
    this.events.emit('state', this.state);
  }

  private add(line: Omit<CallLine, 'id' | 'at'>): void {
    const { lines } = this.state;
    this.set({ lines: [...lines, { ...line, id: String(lines.length + 1), at: Date.now() }] });
  }

  private begin(): AbortSignal {
    this.step = new AbortController();
    // A step begun after the call has ended starts out aborted, so it cannot hold up the ending.
    if (!this.live) this.step.abort();
    return this.step.signal;
  }

  private cutShort(): void {
    this.parts.mouth.stop();
    this.step.abort();
  }

  private stopListening(): void {
    this.listens.drop();
    this.step.abort();
  }

  private pickUp(): void {
    const { maxMs, warnMs } = this.limits;
    this.set({ startedAt: Date.now() });
    const nearlyUp = () => {
      this.isTimeNearlyUp = true;
    };
    const up = () => {
      this.isTimeUp = true;
      // Only waiting is interrupted. A host who is thinking or speaking finishes, and turn() sees
      // the flag after the next hear().
      if (this.state.status === 'listening') this.stopListening();
    };
    this.timers = [setTimeout(nearlyUp, warnMs), setTimeout(up, maxMs)];
  }

  private async turn(): Promise<void> {
    const said = await this.hear();
    if (!this.live) return;
    // Checked before `said` is used: when time is up, words that just came in go unanswered.
    if (this.isTimeUp) return this.end('limit');
    if (said === undefined) return;
    const isFirst = !this.state.lines.some(({ who }) => who === 'you');
    this.add({ who: 'you', text: said });

    const names = this.parts.brain.hosts.map(({ name }) => name);
    const isLast = isGoodbye(said, names, { isFirst });
    // "Yes please, thanks, bye": without the yes nothing would be done.
    const answer = isLast && this.state.actionId ? answerBeforeGoodbye(said) : undefined;
    if (answer) await this.settleQuestion(answer);
    if (isLast) await this.end('goodbye');
    else await this.answer(said);
  }

  private async settleQuestion(answer: 'yes' | 'no'): Promise<void> {
    const signal = this.begin();
    this.set({ ...silent, status: 'thinking' });
    await this.questionNoted;
    const outcome = this.parts.answerQuestion(answer).catch(() => undefined);
    const text = (await abortable(outcome, signal).catch(() => undefined))?.line;
    if (text) await this.speak([{ hostId: this.parts.brain.lead.id, text }]);
  }

  private async answer(said: string): Promise<void> {
    const heardAt = Date.now();
    await this.questionNoted;
    const reply = await this.think(said);
    if (!reply) return;
    const { actionId, notice, question } = reply;
    // Overwrites actionId even with undefined, so a reply without a question closes the last one
    // for the goodbye check in turn().
    this.set({ actionId, ...(notice && { notice }) });
    const onFirst = () => {
      const { metrics } = this.state;
      const turn = { said, replyMs: Date.now() - heardAt };
      this.set({ metrics: { ...metrics, turns: [...metrics.turns, turn] } });
    };
    await this.speak([...reply.lines, ...this.warning()], { onFirst, question });
  }

  private warning(): HostLine[] {
    if (!this.isTimeNearlyUp || this.state.warned) return [];
    const { maxMs, warnMs } = this.limits;
    this.set({ warned: true });
    // The time left after the warning mark, in whole minutes and at least 1: limits of 125,000 and
    // 5000 ms give 2.
    return [this.parts.brain.limitWarning(Math.max(1, Math.round((maxMs - warnMs) / 60_000)))];
  }

  /** The listener's next words; nothing when the call ends instead. */
  private async hear(): Promise<string | undefined> {
    const { stillThereMs, wrapUpMs } = this.limits;
    // Silence has two stages: after stillThereMs a host asks whether anyone is there, and after
    // wrapUpMs more the call ends. Queued words go first, so what was typed or said over a host is
    // taken before the microphone opens again.
    let wasAsked = false;
    this.waitingSince = Date.now();
    while (this.live && !this.isTimeUp) {
      const next = this.queued.shift();
      if (next) return next;
      const patience = this.state.mic === 'on' ? 1 : typingPatience;
      const limitMs = (wasAsked ? wrapUpMs : stillThereMs) * patience;
      const leftMs = this.waitingSince + limitMs - Date.now();
      if (leftMs > 50) {
        const words = await this.listen(leftMs);
        if (words) return words;
      } else if (wasAsked) await this.end('silence');
      else {
        wasAsked = true;
        await this.speak([this.parts.brain.stillThere()]);
        this.waitingSince = Date.now();
      }
    }
    return undefined;
  }

  /** Waits for words so long at most. Without a microphone they come by `type`, into the queue. */
  private async listen(maxMs: number): Promise<string> {
    const signal = this.begin();
    this.set({ ...silent, status: 'listening', partial: undefined });
    if (this.state.mic !== 'on') {
      // This sleep is the whole wait: type() or unmuting aborts the signal, and hear() then looks
      // at the queue and the microphone again.
      await sleep(maxMs, signal);
      return '';
    }
    const next = Date.now() + listenGapMs;
    let heardSomething = false;
    const onPartial = (partial: string) => {
      if (signal.aborted || !partial.trim()) return;
      heardSomething = true;
      this.set({ partial });
    };
    try {
      const words = (await this.listens.listen({ maxMs, onPartial })).trim();
      // Whatever aborted this step, such as muting, typing or the end of the call, has already
      // decided what comes next, so late words are dropped.
      if (signal.aborted) return '';
      // A voice without words still tells that somebody is there.
      if (heardSomething) this.waitingSince = Date.now();
      if (!words) await sleep(next - Date.now(), signal);
      return words;
    } catch (error) {
      // An ordinary failure pauses before the next try. When giveUpEars() takes the microphone
      // away there is nothing to retry, so hear() goes straight on to the typing wait.
      if (!signal.aborted && !this.giveUpEars(error)) await sleep(failureGapMs, signal);
      return '';
    } finally {
      if (!signal.aborted) this.set({ partial: undefined });
    }
  }

  /** Whether there is no use in listening again: the listener types from now on. */
  private giveUpEars(error: unknown): boolean {
    if (error instanceof MicBlocked) this.set({ mic: 'blocked', notice: micOff });
    else if (error instanceof NoSpeech) this.set({ mic: 'none', notice: error.note ?? typeHere });
    else return false;
    this.waitingSince = Date.now();
    return true;
  }

  private async think(said: string): Promise<CallReply | undefined> {
    const signal = this.begin();
    const { brain } = this.parts;
    this.set({ ...silent, status: 'thinking', notice: undefined, live: newActivity() });
    const follow = (change: (live: LiveActivity) => LiveActivity) => {
      const { live } = this.state;
      if (live && !signal.aborted) this.set({ live: change(live) });
    };
    let interim: { text: string; spoken: Promise<void> } | undefined;
    try {
      const answer = brain.reply(said, this.state.lines, {
        signal,
        activity: (event) => follow((live) => applyActivity(live, event)),
        onLoading: (loading) =>
          follow((live) => (live.text || live.reasoning ? live : { ...live, loading })),
        onInterim: (words) => {
          const text = words.trim();
          // Only the first interim text is spoken, while the brain works on. Its promise is kept
          // so that the reply can wait until it has been said.
          if (text && !interim && !signal.aborted)
            interim = { text, spoken: this.say([{ hostId: brain.lead.id, text }], signal) };
        },
      });
      const reply = await abortable(answer, signal);
      await interim?.spoken;
      if (signal.aborted) return undefined;
      // If a line opens with the words already said, they are cut off; a line with nothing left is
      // dropped.
      const lines = reply.lines.map((line) => withoutStart(line, interim?.text));
      return { ...reply, lines: lines.filter(({ text }) => text) };
    } catch (error) {
      if (signal.aborted) return undefined;
      return {
        lines: [{ hostId: brain.lead.id, text: noAnswerLine }],
        notice: noAnswerNotice(error),
      };
    } finally {
      if (this.live) this.set({ live: undefined });
    }
  }

  private async speak(lines: readonly HostLine[], options?: SpeakOptions): Promise<void> {
    if (lines.length === 0 || !this.live) return;
    const signal = this.begin();
    this.set({ status: 'speaking' });
    // Started before the speech so that the listener can break in from the first word. Afterwards
    // settleCutIn() closes that ear or waits for the interrupting words.
    const settleCutIn = this.hearCutIn();
    await this.say(lines, signal, options);
    await settleCutIn();
  }

  private async say(
    lines: readonly HostLine[],
    signal: AbortSignal,
    { onFirst, question }: SpeakOptions = {},
  ): Promise<void> {
    let isFirst = true;
    const onLine = ({ hostId, text }: HostLine) => {
      if (isFirst) onFirst?.();
      isFirst = false;
      this.spokenNow = text;
      this.add({ who: 'host', hostId, text });
      this.set({ speakingHostId: hostId, caption: text });
    };
    const onHeard = ({ text }: HostLine, rest: string) => {
      if (text !== question?.line || !questionEnd.test(rest)) return;
      // Later pieces of the same line match too, down to an empty rest; `??=` keeps questionHeard
      // to one call per speech.
      this.questionNoted ??= this.parts.questionHeard(question).catch(() => {});
    };
    this.questionNoted = undefined;
    await this.parts.mouth.say(lines, { signal, onLine, onHeard }).catch(() => {});
    this.spokenNow = '';
    this.set(silent);
  }

  /** Listens beside a host. The returned function ends that, or waits for the words of who cut in. */
  private hearCutIn(): () => Promise<void> {
    if (!this.parts.ears.overlap || this.state.mic !== 'on') return async () => {};
    const over = new AbortController();
    let isCutIn = false;
    const cutIn = () => {
      if (isCutIn || over.signal.aborted || !this.live) return;
      isCutIn = true;
      this.cutShort();
      this.set({ ...silent, status: 'listening' });
    };
    const isEcho = (words: string) => !isCutIn && soundsLikeEcho(words, this.spokenNow);
    const onPartial = (partial: string) => {
      // A partial needs two words to cut in: "wait" is not enough, "wait, another" is.
      if (isEcho(partial) || (!isCutIn && !/\S\s+\S/.test(partial))) return;
      cutIn();
      if (isCutIn && this.live) this.set({ partial });
    };
    const listenOn = async () => {
      // Some ears end by themselves after a while, or with every sentence of the host.
      while (!over.signal.aborted && !isCutIn) {
        const next = Date.now() + listenGapMs;
        const request = { maxMs: overHostMs, overHost: true, onVoice: cutIn, onPartial };
        const words = (await this.listens.listen(request)).trim();
        // Final words need no second word, so a short "stop" that is not an echo cuts in here.
        if (words && !isEcho(words)) {
          cutIn();
          if (isCutIn && this.live) this.queued.unshift(words);
        } else if (!isCutIn) await sleep(next - Date.now(), over.signal);
      }
    };
    const listening = listenOn().catch((error) => {
      // An error before a cut-in is ignored so that the host can finish; if it lasts, the next
      // listen() meets it.
      if (isCutIn && this.live) this.giveUpEars(error);
    });
    return async () => {
      // Without a cut-in the ear is closed, since nobody is talking into it. With one it stays
      // open until the listener's words are complete.
      if (!isCutIn) {
        over.abort();
        this.listens.drop();
      }
      await listening;
    };
  }

  private end(reason: EndReason): Promise<void> {
    // Aborting first stops the loop and new steps at once. The first reason given wins, as later
    // calls get the same promise; finish() runs a moment later, when `ending` is already set.
    this.life.abort();
    this.ending ??= Promise.resolve().then(() => this.finish(reason));
    return this.ending;
  }

  /** The one way out: whatever ended the call, the microphone closes and the music comes back. */
  private async finish(endedReason: EndReason): Promise<void> {
    const { brain, mouth, music } = this.parts;
    this.step.abort();
    this.listens.close();
    mouth.stop();
    for (const timer of this.timers) clearTimeout(timer);
    this.set({ ...silent, status: 'ending', endedReason, partial: undefined, live: undefined });

    const { signal } = this.lastWords;
    // There is no parting line for a call that was not picked up or that leave() ended.
    if (this.state.startedAt !== undefined && !signal.aborted) {
      const { wrapUp, limit, signOff } = brain;
      const parting = { silence: wrapUp, limit, you: signOff, goodbye: signOff }[endedReason]();
      // A parting line that hangs is given up after 7 seconds, so the music still returns;
      // mouth.stop() then silences what is left of it.
      await Promise.race([this.say([parting], signal), sleep(lastWordsMs, signal)]);
      mouth.stop();
    }
    const musicIsBack = await music.resume().catch(() => false);
    this.set({ ...silent, status: 'ended', endedAt: Date.now(), musicIsBack });
  }
}

/** A line without the sentence that was said before it. */
function withoutStart(line: HostLine, start = ''): HostLine {
  // The start is cut only where it ends a sentence or is the full line: "One moment." leaves "It
  // will rain.", while an unfinished "One" stays in place.
  const isWhole = line.text === start || /[.!?…]["”]?$/.test(start);
  return start && isWhole && line.text.startsWith(start)
    ? { ...line, text: line.text.slice(start.length).trim() }
    : line;
}
