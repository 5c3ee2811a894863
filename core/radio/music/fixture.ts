// Songs for the tests of this folder.
import type { Track } from '@/core/db';

export const aTrack = (title: string, more: Partial<Track> = {}): Track => ({
  id: title,
  source: 'local',
  ref: title,
  title,
  artist: 'Dusk',
  album: 'Coast',
  durationMs: 200_000,
  playCount: 0,
  createdAt: 0,
  updatedAt: 0,
  addedAt: 0,
  ...more,
});
