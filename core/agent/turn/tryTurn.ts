/*
 * Runs a single turn outside any conversation, with the active station and the stored settings and
 * profile. The brain's reply and the tools' effects come from runAgentTurn; the effects then
 * become the outcome, which is reported as heard before the result is returned.
 */
import { hostBrainFor, lookupContext } from '@/core/brains';
import { getProfile, getSettings, getStation } from '@/core/db';
import { type Effect, radio } from '@/core/radio';
import { fullDate } from '@/core/text';
import { questionHeard } from '../actions';
import type { TurnKind } from '../types';
import { runAgentTurn } from './agentTurn';
import { toolTurnOutcome } from './outcome';
import type { AgentTurnResult } from './types';

export interface TurnTrial {
  turn: TurnKind;
  said: string;
  heard?: string;
}

/** One turn with the first host's brain, from the browser's console: what would a host do now? */
export async function tryTurn({
  turn,
  said,
  heard = said,
}: TurnTrial): Promise<{ text: string; outcome?: Effect; calls: AgentTurnResult['calls'] }> {
  const settings = await getSettings();
  const station = await getStation(settings.activeStationId);
  // A missing station and a station without a brain both leave this falsy and end in the same
  // error.
  const found = station && (await hostBrainFor(station));
  if (!found) throw new Error('No host of this station has a brain.');
  const { host, brain } = found;
  const { callMe, name } = await getProfile();
  // At most four requests to the brain and five tool calls. No deadline, signal or `keep` is
  // passed, so no tools loaded by an earlier turn carry over.
  const { text, effects, calls } = await runAgentTurn({
    turn,
    brain,
    said,
    heard,
    system: `You are ${host.name}, a host on the radio station ${station.name}. Answer in one to three short spoken sentences.`,
    user: `NOW: ${fullDate(Date.now())}\n\n${callMe || name || 'THE LISTENER'} JUST SAID: "${said}"`,
    ctx: await lookupContext(settings, {}, host, 'call-in'),
    music: radio.musicHooks(),
    maxSteps: 4,
    maxCalls: 5,
    maxTokens: 380,
  });
  const outcome = await toolTurnOutcome(effects);
  // Called for each outcome, not just for questions; a turn that needs no words skips it.
  if (outcome) await questionHeard(outcome);
  return { text, outcome, calls };
}
