import {
  type AgentTurn,
  clipToolResult,
  type KitEntry,
  type LookupResult,
  type ToolArgs,
  type ToolSpec,
} from '@/core/brains';
import { carefulCheck, errorMessage } from '@/core/text';
import {
  type OfferedTool,
  refusal,
  type Tool,
  type ToolBox,
  type ToolCallContext,
  type ToolCallRecord,
  type ToolEffect,
  type ToolResult,
  type ToolSpecPlan,
  type TurnContext,
} from '../types';
import { argText, refusals } from '../words';
import { asksFor } from './asksFor';

const also = {
  type: 'string',
  description:
    'only when the listener asked for more in this turn: the next thing you will do ("remind them the day before"); leave it out otherwise',
};

function specOf({ name, description, parameters, kind }: Tool): ToolSpec {
  if (kind === 'read') return { name, description, parameters };
  const properties = { ...parameters.properties, also };
  return { name, description, parameters: { ...parameters, properties } };
}

/** These effects are told by the app itself, word for word. */
const spokenEffects: ToolEffect['kind'][] = ['asked', 'ran', 'cancelled', 'said'];

/**
 * What a tool may do after the brain has read a stranger's text: the idea may be the stranger's. A
 * change in another account waits for a yes, and the app's own records change only when the
 * listener's words ask for it. Which thing they mean is checked by the tool, which knows it.
 */
function afterOutsideText({ tool }: OfferedTool, ctx: ToolCallContext): ToolResult | undefined {
  if (tool.kind === 'outside-write' && ctx.policy === 'auto') ctx.policy = 'ask';
  const keepsRecords = tool.kind === 'app-write' && tool.group !== 'Music';
  if (!keepsRecords || asksFor(tool, ctx.said)) return undefined;
  return refusal(refusals.notNamed, `${tool.title} (not asked for)`);
}

/** The offered tools as the tool loop runs them. Each call leaves its record and its effects. */
export function toolKit(
  box: ToolBox,
  turn: TurnContext,
  plan: ToolSpecPlan | undefined,
  records: ToolCallRecord[],
): KitEntry[] {
  const run = async (
    offered: OfferedTool,
    args: ToolArgs,
    loop: AgentTurn,
  ): Promise<LookupResult> => {
    const { tool, policy } = offered;
    const { name } = tool;
    const ctx: ToolCallContext = { ...turn, ...loop, policy };
    try {
      const refused = loop.seenOutside ? afterOutsideText(offered, ctx) : undefined;
      const result = refused ?? (await tool.run(args, ctx));
      const effects = [result.effect ?? []].flat();
      turn.effects.push(...effects);
      records.push({
        name,
        ok: result.ok,
        said: result.said,
        exact: effects.length > 0 && effects.every(({ kind }) => spokenEffects.includes(kind)),
        more: argText(args.also) !== '',
        complete: result.complete,
      });
      const content = clipToolResult(result.content);
      return {
        ok: result.ok,
        content,
        what: result.what,
        outside: isOutside(tool, result, content),
      };
    } catch (error) {
      records.push({ name, ok: false, exact: false });
      const content = clipToolResult({ error: errorMessage(error).slice(0, 200) });
      return { ok: false, content, what: `${name} (did not work)` };
    }
  };

  return box.offered.map((offered) => ({
    spec: specOf(offered.tool),
    firstStepOnly: offered.tool.firstStepOnly,
    deferred: plan !== undefined && !plan.sent.has(offered.tool.name),
    run: (args, loop) => run(offered, args, loop),
  }));
}

/** Whether the brain reads a stranger's words in a result; refusals name the items in question. */
function isOutside(tool: Tool, { ok }: ToolResult, content: string): boolean {
  if (tool.readsOutside && ok) return true;
  return (tool.kind === 'read' || !ok) && carefulCheck(content).careful;
}
