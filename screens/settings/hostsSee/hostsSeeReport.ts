import { getProfile, getSettings, listStations, type Station } from '@/core/db';
import { serverClient } from '@/core/server';
import { reportSources, type SourceReport } from './sources';

export interface HostsSeeReport {
  at: number;
  sources: SourceReport[];
  /** Whose next break comes from what was read just now. */
  station?: Station;
}

interface ReportOptions {
  now?: number;
  fresh?: boolean;
  stationId?: string;
}

/** The listener's day as the hosts get it, read the way that breaks read it. */
export async function buildHostsSeeReport({
  now = Date.now(),
  fresh = false,
  stationId,
}: ReportOptions = {}): Promise<HostsSeeReport> {
  const [settings, profile, stations] = await Promise.all([
    getSettings(),
    getProfile(),
    listStations(),
  ]);
  const asked = { now, fresh, signedIn: serverClient.ready, settings, profile, stations };
  const sources = await reportSources(asked);
  const wanted = stationId ?? settings.activeStationId;
  return { at: now, sources, station: stations.find(({ id }) => id === wanted) ?? stations[0] };
}
