import { runLimited } from '@/core/flow';
import type { ReplyActivity } from '@/core/server';
import { AgentTimeout } from '../errors';
import { brainsPorts } from '../ports';
import { parseJsonLoose } from '../replyText';
import { isObject } from '../toolCalls';
import type { AskOptions, Thought, ToolArgs, ToolCall, ToolSpec } from '../types';
import { parseAgentReply } from './jsonReply';
import { lookupSpecs } from './lookupSpecs';
import { errorContent } from './toolText';
import type { AgentCall, AgentOptions, AgentResult, AgentTurn, KitEntry } from './types';

/** A brain is given this much less than the time left, so that its failure comes in time. */
const reserveMs = 500;
const shortestCallMs = 2_000;
/** With less time than this a step could not be followed by another. */
const lastStepMs = 6_000;
const noStepMs = 2_500;
const defaultMaxTokens = 700;
const callsAtOnce = 3;

export function timeLeft({ deadline }: Pick<AgentOptions, 'deadline'>): number {
  return deadline === undefined ? Number.POSITIVE_INFINITY : deadline - Date.now();
}

/** The options of one call to a brain within a run's time. */
export function withTimeLimit(
  options: AgentOptions,
  activity: ((event: ReplyActivity) => void) | undefined = options.activity,
): AskOptions {
  const left = timeLeft(options);
  const timeoutMs = Number.isFinite(left) ? Math.max(shortestCallMs, left - reserveMs) : 0;
  return { signal: options.signal, timeoutMs, activity };
}

/** Whether a brain may open a link: it must have read it, not made it up. */
export function linkAllowed(
  url: unknown,
  { user, system }: Pick<AgentOptions, 'user' | 'system'>,
  calls: readonly Pick<AgentCall, 'content'>[],
): boolean {
  const link = typeof url === 'string' ? url.trim() : '';
  if (!/^https?:\/\/\S+$/i.test(link)) return false;
  const read = [user, system, ...calls.map((call) => call.content)];
  return read.some((text) => text.includes(link.replace(/\/$/, '')));
}

/**
 * What the two loops share: the tools, the calls made so far and the rules a call must pass.
 * A run that changes from native calls to JSON keeps its calls, so that nothing is done twice.
 */
export class AgentRun {
  readonly calls: AgentCall[] = [];
  /** A brain's reasoning over the steps. */
  readonly thoughts: Thought[] = [];
  step = 1;
  /** The brain has read a tool's result; a stranger's text. */
  seenResults: boolean;
  seenOutside: boolean;
  private readonly startedAt = Date.now();
  private readonly loaded = new Set<string>();
  private countedCalls = 0;

  constructor(readonly options: AgentOptions) {
    this.seenResults = options.seenAlready ?? false;
    this.seenOutside = options.seenOutside ?? false;
  }

  get toolNames(): string[] {
    const { kit, tools = [] } = this.options;
    return kit ? kit.map((entry) => entry.spec.name) : [...tools];
  }

  /** The specs the brain is shown now. */
  get offeredSpecs(): ToolSpec[] {
    const { kit, tools = [] } = this.options;
    if (!kit) return tools.flatMap((name) => lookupSpecs[name] ?? []);
    return kit
      .filter((entry) => !entry.deferred || this.loaded.has(entry.spec.name))
      .map((entry) => entry.spec);
  }

  get maxTokens(): number {
    return this.options.maxTokens ?? defaultMaxTokens;
  }

  /** Whether this step must be the one that answers; fails when there is no time for any. */
  isLastStep(): boolean {
    const { maxSteps, maxCalls } = this.options;
    const left = timeLeft(this.options);
    if (left < noStepMs) throw new AgentTimeout();
    return this.step >= maxSteps || this.countedCalls >= maxCalls || left < lastStepMs;
  }

