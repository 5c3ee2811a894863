import type { Track } from '@/core/db';

/** The least that an order brings: a few hours of music. */
export const minSongs = 60;

/** Songs that play once more; none comes twice in a row, as long as there are others. */
export function nextPass(songs: readonly Track[], lastId?: string): Track[] {
  const [first, ...others] = songs;
  return first && others.length && first.id === lastId ? [...others, first] : [...songs];
}
