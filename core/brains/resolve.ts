import { type Brain, chosenBrainId, getBrain, getSettings, scriptedBrainId } from '@/core/db';
import { myDeviceId } from '@/core/server';

/** Stands for "no AI": the hosts read scripted lines. Never stored. */
export const scriptedBrain: Brain = {
  id: scriptedBrainId,
  name: 'Scripted fallback',
  kind: 'builtin',
  preset: 'fallback',
  model: 'scripted',
  transport: 'device',
  createdAt: 0,
  updatedAt: 0,
};

const noBrainIds = ['builtin', 'fallback'];

/** The id of a stored brain; older hosts name the scripted fallback by its id. */
export function brainIdOf(id: string | null | undefined): string | null {
  return id && !noBrainIds.includes(id) ? id : null;
}

export function isScripted(brain: Pick<Brain, 'id' | 'kind'> | null | undefined): boolean {
  return !brain || brain.kind === 'builtin' || noBrainIds.includes(brain.id);
}

/** A brain that answers: neither the scripted fallback nor an AI app that only sends notes. */
export function isRealBrain(brain: Brain | null | undefined): brain is Brain {
  return !isScripted(brain) && brain?.kind !== 'connector';
}

/** The brain this device uses for a brain id: its own choice first. */
export async function resolveBrain(id: string | null | undefined): Promise<Brain> {
  let wanted = brainIdOf(id);
  const me = myDeviceId();
  if (wanted && me) {
    const { deviceChoices } = await getSettings();
    wanted = brainIdOf(chosenBrainId(deviceChoices, me, wanted));
  }
  const brain = wanted ? await getBrain(wanted) : undefined;
  return brain && !isScripted(brain) ? brain : scriptedBrain;
}
