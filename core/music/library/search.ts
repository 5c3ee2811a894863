import type { Track } from '@/core/db';
import { normalizeText } from '@/core/text';
import { oncePer } from './once';

/** All that a song is found by, as one matching key. */
export const searchText = oncePer(({ title, artist, albumArtist, album, genre }: Track) =>
  normalizeText([title, artist, albumArtist, album, genre].join(' ')),
);

const wordsOf = (query: string) => normalizeText(query).split(' ').filter(Boolean);

/** Every song where the query has no word. */
export function filterTracks(tracks: readonly Track[], query: string): Track[] {
  const words = wordsOf(query);
  return tracks.filter((track) => {
    const text = searchText(track);
    return words.every((word) => text.includes(word));
  });
}

const maxKeys = 50_000;
const keys = new Map<string, string>();
let last = { query: '', words: [] as string[] };

/** Whether a text holds every word of the query; false for a query without words. */
export function matchesQuery(text: string, query: string): boolean {
  if (query !== last.query) last = { query, words: wordsOf(query) };
  if (!last.words.length) return false;
  let key = keys.get(text);
  if (key === undefined) {
    if (keys.size >= maxKeys) keys.clear();
    key = normalizeText(text);
    keys.set(text, key);
  }
  return last.words.every((word) => key.includes(word));
}
