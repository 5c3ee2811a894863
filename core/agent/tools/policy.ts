/*
 * Works out whether a tool runs without asking, asks first or is off. The choices a tool allows
 * limit both its default and the listener's stored choice, and the settings hold only what differs
 * from the default.
 */
import type { ConnectionSettings, ToolPolicy } from '@/core/db';
import type { Tool } from '../types';

export const policyLabels: Readonly<Record<ToolPolicy, string>> = {
  auto: 'Without asking',
  ask: 'Ask me first',
  off: 'Off',
};

/** What the listener may choose for a tool; nothing when there is no choice. */
export function toolPolicyChoices({ policies, kind, level }: Tool): readonly ToolPolicy[] {
  if (policies) return policies;
  if (kind !== 'outside-write') return ['auto', 'off'];
  return level === 3 ? ['ask', 'off'] : ['auto', 'ask', 'off'];
}

/**
 * A declared default counts only if the choices allow it. Otherwise outside writes ask and the
 * rest run, and if that is not on offer either, the first choice is taken: choices of just `off`
 * give `off`.
 */
function defaultToolPolicy(tool: Tool): ToolPolicy {
  const choices = toolPolicyChoices(tool);
  const fits = (policy: ToolPolicy) => choices.length === 0 || choices.includes(policy);
  if (tool.defaultPolicy && fits(tool.defaultPolicy)) return tool.defaultPolicy;
  const usual = tool.kind === 'outside-write' ? 'ask' : 'auto';
  return fits(usual) ? usual : (choices[0] ?? usual);
}

export function toolPolicy(tool: Tool, { agent }: ConnectionSettings): ToolPolicy {
  const chosen = agent?.policy?.[tool.name];
  // A stored `auto` is ignored for a level 3 outside write without its own `policies`, as its
  // choices are ask and off; the default applies instead.
  return chosen && toolPolicyChoices(tool).includes(chosen) ? chosen : defaultToolPolicy(tool);
}

/** The settings with a tool's policy; only what differs from the default is kept. */
export function withToolPolicy(
  connections: ConnectionSettings,
  tool: Tool,
  policy: ToolPolicy,
): ConnectionSettings {
  if (!toolPolicyChoices(tool).includes(policy)) return connections;
  const { [tool.name]: _, ...others } = connections.agent?.policy ?? {};
  const kept = policy === defaultToolPolicy(tool) ? others : { ...others, [tool.name]: policy };
  return { ...connections, agent: { ...connections.agent, policy: kept } };
}

/** How the listener turns on what they switched off. */
export function policyFix(tool: Tool): string {
  const labels = toolPolicyChoices(tool)
    .filter((policy) => policy !== 'off')
    .map((policy) => `"${policyLabels[policy]}"`);
  return `Settings, Connections, What your hosts can do: set "${tool.title}" to ${labels.join(' or ')}`;
}
