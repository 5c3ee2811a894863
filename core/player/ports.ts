import type { Track } from '@/core/db';

/** What the player needs of the library, filled at start-up. */
export const playerPorts = {
  /** The address a song plays from. */
  songUrl: async (track: Track): Promise<string> => track.ref,
  artworkUrl: async (_artworkId?: string): Promise<string | undefined> => undefined,
};
