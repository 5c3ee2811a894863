import {
  listTools,
  makeToolEnv,
  type Tool,
  toolAvailability,
  toolPolicy,
  toolPolicyChoices,
} from '@/core/agent';
import { hostBrainFor, lookupContext } from '@/core/brains';
import { getSettings, getStation, type ToolPolicy } from '@/core/db';
import { groupBy } from '@/core/music';
import type { Director } from '@/core/radio';

/** One thing the hosts could do, and whether they may and can right now. */
export interface ToolCatalogueEntry {
  tool: Tool;
  policy: ToolPolicy;
  choices: readonly ToolPolicy[];
  ok: boolean;
  reason?: string;
  /** How the listener turns it on, without a full stop. */
  fix?: string;
}

export interface ToolCatalogue {
  groups: { group: string; tools: ToolCatalogueEntry[] }[];
  /** Whether a host of the station has an AI that can use them. */
  brain: boolean;
}

type MusicHooks = ReturnType<Director['musicHooks']>;

/** What the hosts of a station could do on a call, as it stands now. */
export async function loadToolCatalogue(
  music: MusicHooks,
  stationId?: string,
): Promise<ToolCatalogue> {
  const settings = await getSettings();
  const { connections } = settings;
  const station = await getStation(stationId ?? settings.activeStationId).catch(() => undefined);
  const found = station && (await hostBrainFor(station).catch(() => undefined));
  const ctx = await lookupContext(settings, {}, found?.host, 'call-in');
  const env = await makeToolEnv({ turn: 'call', connections, music, ctx });

  const entries: ToolCatalogueEntry[] = [];
  for (const { tool } of await listTools(env)) {
    // These only carry out or drop what waits for a yes.
    if (tool.firstStepOnly) continue;
    entries.push({
      tool,
      policy: toolPolicy(tool, connections),
      choices: toolPolicyChoices(tool),
      ...(await toolAvailability(tool, env)),
    });
  }
  const groups = groupBy(entries, ({ tool }) => tool.group);
  return {
    groups: [...groups].map(([group, tools]) => ({ group, tools })),
    brain: found !== undefined,
  };
}

/** What becomes of it when the listener asks for it now. */
export function policyText({ tool, policy, ok, reason, fix }: ToolCatalogueEntry): string {
  if (policy === 'off') return 'Off. Your hosts will not do this.';
  if (reason === 'signed-out') return 'Needs you signed in.';
  if (!ok) return fix ? `${fix}.` : 'Not available right now.';
  if (tool.kind === 'app-write') return 'Done right away. You can undo it.';
  const how = policy === 'auto' ? 'Done without asking.' : 'Your hosts ask you first.';
  return tool.level === 3 ? `${how} Other people will see it.` : how;
}

/** What follows a group's lookups: how to turn on the first that is off for another reason than the sign-in. */
export function readsFixText(reads: readonly ToolCatalogueEntry[]): string {
  const off = reads.find(({ ok, reason }) => !ok && reason !== 'signed-out');
  return off?.fix ? `. ${off.fix}.` : '';
}
