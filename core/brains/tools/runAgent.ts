/*
 * Chooses between native tool calls and the JSON form, and falls back to JSON when the native
 * attempt fails for lack of tool support. Both loops get the same `AgentRun`, so finished calls
 * and the step count carry over.
 */
import { ToolsUnsupportedError, TooManyToolsError } from '../errors';
import { agentMode, setAgentMode } from '../toolMode';
import { runJsonMode } from './jsonLoop';
import { runNativeTools } from './nativeLoop';
import { AgentRun } from './run';
import type { AgentOptions, AgentResult } from './types';

/** Lets a brain use tools up to an answer, in the form it understands. */
export async function runAgent(options: AgentOptions): Promise<AgentResult> {
  const run = new AgentRun(options);
  const hasTools = run.toolNames.length > 0;
  if (hasTools && (await agentMode(options.brain)) === 'json') return runJsonMode(run);
  try {
    return await runNativeTools(run);
  } catch (error) {
    if (error instanceof ToolsUnsupportedError) {
      await setAgentMode(error.brain ?? options.brain, 'json');
      return runJsonMode(run);
    }
    // Falls back for this run only: unlike above, no mode is set for the brain.
    if (error instanceof TooManyToolsError) return runJsonMode(run);
    throw error;
  }
}