  /** Runs all calls of one step and resolves to what the brain reads of each. */
  async callAll(
    calls: readonly Pick<ToolCall, 'name' | 'args'>[],
  ): Promise<{ ok: boolean; content: string }[]> {
    // They were written together: none of them knows what another found.
    const turn: AgentTurn = {
      step: this.step,
      seenResults: this.seenResults,
      seenOutside: this.seenOutside,
      load: (names) => {
        for (const loaded of names) this.loaded.add(loaded);
      },
    };
    const results = await Promise.all(
      runLimited(calls, callsAtOnce, ({ name, args }) => this.call(name, args, turn)),
    );
    this.seenResults ||= calls.some(({ name }) => !this.entry(name)?.discovery);
    this.seenOutside ||= this.calls.some(({ outside }) => outside);
    return results;
  }

  /** The run's result from the brain's last words, which may still be in the JSON form. */
  finish(mode: AgentResult['mode'], reply: unknown): AgentResult {
    const thought = joinThoughts(this.thoughts);
    return {
      ...(this.options.answer === 'json'
        ? jsonAnswer(reply)
        : { text: textAnswer(reply, this.seenOutside) }),
      calls: this.calls,
      steps: this.step,
      mode,
      ms: Date.now() - this.startedAt,
      ...(thought && { thought }),
    };
  }

  private entry(name: string): KitEntry | undefined {
    return this.options.kit?.find((entry) => entry.spec.name === name);
  }

  private async call(name: string, args: ToolArgs, turn: AgentTurn): Promise<AgentCall> {
    const { ctx, signal, onLookup } = this.options;
    signal?.throwIfAborted();
    const refusal = this.refusal(name, args, turn);
    if (refusal) return { name, args, ok: false, content: errorContent(refusal), what: name };
    const entry = this.entry(name);
    if (!entry?.discovery) {
      this.countedCalls++;
      onLookup?.(name, args);
    }
    if (entry?.deferred) this.loaded.add(name);
    const result = entry
      ? await entry.run(args, turn)
      : await brainsPorts.runLookup(name, args, ctx, signal);
    const call = { name, args, ...result };
    this.calls.push(call);
    return call;
  }

  private refusal(
    name: string,
    args: ToolArgs,
    { step, seenResults }: AgentTurn,
  ): string | undefined {
    const { options, calls } = this;
    const entry = this.entry(name);
    if (!entry?.discovery && this.countedCalls >= options.maxCalls) {
      return 'No more tools for this turn: answer with what you have.';
    }
    if (!this.toolNames.includes(name)) {
      const canLoad = options.kit?.some((tool) => tool.discovery);
      const hint = canLoad ? ' Load your other tools with find_tools.' : '';
      return `${name} is not one of your tools.${hint}`;
    }
    if (name === 'open_link' && !linkAllowed(args.url, options, calls)) {
      return 'Only links that appear in the items or in what you looked up can be opened. Copy the link exactly.';
    }
    if (entry?.firstStepOnly && (step > 1 || seenResults)) {
      return `${name} only works as the very first thing in a turn, right after the listener spoke. Nothing was done.`;
    }
    return undefined;
  }
}

/** The reasoning of several replies as one. */
export function joinThoughts(thoughts: readonly Thought[]): Thought | undefined {
  if (thoughts.length === 0) return undefined;
  const text = thoughts.flatMap((thought) => thought.text || []).join('\n\n');
  const ms = thoughts.reduce((sum, thought) => sum + (thought.ms ?? 0), 0);
  return { text, ...(ms > 0 && { ms }) };
}

function jsonAnswer(reply: unknown): Pick<AgentResult, 'text' | 'json'> {
  const value = typeof reply === 'string' ? parseJsonLoose(reply) : reply;
  const json = isObject(value) && 'done' in value ? value.done : value;
  return { text: JSON.stringify(json ?? {}), json };
}

function textAnswer(reply: unknown, quotes: boolean): string {
  if (typeof reply !== 'string') return JSON.stringify(reply ?? '');
  const value = parseJsonLoose(reply);
  const found = isObject(value) ? parseAgentReply(reply, { quotes }) : undefined;
  if (found && 'tool' in found) return '';
  if (!isObject(value) || !('done' in value)) return reply.trim();
  return typeof value.done === 'string' ? value.done : JSON.stringify(value.done);
}
