import type { OfferedTool, Tool, ToolBox, ToolSpecPlan } from '../types';

/** Small models lose their way in a longer list, and every spec costs room in the prompt. */
const budget = 6_000;
const keptAtMost = 12;

const specSize = ({ name, description, parameters }: Tool): number =>
  name.length + description.length + JSON.stringify(parameters).length;

const alwaysSent = ({ tool }: OfferedTool) =>
  tool.core || tool.firstStepOnly || tool.name === 'undo_change';

/** Decides which tools a turn sends at once; `kept` are those the conversation has loaded before. */
export function planToolSpecs({ offered }: ToolBox, kept: readonly string[] = []): ToolSpecPlan {
  const size = offered.reduce((sum, { tool }) => sum + specSize(tool), 0);
  const names = (tools: readonly OfferedTool[]) => tools.map(({ tool }) => tool.name);
  if (size <= budget) return { sent: new Set(names(offered)), deferred: [], later: new Set() };
  const later = new Set(names(offered.filter((entry) => !alwaysSent(entry))));
  const loaded = kept.slice(0, keptAtMost).filter((name) => later.has(name));
  const sent = new Set([...names(offered.filter(alwaysSent)), ...loaded]);
  return { sent, deferred: offered.filter(({ tool }) => !sent.has(tool.name)), later };
}
