import type { Track } from '@/core/db';

/** Songs that play once more; none comes twice in a row, as long as there are others. */
export function nextPass(songs: readonly Track[], lastId?: string): Track[] {
  const [first, ...others] = songs;
  return first && others.length && first.id === lastId ? [...others, first] : [...songs];
}
