import type { Track } from '@/core/db';

/** What the player needs of the library, filled at start-up. */
export const playerPorts = {
  /** The address a song plays from. */
  songUrl: async (track: Track): Promise<string> => track.ref,
  /** Why the service that a song comes from plays nothing now; nothing when the song is at fault. */
  serviceProblem: async (_track: Track): Promise<string | undefined> => undefined,
  artworkUrl: async (_artworkId?: string): Promise<string | undefined> => undefined,
};
