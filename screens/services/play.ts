/*
 * Turns a loader into playback: the tracks are fetched, an empty result is refused, and the rest
 * goes to the player with a note of where it came from. Stations made from a service are announced
 * here too.
 */
import { navigate, toast } from '@/components';
import type { Station, StationSource, Track } from '@/core/db';
import { type ServiceStationOptions, stationForSource } from '@/core/music';
import { player } from '@/core/player';

/**
 * Names the origin when the caller gives none, judged by the first track; a source not listed
 * leaves it undefined.
 */
const origins: Partial<Record<Track['source'], string>> = {
  subsonic: 'Your music server',
  youtube: 'YouTube',
  spotify: 'Spotify',
  stream: 'Internet radio',
};

/** Plays what a service gives, in place of the queue. */
export async function playList(
  load: () => Promise<readonly Track[]>,
  index = 0,
  from?: string,
): Promise<void> {
  const tracks = await load();
  const [first] = tracks;
  // Thrown before the player is touched, so the present queue stays.
  if (!first) throw new Error('Nothing playable here.');
  await player.playQueue(tracks, Math.min(index, tracks.length - 1), {
    source: { from: from ?? origins[first.source], to: location.hash.slice(1) || undefined },
  });
}

export function stationReady({ id, name, frequency }: Station): void {
  toast({
    title: 'Station ready',
    description: `${name} on ${frequency}`,
    tone: 'success',
    action: { label: 'Open', onClick: () => navigate(`/stations/${id}`) },
  });
}

export const makeServiceStation = async (source: StationSource, options: ServiceStationOptions) =>
  stationReady(await stationForSource(source, options));
