import { hostBrains, stationHosts, warmUpBrain } from '@/core/brains';
import type { Station } from '@/core/db';

/** Wakes the models that the first break will need; without them it only takes longer. */
export async function warmStationBrains(station: Pick<Station, 'hostIds'>): Promise<void> {
  const brains = await stationHosts(station)
    .then(hostBrains)
    .catch(() => undefined);
  for (const brain of brains?.values() ?? []) void warmUpBrain(brain);
}
