import { type Brain, getKv, putKv } from '@/core/db';
import { dayMs } from '@/core/text';

/** A brain's server may learn to take tools, so a refusal is forgotten after this time. */
const rememberMs = 14 * dayMs;

export type ToolMode = 'native' | 'json';

type BrainRef = Pick<Brain, 'id' | 'model'>;

const kvId = ({ id, model }: BrainRef) => `agent:mode:${id}:${model ?? ''}`;

/** How a brain asks for tools: by its own tool calls, or in JSON replies. */
export async function agentMode(brain: BrainRef, now = Date.now()): Promise<ToolMode> {
  const stored = (await getKv<{ mode: ToolMode; at: number }>(kvId(brain)))?.value;
  return stored?.mode === 'json' && now - stored.at < rememberMs ? 'json' : 'native';
}

/** Where there is no room to remember it, the brain is asked anew each time. */
export async function setAgentMode(brain: BrainRef, mode: ToolMode): Promise<void> {
  await putKv(kvId(brain), { mode, at: Date.now() }).catch(() => {});
}
