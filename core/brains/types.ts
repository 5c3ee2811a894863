import type { ReplyActivity } from '@/core/server';

/** A tool offered to a brain; `parameters` is a JSON schema of type object. */
export interface ToolSpec {
  name: string;
  description: string;
  parameters: {
    type: 'object';
    properties: Record<string, Record<string, unknown>>;
    required?: readonly string[];
    [keyword: string]: unknown;
  };
}

export type ToolArgs = Record<string, unknown>;

export interface ToolCall {
  id: string;
  name: string;
  args: ToolArgs;
}

export interface BrainMessage {
  role: 'system' | 'user' | 'assistant' | 'tool';
  content: string;
  /** The tools an assistant turn called. */
  toolCalls?: ToolCall[];
  /** The call that a tool message answers. */
  toolCallId?: string;
}

export interface BrainRequest {
  system: string;
  messages: BrainMessage[];
  /** The answer must be one JSON object. With tools the prompt asks for it. */
  json?: boolean;
  maxTokens?: number;
  /** A warm-up: the answer does not matter. */
  ping?: boolean;
  tools?: ToolSpec[];
}

/** What a brain reported of its reasoning. */
export interface Thought {
  text: string;
  ms?: number;
}

export interface ToolReply {
  text: string;
  toolCalls: ToolCall[];
  thought?: Thought;
}

export interface AskOptions {
  signal?: AbortSignal;
  /** Milliseconds; 0 for no limit. */
  timeoutMs?: number;
  activity?: (event: ReplyActivity) => void;
  /** Asks also where the runner of the model would hold back (a used-up plan). */
  force?: boolean;
  noFallback?: boolean;
}

export interface BrainTestResult {
  ok: boolean;
  latencyMs: number;
  message: string;
  /** The start of the answer. */
  sample?: string;
}
