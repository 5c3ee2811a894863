import type { Track } from '@/core/db';
import type { OrderOptions, StationTracks } from './types';

/** What the player gets: enough songs for a few hours. */
export function playOrder(
  _built: StationTracks,
  _shuffle: boolean,
  _options: OrderOptions = {},
): Track[] {
  throw new Error('The radio is being built');
}
