import { type Brain, getHost, type Host, type Station } from '@/core/db';
import { brainIdOf, isRealBrain, resolveBrain } from './resolve';

const hostsPerStation = 4;

/** A station's hosts in line-up order; the first leads. */
export async function stationHosts({ hostIds }: Pick<Station, 'hostIds'>): Promise<Host[]> {
  const hosts = await Promise.all(hostIds.slice(0, hostsPerStation).map(getHost));
  return hosts.filter((host) => host !== undefined);
}

/** What this device uses for the brains of the hosts. */
export async function hostBrains(
  hosts: readonly Pick<Host, 'brainId'>[],
): Promise<Map<string, Brain>> {
  const ids = new Set(hosts.flatMap(({ brainId }) => brainIdOf(brainId) ?? []));
  return new Map(
    await Promise.all([...ids].map(async (id) => [id, await resolveBrain(id)] as const)),
  );
}

/** The first of a station's hosts that has a real brain, with that brain. */
export async function hostBrainFor(
  station: Pick<Station, 'hostIds'>,
): Promise<{ host: Host; brain: Brain } | undefined> {
  for (const host of await stationHosts(station)) {
    const brain = await resolveBrain(host.brainId);
    if (isRealBrain(brain)) return { host, brain };
  }
  return undefined;
}
