import type { SongSummary } from '@/core/db';
import type { SongRequestResult } from './types';

/** The songs that a request has put into the queue, in their order. */
export const queuedSongs = ({ found, also = [] }: SongRequestResult): SongSummary[] =>
  [{ found }, ...also].flatMap(({ found }) => found ?? []);

/** Two requests of the same wish as one. */
export function withRequest(
  first: SongRequestResult | undefined,
  request: SongRequestResult,
): SongRequestResult {
  if (!first) return request;
  const { also = [], ...next } = request;
  const known = queuedSongs(first).map(({ id }) => id);
  const more = [next, ...also].filter(({ found }) => !found || !known.includes(found.id));
  return { ...first, also: [...(first.also ?? []), ...more] };
}

/** Why the others that were asked for in the same breath don't play, as a host says it. */
export const otherSongsLine = ({ also = [] }: SongRequestResult): string =>
  also
    .filter(({ found }) => !found)
    .map(({ query, offline }) =>
      offline
        ? `${query} is on ${offline}, which is offline right now.`
        : `I looked for ${query} too, but it is not in your music, sorry.`,
    )
    .join(' ');
