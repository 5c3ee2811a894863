/*
 * Calls a built-in tool's `run` directly with a ready context, without asking `available` first.
 * The defaults describe an offline, signed-out call with policy `auto`; whatever a test passes in
 * `more` is spread last and wins.
 */
import type { ToolCallContext, ToolResult, TurnKind } from '../types';
import { builtinTools } from './builtin';

/** Runs a tool as the first step of a turn in which these words were said. */
export async function runTool(
  name: string,
  args: object,
  said: string,
  { turn = 'call', ...more }: Partial<ToolCallContext> & { turn?: TurnKind } = {},
): Promise<Partial<ToolResult>> {
  const connections = {};
  const ctx: ToolCallContext = {
    env: {
      turn,
      online: false,
      signedIn: false,
      connections,
      ctx: { connections, units: 'metric', headlines: [], purpose: 'call-in' },
    },
    said,
    heard: said,
    startedAt: Date.now(),
    waitingIds: [],
    effects: [],
    questions: { left: 2 },
    step: 1,
    seenResults: false,
    seenOutside: false,
    load: () => {},
    policy: 'auto',
    ...more,
  };
  // An unknown name yields an empty result instead of an error.
  const tool = builtinTools.find((known) => known.name === name);
  return (await tool?.run({ ...args }, ctx)) ?? {};
}
