import { hostBrainFor } from '@/core/brains';
import { type Brain, getSettings, getStation } from '@/core/db';

/** The brain that learns for a station: that of its first host who has one. */
export async function memoryBrain(stationId?: string): Promise<Brain | undefined> {
  const station = await getStation(stationId ?? (await getSettings()).activeStationId);
  return station && (await hostBrainFor(station))?.brain;
}
