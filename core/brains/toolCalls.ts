import { parseJson } from '@/core/text';
import type { Thought, ToolArgs, ToolCall } from './types';

/** Replies may name more; a turn that runs more than these at once is a model gone astray. */
const maxCalls = 8;

let counter = 0;

const newToolCallId = () => `call_${Date.now().toString(36)}_${(counter++).toString(36)}`;

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The arguments of a tool call, from an object or its JSON text; nonsense gives none. */
export function parseToolArgs(value: unknown): ToolArgs {
  if (isObject(value)) return value;
  const parsed = typeof value === 'string' ? parseJson<unknown>(value) : undefined;
  return isObject(parsed) ? parsed : {};
}

/** A tool call as a provider reports it. */
export interface ReportedCall {
  id?: string;
  name?: string;
  args?: unknown;
  arguments?: unknown;
}

/** The calls with the ids that the provider's protocol needs back. */
export function readToolCalls(calls: readonly ReportedCall[] = []): ToolCall[] {
  return calls
    .flatMap(({ id, name, ...call }) =>
      name
        ? [{ id: id || newToolCallId(), name, args: parseToolArgs(call.args ?? call.arguments) }]
        : [],
    )
    .slice(0, maxCalls);
}

/** What a reply tells of its reasoning; nothing when it tells nothing. */
export function readThought(reply: {
  reasoning?: string;
  reasoningTokens?: number;
  thoughtMs?: number;
}): Thought | undefined {
  const { reasoning, reasoningTokens, thoughtMs } = reply;
  if (!reasoning && !reasoningTokens && !thoughtMs) return undefined;
  return { text: reasoning ?? '', ...(thoughtMs !== undefined && { ms: thoughtMs }) };
}

const refusals =
  /tool|function[ _]call|functions? (?:is|are) not supported|does not support (?:tools|functions)/i;

/** Whether an error of a request with tools says that this brain takes none. */
export function refusesTools(message: string): boolean {
  return refusals.test(message);
}
