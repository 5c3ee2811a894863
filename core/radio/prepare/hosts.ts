import { brainIdOf, resolveBrain, warmUpBrain } from '@/core/brains';
import { type Brain, getHost, type Host, type Station } from '@/core/db';
import type { HostBrains } from '../write/writeModes';

const hostsPerStation = 4;

/** A station's hosts in line-up order; the first leads. */
export async function stationHosts({ hostIds }: Pick<Station, 'hostIds'>): Promise<Host[]> {
  const hosts = await Promise.all(hostIds.slice(0, hostsPerStation).map(getHost));
  return hosts.filter((host) => host !== undefined);
}

/** What this device uses for the brains of the hosts. */
export async function hostBrains(hosts: readonly Pick<Host, 'brainId'>[]): Promise<HostBrains> {
  const ids = new Set(hosts.flatMap(({ brainId }) => brainIdOf(brainId) ?? []));
  return new Map<string, Brain>(
    await Promise.all([...ids].map(async (id) => [id, await resolveBrain(id)] as const)),
  );
}

/** Wakes the models that the first break will need. */
export async function warmStationBrains(station: Pick<Station, 'hostIds'>): Promise<void> {
  const brains = await stationHosts(station)
    .then(hostBrains)
    .catch((): HostBrains => new Map());
  for (const brain of brains.values()) warmUpBrain(brain).catch(() => {});
}
