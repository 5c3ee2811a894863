import type { Track } from '@/core/db';

export interface ShownEntries {
  tracks: Track[];
  /** For each shown song, the place of its entry in the playlist. */
  indexMap: number[];
  /** Entries whose song is not in this device's library. */
  missing: number;
}

export function shownEntries(
  trackIds: readonly string[],
  library: ReadonlyMap<string, Track>,
): ShownEntries {
  const tracks: Track[] = [];
  const indexMap: number[] = [];
  for (const [index, id] of trackIds.entries()) {
    const track = library.get(id);
    if (track) {
      tracks.push(track);
      indexMap.push(index);
    }
  }
  return { tracks, indexMap, missing: trackIds.length - tracks.length };
}
