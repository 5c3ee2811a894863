import type { Track } from '@/core/db';
import { groupAlbums, groupArtists, oncePer } from '@/core/music';

// Worked out once for each state of the library, whichever screens ask.
export const albumsOf = oncePer(groupAlbums);
export const artistsOf = oncePer(groupArtists);
export const likedOf = oncePer((tracks: readonly Track[]): readonly Track[] =>
  tracks.filter(({ liked }) => liked),
);
