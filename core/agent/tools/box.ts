/*
 * Gathers what is known at the start of a turn and sorts the listed tools into those a host can
 * use and those it can't. The environment comes first: settings, lookup context and server states,
 * with the last known state standing in for a late or failed answer. The box then asks each tool
 * about that same environment and keeps the reason for a refusal.
 */
import { agentStatus, type LookupContext, lastAgentStatus } from '@/core/brains';
import { type ConnectionSettings, getSettings } from '@/core/db';
import { withFallback } from '@/core/flow';
import type { MusicHooks } from '@/core/radio';
import { serverClient } from '@/core/server';
import { getActionsStatus, lastActionsStatus } from '../actions';
import {
  type Availability,
  isListenerTurn,
  type OfferedTool,
  type OffTool,
  type Tool,
  type ToolBox,
  type ToolEnv,
  type TurnKind,
} from '../types';
import { fixTexts, unavailable } from './availability';
import { policyFix, toolPolicy } from './policy';
import { listTools } from './sources';

/** The listener waits: what the server hasn't said by then is taken as it was known before. */
export const answerPatienceMs = 1_500;

const liveStatusMaxAgeMs = 30_000;

/** The world as a turn finds it. */
export async function makeToolEnv(options: {
  turn: TurnKind;
  ctx: LookupContext | Promise<LookupContext>;
  connections?: ConnectionSettings;
  music?: MusicHooks;
}): Promise<ToolEnv> {
  const { turn, music } = options;
  const { available: online, signedIn, ready } = serverClient;
  // Other turns pass undefined, which leaves the accepted age to agentStatus.
  const maxAgeMs = isListenerTurn(turn) ? liveStatusMaxAgeMs : undefined;
  // Turns a failure and a timeout alike into undefined, so one fallback below serves both.
  const inTime = <Status>(status: Promise<Status | undefined>) =>
    withFallback(
      status.catch(() => undefined),
      answerPatienceMs,
      undefined,
    );
  // Asked together, so the two server states cost one wait of 1.5 seconds at most, not two. The
  // context has no such limit.
  const [ctx, lookups, google] = await Promise.all([
    options.ctx,
    ready ? inTime(agentStatus(false, maxAgeMs)) : undefined,
    ready ? inTime(getActionsStatus()) : undefined,
  ]);
  return {
    turn,
    online,
    signedIn,
    connections: options.connections ?? (await getSettings()).connections,
    server: ready ? (lookups ?? lastAgentStatus())?.tools : undefined,
    google: ready ? (google ?? lastActionsStatus()) : undefined,
    music,
    ctx,
  };
}

export async function toolAvailability(tool: Tool, env: ToolEnv): Promise<Availability> {
  try {
    // The await matters: without it a rejected promise would leave the function past the catch,
    // and one broken tool would fail the whole box.
    return await tool.available(env);
  } catch {
    return unavailable('unavailable', fixTexts.notWorking);
  }
}

/** What a host can do now, and what it can't and why. */
export async function buildToolBox(env: ToolEnv): Promise<ToolBox> {
  const listed = await listTools(env);
  const why = await Promise.all(
    listed.map(async ({ tool }): Promise<Availability> => {
      // The policy comes first, so a tool that is switched off is never asked whether it is
      // available.
      const isOff = toolPolicy(tool, env.connections) === 'off';
      return isOff ? unavailable('switched-off', policyFix(tool)) : toolAvailability(tool, env);
    }),
  );
  const offered: OfferedTool[] = [];
  const off: OffTool[] = [];
  for (const [i, { tool, source }] of listed.entries()) {
    // `why` was mapped from `listed`, so the same index belongs to the same tool.
    const state = why[i];
    if (state?.ok) offered.push({ tool, source, policy: toolPolicy(tool, env.connections) });
    else if (state) off.push({ tool, source, reason: state.reason, fix: state.fix });
  }
  return {
    env,
    offered,
    off,
    get: (name) => offered.find(({ tool }) => tool.name === name),
  };
}
