import {
  type Brain,
  chosenBrainId,
  getBrain,
  getHost,
  getSettings,
  type Host,
  type Station,
  scriptedBrainId,
  thisDeviceId,
} from '@/core/db';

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
  const me = thisDeviceId();
  if (wanted && me) {
    const { deviceChoices } = await getSettings();
    wanted = brainIdOf(chosenBrainId(deviceChoices, me, wanted));
  }
  const brain = wanted ? await getBrain(wanted) : undefined;
  return brain && !isScripted(brain) ? brain : scriptedBrain;
}

const hostsPerStation = 4;

/** The first of a station's hosts that has a real brain, with that brain. */
export async function hostBrainFor(
  station: Pick<Station, 'hostIds'>,
): Promise<{ host: Host; brain: Brain } | undefined> {
  for (const id of station.hostIds.slice(0, hostsPerStation)) {
    const host = await getHost(id);
    const brain = host && (await resolveBrain(host.brainId));
    if (host && isRealBrain(brain)) return { host, brain };
  }
  return undefined;
}
