import type { Track, TrackSource } from '@/core/db';

type SongUrl = (track: Track) => Promise<string>;

/** What the library needs of rooms above it, filled at start-up. */
export const musicPorts = {
  /** Sources whose songs are found by the room that knows them, loaded when one is played. */
  songUrls: {} as Partial<Record<TrackSource, SongUrl>>,
  /** The hosts remember what the listener likes. */
  journalLiked: async (_track: Track): Promise<void> => {},
};
