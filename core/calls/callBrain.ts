/*
 * Runs the hosts' side of a call or chat. `openCall` gathers hosts, brain and listener's name into
 * a `CallBrain`, and each `reply` first lets `beforeBrain` act on the words. Then either `ask`
 * runs an agent turn or `scriptedAnswer` goes through the rules, and the outcome of any action is
 * added as a line of its own. The instance carries state from turn to turn: the tools' memory, the
 * reply count and how long a stranger's words still matter. Replies must therefore run one at a
 * time, on a transcript that already ends with the new words.
 */
import { latestActions, runAgentTurn, toolTurnOutcome } from '@/core/agent';
import { hostBrainFor, lookupContext, stationHosts, warmUpBrain } from '@/core/brains';
import { type Brain, getProfile, getSettings, type Host, type Station } from '@/core/db';
import { withFallback } from '@/core/flow';
import { learnFromWords, memoryAnswer } from '@/core/memory';
import { focusWords } from '@/core/music';
import { dropEchoes, nameAskedSong } from '@/core/radio';
import { answerQuestion, asksForWeather, weatherAnswer } from '@/core/research';
import { hourMs, minuteMs } from '@/core/text';
import { beforeBrain, type CallPrep } from './beforeBrain';
import { callPrompt, listenerKnowledge, promptReach } from './callPrompt';
import { ContextLoader, contextPatienceMs } from './context';
import {
  type FixedLine,
  fixedLine,
  limitWarning,
  noAnswerLine,
  noAnswerNotice,
  smallTalk,
} from './fixedLines';
import { isModelLoaded } from './modelLoaded';
import { type CallMode, callPersona } from './persona';
import { replyLines } from './replyText';
import type { CallDeps, CallLine, CallReply, ReplyOptions } from './types';

type AgentAnswer = Pick<
  Awaited<ReturnType<typeof runAgentTurn>>,
  'text' | 'effects' | 'thought' | 'seenOutside'
>;

const cannotHelp =
  "Sorry, I can't help with that one while my AI brain is off. I can play a song for you, or write a note down. Set up an AI brain in Settings for the full call.";

/** A reply has been said by then. */
const spokenWithinMs = 2 * minuteMs;

/** Wakes the brain that a call to this station would reach. */
export async function warmCallBrain(station: Station): Promise<void> {
  const found = await hostBrainFor(station);
  if (found) await warmUpBrain(found.brain);
}

/** Opens a call or a chat with a station's hosts. */
export async function openCall(
  station: Station,
  mode: CallMode,
  deps: CallDeps,
): Promise<CallBrain> {
  // These don't depend on each other, so the call opens as soon as the slowest is done.
  const [hosts, found, profile] = await Promise.all([
    stationHosts(station),
    hostBrainFor(station),
    getProfile(),
  ]);
  // The first host leads: scripted lines and outcomes are in this host's voice.
  const [lead] = hosts;
  if (!lead) throw new Error('This station has no hosts yet. Add a host in the station settings.');
  // Blank names count as missing; the persona then says "the listener".
  const name = profile.callMe.trim() || profile.name.trim() || undefined;
  const call = new CallBrain({ station, mode, deps, hosts, lead, brain: found?.brain, name });
  // Not awaited, so a slow model doesn't delay the opening.
  void call.warm();
  return call;
}

interface CallParts {
  station: Station;
  mode: CallMode;
  deps: CallDeps;
  hosts: Host[];
  lead: Host;
  /** Missing: nobody but the rules answers. */
  brain?: Brain;
  /** The listener's. */
  name?: string;
}

/** The hosts' side of one conversation. It answers one utterance after the other. */
export class CallBrain {
  private replies = 0;
  private readonly context: ContextLoader;
  /**
   * Actions created before this time are left out of the prompt.
   */
  private readonly since: number;
  /** The tools' own memory of the conversation. */
  private readonly keep: string[] = [];
  private readonly last = {};
  /** When a host last told what a stranger wrote: it stands in the prompt for a while. */
  private outsideUntil = Number.NEGATIVE_INFINITY;

  constructor(private readonly parts: CallParts) {
    this.context = new ContextLoader(parts.station, parts.deps.nowPlaying);
    // A call reaches back one minute before it opened, a chat two hours.
    this.since = Date.now() - (parts.mode === 'voice' ? minuteMs : 2 * hourMs);
  }

  get hosts(): readonly Host[] {
    return this.parts.hosts;
  }

  get lead(): Host {
    return this.parts.lead;
  }

  get brain(): Brain | undefined {
    return this.parts.brain;
  }

