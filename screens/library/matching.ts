import { type Album, matchesQuery } from '@/core/music';
import { normalizeText } from '@/core/text';

/** Whether there is something to search for: signs alone find nothing. */
export const hasWords = (query: string): boolean => normalizeText(query) !== '';

/** Those whose text holds every word of the query; all of them where it has none. */
export const matching = <T>(
  items: readonly T[],
  textOf: (item: T) => string,
  query: string,
): readonly T[] =>
  hasWords(query) ? items.filter((item) => matchesQuery(textOf(item), query)) : items;

export const albumText = ({ title, artist }: Album): string => `${title} ${artist}`;
export const nameOf = ({ name }: { name: string }): string => name;
