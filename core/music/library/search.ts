import type { Track } from '@/core/db';
import { normalizeText } from '@/core/text';
import { nameKey } from './nameKey';
import { oncePer } from './once';

/** All that a song is found by, as one matching key. */
const searchText = oncePer(
  ({ title, artist, albumArtist, album, genre }: Track) =>
    `${normalizeText(title)} ${nameKey(artist)} ${nameKey(albumArtist)} ${nameKey(album)} ${nameKey(genre)}`,
);

const wordsOf = (query: string) => normalizeText(query).split(' ').filter(Boolean);

/** Every song where the query has no word. */
export function filterTracks(tracks: readonly Track[], query: string): Track[] {
  const words = wordsOf(query);
  if (!words.length) return [...tracks];
  return tracks.filter((track) => {
    const text = searchText(track);
    return words.every((word) => text.includes(word));
  });
}

let last = { query: '', words: [] as string[] };

/** Whether a text holds every word of the query; false for a query without words. */
export function matchesQuery(text: string, query: string): boolean {
  if (query !== last.query) last = { query, words: wordsOf(query) };
  return last.words.length > 0 && last.words.every((word) => nameKey(text).includes(word));
}