  get listenerName(): string | undefined {
    return this.parts.name;
  }

  async warm(): Promise<void> {
    // A failed warm-up is ignored here; if the brain really is down, the reply itself reports it.
    if (this.brain) await warmUpBrain(this.brain).catch(() => {});
  }

  greeting = () => this.say(this.brain ? 'greeting' : 'scriptedGreeting');
  stillThere = () => this.say('stillThere');
  wrapUp = () => this.say('wrapUp');
  signOff = () => this.say('signOff');
  limit = () => this.say('limit');
  limitWarning = (minutes: number) => this.line(limitWarning(minutes));

  /** Answers the last line of the transcript. */
  async reply(
    said: string,
    transcript: readonly CallLine[],
    options: ReplyOptions = {},
  ): Promise<CallReply> {
    const { station, mode, deps, lead, hosts } = this.parts;
    const { signal } = options;
    // Counts failed and scripted replies too; `facts` uses it to pace invitations to the co-host.
    this.replies++;
    const hasBrain = this.brain !== undefined;
    const prep = await beforeBrain(said, { station, mode, deps, hasBrain, signal });
    // The listener may have hung up during the preparation; no brain should start then.
    signal?.throwIfAborted();

    const reply: CallReply = { lines: [] };
    let answer: AgentAnswer | undefined;
    if (this.brain) {
      try {
        answer = await this.ask(this.brain, said, transcript, prep, options);
        reply.lines = replyLines(answer.text, lead, hosts);
        // No words are fine if a tool did something, since its outcome brings a line. With
        // neither, the throw lands in the catch below and gets the same fallback as a failed
        // request.
        if (reply.lines.length === 0 && answer.effects.length === 0) {
          throw new Error('The brain gave an empty answer');
        }
      } catch (error) {
        // A cancelled reply must reach the caller as an error, not as an apology.
        if (signal?.aborted) throw error;
        reply.notice = noAnswerNotice(error);
        // What `beforeBrain` already did is still told. Otherwise a call gets a spoken apology,
        // and a chat an empty line that is filtered out below.
        const instead = prep.scripted.join(' ') || (mode === 'voice' ? noAnswerLine : '');
        reply.lines = [this.line(instead)];
      }
    } else {
      reply.lines = [this.line(await this.scriptedAnswer(said, prep, signal))];
    }

    const effects = answer?.effects ?? [];
    // `prep.action` comes from the rules and `effects` from a brain, so at most one of them has
    // something. If the outcome can't be worked out, the reply keeps the lines it has.
    const outcome = prep.action ?? (await toolTurnOutcome(effects).catch(() => undefined));
    if (outcome?.line) {
      // The host's own lines pass through `dropEchoes` first, so that the outcome isn't told
      // twice.
      reply.lines = [...dropEchoes(reply.lines, outcome), this.line(outcome.line)];
    }
    reply.lines = reply.lines.filter(({ text }) => text.trim());
    // An action that waits for a yes or no: its id lets the caller tie the answer to it.
    if (outcome?.kind === 'asked' && outcome.action) {
      reply.actionId = outcome.action.id;
      reply.question = outcome;
    }

    const told = effects.find((effect) => effect.kind === 'memory');
    // The rules' change counts first, then the first memory effect of the brain's tools.
    const memory = prep.memory ?? (told?.kind === 'memory' ? told.change : undefined);
    if (memory?.op === 'remembered' || memory?.op === 'updated') reply.remembered = memory.text;
    // Learns from the words only when they didn't already change the memory. It isn't awaited.
    if (!memory) void learnFromWords(said, 'call', { stationId: station.id });

    if (answer?.thought) reply.thought = answer.thought;
    if (answer?.seenOutside) reply.outside = true;
    if (prep.focus?.did === 'offered') {
      reply.offer = { id: prep.focus.offerId, what: focusWords(prep.focus) };
    }
    return reply;
  }

  private line = (text: string) => ({ hostId: this.lead.id, text });

  private say = (line: FixedLine) =>
    this.line(fixedLine(line, { name: this.listenerName, station: this.parts.station.name }));

