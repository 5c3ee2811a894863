import { isListenerTurn, type Tool, type ToolEnv, type ToolSource } from '../types';
import { builtinTools } from './builtin';

const sources = new Map<string, ToolSource>([
  ['builtin', { id: 'builtin', tools: () => builtinTools }],
]);

/** Adds a provider of tools, or replaces the one of the same id. */
export function registerToolSource(source: ToolSource): void {
  sources.set(source.id, source);
}

const toolName = /^[a-z][a-z0-9_]{1,63}$/;

/** The tools that exist for a turn, whether they can be used now or not. */
export async function listTools(env: ToolEnv): Promise<{ tool: Tool; source: string }[]> {
  const listed = new Map<string, { tool: Tool; source: string }>();
  for (const { id, tools } of sources.values()) {
    let found: readonly Tool[] = [];
    try {
      found = await tools(env);
    } catch (error) {
      console.warn(`[tembrel] tools of ${id}`, error);
    }
    for (const tool of found) {
      const fits = !tool.firstStepOnly || isListenerTurn(env.turn);
      if (fits && toolName.test(tool.name) && !listed.has(tool.name)) {
        listed.set(tool.name, { tool, source: id });
      }
    }
  }
  return [...listed.values()];
}
