/*
 * Lets a brain bring in tools whose specs were held back from its prompt. Names are first matched
 * exactly against the deferred tools; names left over and the stated need then serve as search
 * words for a ranking, and the union of both goes to `load`. The answer reports what was loaded,
 * what was sent already, what is unknown and what is switched off, so the brain can tell its next
 * step.
 */
import { clipToolResult, type KitEntry } from '@/core/brains';
import type { OfferedTool, OffTool, ToolSpecPlan } from '../types';
import { argText } from '../words';
import { textParameters } from './parameters';
import { rankTools } from './rankTools';

export const findToolsName = 'find_tools';

/**
 * Takes a lone string as well as an array. Entries that are not strings become blank and drop out
 * with the blank ones, before the cut to ten.
 */
const namesIn = (value: unknown): string[] =>
  (Array.isArray(value) ? value : [value])
    .map((name) => (typeof name === 'string' ? name.trim() : ''))
    .filter(Boolean)
    .slice(0, 10);

/**
 * `asks_first` appears on outside writes alone, and is true at level 3 even when the policy is
 * 'auto'.
 */
const loadedSpec = ({ tool, policy }: OfferedTool) => ({
  name: tool.name,
  description: tool.description,
  parameters: tool.parameters,
  ...(tool.kind === 'outside-write' && { asks_first: policy !== 'auto' || tool.level === 3 }),
});

/** The tool by which a brain gets the tools whose specs were held back. */
export function findToolsTool({ sent, deferred }: ToolSpecPlan, off: readonly OffTool[]): KitEntry {
  return {
    discovery: true,
    spec: {
      name: findToolsName,
      description:
        'Only for a tool that is NOT in your tool list (a name in [brackets] under WHAT YOU CAN DO): loads it by name or by what you need, and it works right away in this turn. Never for a tool you already have.',
      parameters: textParameters({
        names: {
          type: 'array',
          items: { type: 'string' },
          description: 'tool names from the [brackets]',
        },
        need: 'what you want to do, in a few words ("delete a Google task")',
      }),
    },
    async run(args, { load }) {
      const names = namesIn(args.names);
      const named = deferred.filter(({ tool }) => names.includes(tool.name));
      const others = names.filter((name) => !named.some(({ tool }) => tool.name === name));
      // Names without an exact match still count as a description: "delete_google_task" is
      // searched as "delete google task".
      const queries = [argText(args.need, 200), others.join(' ').replaceAll('_', ' ')].filter(
        Boolean,
      );
      const fitting = rankTools(deferred, queries).slice(0, 5);
      // Exact matches come first and do not use up the five ranked places; a tool found both ways
      // is listed once.
      const found = [
        ...named,
        ...fitting.filter(({ tool }) => !named.some((entry) => entry.tool === tool)),
      ];
      const loaded = found.map(({ tool }) => tool.name);
      if (loaded.length > 0) load(loaded);

      const already = names.filter((name) => sent.has(name));
      const isOff = (name: string) => off.some(({ tool }) => tool.name === name);
      const unknown = others.filter((name) => !sent.has(name) && !isOff(name));
      // When each name matched exactly and no need was given, `queries` is empty, so the names
      // themselves are ranked against the switched-off tools.
      const offQueries = queries.length > 0 ? queries : names;
      const switchedOff = rankTools(off, offQueries).slice(0, 3);
      const content = {
        loaded: found.map(loadedSpec),
        ...(already.length > 0 && {
          already_in_your_tools: already,
          note_on_those: 'You already have these: call them now, no loading needed.',
        }),
        ...(unknown.length > 0 && { no_such_tool: unknown }),
        ...(switchedOff.length > 0 && {
          switched_off: switchedOff.map(({ tool, reason, fix }) => ({
            tool: tool.title,
            why_off: reason,
            how_to_turn_on: fix,
          })),
        }),
        note: noteOn(loaded, already),
      };
      return {
        ok: loaded.length > 0,
        content: clipToolResult(content),
        what: loaded.length > 0 ? `Tools: ${loaded.join(', ')}` : 'Tools: none fit',
      };
    },
  };
}

function noteOn(loaded: readonly string[], already: readonly string[]): string {
  if (loaded.length > 0) return 'Loaded: call them now, in this turn.';
  if (already.length > 0) return 'Call the tool now.';
  return 'Nothing more fits: use the tools you have, or say plainly what you cannot do.';
}