  private async ask(
    brain: Brain,
    said: string,
    transcript: readonly CallLine[],
    prep: CallPrep,
    options: ReplyOptions,
  ): Promise<AgentAnswer> {
    const { station, mode, deps, lead, hosts, name } = this.parts;
    // `more` is spread late in the turn's options, but before `keep`, `last` and `seenOutside`,
    // which therefore can't be overridden.
    const { signal, onLookup, onLoading, ...more } = options;
    // Runs beside the turn, just to tell the listener about a wait. Only a clear `false` counts;
    // an unknown state shows nothing.
    void isModelLoaded(brain, { signal }).then((isLoaded) => {
      if (isLoaded !== false || signal?.aborted) return;
      void this.warm();
      onLoading?.(`Loading ${brain.model || brain.name}…`);
    });

    const heard = transcript.filter(({ who }) => who === 'you').map(({ text }) => text);
    // One promise serves both the prompt and the lookups, so they work from the same packet.
    const context = this.context.get();
    // `heard` drops the last listener line, which is `said`, keeps up to eight before it and puts
    // `said` back at the end. With 12 lines that is 4 to 11, then the current one. `music` is left
    // out when a focus request was already handled. `seenOutside` starts true while a stranger's
    // words may still stand in the prompt, so that they don't pass for the listener's wishes.
    const turn = await runAgentTurn({
      turn: mode === 'voice' ? 'call' : 'chat',
      brain,
      system: callPersona(mode, station, lead, name ?? 'the listener', hosts[1]),
      user: this.facts(said, transcript, prep, context),
      said,
      heard: [...heard.slice(0, -1).slice(-8), said].join('\n'),
      ctx: Promise.all([getSettings(), context]).then(([settings, known]) =>
        lookupContext(settings, known?.packet ?? {}, lead, 'call-in'),
      ),
      music: prep.focus ? undefined : deps.music,
      maxSteps: 4,
      maxCalls: 5,
      maxTokens: mode === 'voice' ? 260 : 380,
      signal,
      onLookup,
      ...more,
      keep: this.keep,
      last: this.last,
      seenOutside:
        this.outsideUntil >= promptReach(transcript) || transcript.some(({ outside }) => outside),
    });
    // Set after the turn, since the answer that repeats the stranger's words is yet to be spoken.
    if (turn.seenOutside) this.outsideUntil = Date.now() + spokenWithinMs;
    return turn;
  }

  private async facts(
    said: string,
    transcript: readonly CallLine[],
    prep: CallPrep,
    loading: ReturnType<ContextLoader['get']>,
  ): Promise<string> {
    const { mode, deps, hosts, name } = this.parts;
    const heard = transcript.filter(({ who }) => who === 'you').map(({ text }) => text);
    // Loaded side by side. Recent actions are optional: an error or too long a wait gives an empty
    // list.
    const [context, knowledge, latest] = await Promise.all([
      loading,
      listenerKnowledge(said, heard.slice(-3).join(' ')),
      withFallback(
        latestActions(8).catch(() => []),
        contextPatienceMs,
        [],
      ),
    ]);
    // Actions go in oldest first, like the conversation. The co-host is invited on replies 2, 6,
    // 10 and so on.
    return callPrompt({
      ...knowledge,
      mode,
      said,
      transcript,
      hosts,
      name,
      context,
      prep,
      now: Date.now(),
      playing: deps.nowPlaying(),
      offered: latest
        .filter(({ createdAt }) => createdAt >= this.since)
        .sort((a, b) => a.createdAt - b.createdAt),
      invitesCoHost: this.replies % 4 === 2,
    });
  }

  /**
   * Tries the sources in order and stops at the first answer: what was just done, the song
   * playing, the weather, the day's packet, the memory, small talk. `cannotHelp` is the last
   * resort, so the result is empty only after an action.
   */
  private async scriptedAnswer(
    said: string,
    prep: CallPrep,
    signal?: AbortSignal,
  ): Promise<string> {
    if (prep.scripted.length > 0) return prep.scripted.join(' ');
    // The app says the outcome itself.
    if (prep.action) return '';
    const song = nameAskedSong(said, { songBefore: this.parts.deps.nowPlaying() });
    if (song) return song;
    const packet = (await this.context.get())?.packet;
    if (packet?.weather && asksForWeather(said)) {
      return `Right now ${weatherAnswer(said, packet.weather)}`;
    }
    if (packet) {
      const { hosts } = this.parts;
      // Three seconds at most for the lookup, as the listener is waiting.
      const deadline = Date.now() + 3_000;
      const question = { said, packet, hosts, settings: await getSettings(), deadline, signal };
      // Passes no brains, and a failure counts as nothing found, so the memory still gets its
      // turn.
      const found = await answerQuestion({ ...question, brains: new Map() }).catch(() => undefined);
      if (found?.found) return found.answer;
    }
    const remembered = await memoryAnswer(said).catch(() => undefined);
    return remembered?.answer ?? smallTalk(said, this.listenerName) ?? cannotHelp;
  }
}
