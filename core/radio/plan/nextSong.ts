import type { SongSummary } from '@/core/db';

const words = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

const pressing = '(?:remaster|version|edit|mono|stereo|deluxe|bonus track|explicit|feat\\b|ft\\b)';
const pressingNote = new RegExp(
  `\\s*[([][^()[\\]]*\\b${pressing}[^()[\\]]*[)\\]]|\\s+[-–]\\s+[^-–]*\\b${pressing}.*$`,
  'gi',
);

/** No host says "Remastered 2011". */
export const spokenTitle = (title: string) => title.replace(pressingNote, '').trim() || title;

/** A song without a title has nothing to name, so every text names it. */
export const namesSong = (text: string, { title }: Pick<SongSummary, 'title'>) =>
  words(text).includes(words(spokenTitle(title)));

export const hereIs = ({ title, artist }: Pick<SongSummary, 'title' | 'artist'>) =>
  `Here's ${spokenTitle(title)}${artist ? ` by ${artist}` : ''}.`;
