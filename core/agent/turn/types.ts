import type { AgentCall, LookupContext, Thought, ToolArgs } from '@/core/brains';
import type { Brain } from '@/core/db';
import type { MusicHooks } from '@/core/radio';
import type { ReplyActivity } from '@/core/server';
import type { ToolBox, ToolEffect, ToolSpecPlan, TurnKind } from '../types';

export interface AgentTurnRequest {
  turn: TurnKind;
  brain: Brain;
  /** Who the host is, and how they talk. */
  system: string;
  /** The facts, the conversation so far and the words to answer. While they come, the turn sees to its tools. */
  user: string | Promise<string>;
  /** The listener's words, or the text of the AI app's note. */
  said: string;
  /** What the listener said lately, one utterance a line, ending with `said`; `said` alone by default. */
  heard?: string;
  ctx: LookupContext | Promise<LookupContext>;
  music?: MusicHooks;
  /** Requests to the brain, tool calls, and tokens of each reply. */
  maxSteps: number;
  maxCalls: number;
  maxTokens: number;
  /** Milliseconds since the epoch. */
  deadline?: number;
  signal?: AbortSignal;
  onLookup?: (name: string, args: ToolArgs) => void;
  activity?: (event: ReplyActivity) => void;
  /** Gets what the brain says beside its tool calls. */
  onInterim?: (text: string) => void;
  /** Belongs to the conversation: the tools its earlier turns loaded. The turn adds to it. */
  keep?: string[];
  /** What the host read aloud from a stranger's text still stands in `user`. */
  seenOutside?: boolean;
  /** Belongs to the conversation: what its last turn could do. The turn writes it anew. */
  last?: { offered?: string[] };
}

export interface AgentTurnResult {
  text: string;
  thought?: Thought;
  effects: ToolEffect[];
  calls: AgentCall[];
  box: ToolBox;
  plan: ToolSpecPlan;
  /** The brain has read a stranger's text in this turn, and may have said some of it. */
  seenOutside: boolean;
}
