import type { SongSummary } from '@/core/db';

const words = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

/** A song without a title has nothing to name, so every text names it. */
export const namesSong = (text: string, { title }: Pick<SongSummary, 'title'>) =>
  words(text).includes(words(title));

export const hereIs = ({ title, artist }: Pick<SongSummary, 'title' | 'artist'>) =>
  `Here's ${title}${artist ? ` by ${artist}` : ''}.`;
