import type { Station } from '@/core/db';
import type { BuildOptions, StationTracks } from './types';

/** The songs of a station, from the sources chosen for it. */
export async function stationTracks(
  _station: Station,
  _options: BuildOptions = {},
): Promise<StationTracks> {
  throw new Error('The radio is being built');
}
