import type { SongSummary } from '@/core/db';
import { holdsName } from '../parse/plainWords';
import { endsSentence } from './sentences';

const words = (text: string) =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

const pressing = '(?:remaster|version|edit|mono|stereo|deluxe|bonus track|explicit|feat\\b|ft\\b)';
const live = 'live(?: (?:at|in|from|on)\\b|(?=[)\\]]|$))';
const pressingNote = new RegExp(
  [
    `\\s*[([](?:[^()[\\]]*\\b${pressing}|${live})[^()[\\]]*[)\\]]`,
    `\\s+[-–]\\s+(?:[^-–]*\\b${pressing}|${live}).*$`,
  ].join('|'),
  'gi',
);

/** No host says "Remastered 2011". */
export const plainTitle = (title: string) => title.replace(pressingNote, '').trim() || title;

/** "Hello!" must not end the sentence it stands in; "Y.M.C.A." doesn't. */
export const spokenTitle = (title: string) => {
  const plain = plainTitle(title);
  return plain.replace(/^[\s.…]+|(?<!\.\p{L})[\s.…!?]+$/gu, '') || plain;
};

/** Guests are for the sleeve: "by Nia Oak feat. Dusk" stumbles out loud. Little Feat is a band. */
export const spokenArtist = (artist: string) =>
  artist.replace(/\s*[([]?\b(?:[Ff](?:ea)?t\.|feat|ft|[Ff]eaturing)\s+\S.*$/, '').trim() || artist;

export const songNames = (song?: Pick<SongSummary, 'title' | 'artist'>): string[] =>
  song ? [spokenTitle(song.title), spokenArtist(song.artist)] : [];

/** Whether a text holds a name as whole words. */
export const mentions = (text: string, name: string) => holdsName(words(text), words(name));

/** A song without a title has nothing to name, so every text names it. */
export const namesSong = (text: string, { title }: Pick<SongSummary, 'title'>) =>
  words(text).includes(words(spokenTitle(title)));

export const hereIs = ({ title, artist }: Pick<SongSummary, 'title' | 'artist'>) => {
  const song = `${spokenTitle(title)}${artist ? ` by ${spokenArtist(artist)}` : ''}`;
  return `Here's ${song}${endsSentence(song) ? '' : '.'}`;
};
