import type { SongSummary } from '@/core/db';
import type { SongRequestResult } from './types';

/** The songs that a request has put into the queue, in their order. */
export const queuedSongs = ({ found, also = [] }: SongRequestResult): SongSummary[] =>
  [{ found }, ...also].flatMap(({ found }) => found ?? []);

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
