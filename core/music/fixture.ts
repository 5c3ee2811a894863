// Songs for the tests of this room.
import type { Track } from '@/core/db';

/**
 * The ref follows from the id, so songs with different ids point to different blobs; fields in
 * "more" override the defaults.
 */
export const aSong = (id: string, more: Partial<Track> = {}): Track => ({
  id,
  source: 'local',
  ref: `blob-${id}`,
  title: id,
  artist: 'Dusk',
  album: 'Coast',
  durationMs: 200_000,
  playCount: 0,
  createdAt: 1,
  updatedAt: 1,
  addedAt: 1,
  ...more,
});

export const idsOf = (tracks: readonly { id: string }[]): string =>
  tracks.map(({ id }) => id).join(' ');
