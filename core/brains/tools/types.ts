import type { Brain, ConnectionSettings, ListenerProfile, Place } from '@/core/db';
import type { ReplyActivity } from '@/core/server';
import type { Thought, ToolArgs, ToolSpec } from '../types';

/** A headline as lookups need it: what finds the article behind it. */
export interface LookupHeadline {
  id: string;
  title: string;
  url?: string;
}

export interface LookupContext {
  connections: ConnectionSettings;
  place?: Place;
  units: ListenerProfile['units'];
  headlines: LookupHeadline[];
  /** The name of the host who asks. */
  host?: string;
  /** Why the lookups run, such as "call-in" or "research". */
  purpose: string;
}

export interface LookupResult {
  ok: boolean;
  /** What the brain reads. */
  content: string;
  /** One short line for the lookup log and the sources of an answer. */
  what: string;
  /** The content holds what a stranger wrote, which may look like an order. */
  outside?: boolean;
}

/** What a running tool knows of the turn it runs in. */
export interface AgentTurn {
  /** Counted from 1. */
  step: number;
  /** The brain has read a tool's result in this turn: its words may not be the listener's any more. */
  seenResults: boolean;
  /** Among what it has read is a stranger's text. */
  seenOutside: boolean;
  /** Makes deferred tools available. */
  load: (names: readonly string[]) => void;
}

export interface KitEntry {
  spec: ToolSpec;
  run: (args: ToolArgs, turn: AgentTurn) => Promise<LookupResult>;
  /** Offered only after it was loaded. */
  deferred?: boolean;
  /** Loads others; its calls do not count. */
  discovery?: boolean;
  /** May run only as the very first thing of a turn. */
  firstStepOnly?: boolean;
}

export interface AgentCall extends LookupResult {
  name: string;
  args: ToolArgs;
}

export interface AgentOptions {
  brain: Brain;
  system: string;
  user: string;
  /** Names of lookups; used when there is no kit. */
  tools?: readonly string[];
  kit?: readonly KitEntry[];
  ctx: LookupContext;
  maxSteps: number;
  maxCalls: number;
  /** Milliseconds since the epoch. */
  deadline?: number;
  signal?: AbortSignal;
  answer?: 'text' | 'json';
  maxTokens?: number;
  onLookup?: (name: string, args: ToolArgs) => void;
  /** Gets what a brain says beside its tool calls. */
  onInterim?: (text: string) => void;
  /** Whether the run may end with what its last calls did; `oks` tells which succeeded. */
  stopAfter?: (names: string[], text: string, oks: boolean[]) => boolean;
  activity?: (event: ReplyActivity) => void;
  /** Tool results were read before this run, and a stranger's text among them. */
  seenAlready?: boolean;
  seenOutside?: boolean;
}

export interface AgentResult {
  text: string;
  /** Of runs with a JSON answer. */
  json?: unknown;
  calls: AgentCall[];
  steps: number;
  mode: 'native' | 'json';
  ms: number;
  thought?: Thought;
}
