import { getProfile, getSettings, listStations } from '@/core/db';
import { serverClient } from '@/core/server';
import { type NextBreakPreview, previewBreak } from './nextBreak';
import type { ResearchDay } from './researchCards';
import { reportSources, type SourceReport } from './sources';

export interface HostsSeeReport {
  at: number;
  sources: SourceReport[];
  next?: NextBreakPreview;
  desk?: ResearchDay;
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
  const station = stations.find(({ id }) => id === wanted) ?? stations[0];
  // From what was read just now.
  return { at: now, sources, ...(station && (await previewBreak(station, now))) };
}
