import type { Track } from '@/core/db';
import {
  type FocusPick,
  groupAlbums,
  oncePer,
  pickTest,
  trackArtists,
  unknownAlbum,
} from '@/core/music';
import { songScorer, titleKey } from './findSong';
import type { FocusAsk } from './parseFocus';
import { namesSongBeside } from './requestWords';
import { names, songText } from './songText';

export type PickMatch =
  /** The words name a song, so they ask for no focus. */
  { kind: 'song' } | { kind: 'pick'; pick: FocusPick; count: number };

interface AlbumEntry {
  pick: FocusPick;
  key: string;
  by: string;
}

/** "Lanterns" and "The Lanterns" are the same. */
const bare = (text: string) => text.replace(/^the (?=.)/, '');
const keyOf = (name: string) => bare(songText(name));

/** By their keys. */
const artistsOf = oncePer((tracks: readonly Track[]) => {
  const artists = new Map<string, string>();
  for (const name of new Set(tracks.flatMap(trackArtists))) {
    const key = keyOf(name);
    if (key && !artists.has(key)) artists.set(key, name);
  }
  return artists;
});

const albumsOf = oncePer((tracks: readonly Track[]) =>
  groupAlbums(tracks)
    .filter(({ title }) => title !== unknownAlbum)
    .map(
      ({ title, artist }): AlbumEntry => ({
        pick: { kind: 'album', name: title, artist },
        key: keyOf(title),
        by: keyOf(artist),
      }),
    ),
);

type Kind = 'song' | FocusPick['kind'];

function kindsOf({ hint, only }: FocusAsk): readonly Kind[] {
  if (hint === 'album') return ['album', 'artist'];
  return hint || only ? ['artist', 'album', 'song'] : ['song', 'artist', 'album'];
}

/** What a request means among some songs. */
export function matchPick(request: FocusAsk, tracks: readonly Track[]): PickMatch | undefined {
  const found = exactMatch(request, tracks) ?? likelyMatch(request, tracks);
  if (!found || found === 'song') return found && { kind: 'song' };
  return { kind: 'pick', pick: found, count: tracks.filter(pickTest(found)).length };
}

function exactMatch(request: FocusAsk, tracks: readonly Track[]): FocusPick | 'song' | undefined {
  const named: Record<Kind, (name: string) => FocusPick | 'song' | undefined> = {
    song: (name) => (tracks.some((track) => bare(titleKey(track)) === name) ? 'song' : undefined),
    artist: (key) => artistPick(artistsOf(tracks).get(key)),
    album: (name) => albumsOf(tracks).find(({ key }) => key === name)?.pick,
  };
  for (const kind of kindsOf(request))
    for (const name of request.names) {
      const found = named[kind](bare(name));
      if (found) return found;
    }
  return undefined;
}

const artistPick = (name?: string): FocusPick | undefined =>
  name ? { kind: 'artist', name } : undefined;

/** The name stands among other words, or a title is nearly right. */
function likelyMatch(request: FocusAsk, tracks: readonly Track[]): FocusPick | 'song' | undefined {
  const { query, hint, only } = request;
  const kinds = kindsOf(request);
  let best: { fit: number; found?: FocusPick | 'song' } = { fit: 4.99 };
  const consider = (fit: number, found: FocusPick | 'song' | undefined) => {
    if (fit > best.fit) best = { fit, found };
  };
  if (kinds.includes('song')) {
    const score = songScorer({ query, said: query });
    const bestSong = tracks.reduce((most, track) => Math.max(most, score(track)), 0);
    if (bestSong >= 6) consider(bestSong - (only || hint ? 3 : 0), 'song');
  }
  for (const { key, by, pick } of albumsOf(tracks)) {
    if (!names(query, key)) continue;
    const rest = ` ${query} `.replace(` ${key} `, ' ');
    const byArtist = by !== key && names(rest.trim(), by);
    consider(10 + key.length / 10 + (byArtist ? 5 : 0) + (hint === 'album' ? 3 : 0), pick);
  }
  for (const [key, name] of artistsOf(tracks)) {
    if (names(query, key) && !namesSongBeside(query, key))
      consider(9 + key.length / 10 + (hint === 'artist' ? 3 : 0), { kind: 'artist', name });
    // "Some Winter" may be by Nia Winter.
    else if (
      query.length > 3 &&
      (hint === 'artist' || only ? names(key, query) : isSurname(query, key))
    )
      consider(5, { kind: 'artist', name });
  }
  return best.found;
}

const isSurname = (query: string, artist: string) => artist.endsWith(` ${query}`);
