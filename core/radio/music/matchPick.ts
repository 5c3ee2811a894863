/*
 * Finds out which artists, albums or song a parsed request means among a given list of tracks. The
 * names in that list are read once into keys, and the result is kept for as long as the next list
 * holds the same track objects. `matchPick` then tries three steps, each only when the one before
 * found nothing: the whole request as a name, a list of several names, and a scored search for
 * names among other words. A song found at any step ends the matter without picks; otherwise the
 * songs that fit the picks are counted.
 */
import type { Track } from '@/core/db';
import { breather } from '@/core/flow';
import {
  albumId,
  type FocusPick,
  focusTest,
  groupAlbums,
  trackArtists,
  unknownAlbum,
} from '@/core/music';
import { songScorer, titleKey } from './findSong';
import { type FocusAsk, namesFor } from './parseFocus';
import { isVagueRequest, namesSongBeside } from './requestWords';
import { names, songText } from './songText';
import { findEach } from './wishList';

export type PickMatch =
  /** The words name a song, so they ask for no focus. */
  | { kind: 'song' }
  | {
      kind: 'pick';
      picks: FocusPick[];
      /** Was named with them, and isn't among the songs. */
      missing: string[];
      /**
       * How many of the tracks that were searched fit at least the test made from `picks`.
       */
      count: number;
    };

interface AlbumEntry {
  pick: FocusPick;
  key: string;
  by: string;
}

/** "Lanterns" and "The Lanterns" are the same. */
const bare = (text: string) => text.replace(/^the (?=.)/, '');
/**
 * Keys of names and words of requests must both go through `bare`, or "the lanterns" would miss
 * "lanterns". The lookahead keeps a name from becoming empty.
 */
const keyOf = (name: string) => bare(songText(name));

interface Names {
  /** By their keys. */
  artists: Map<string, string>;
  albums: AlbumEntry[];
  titles: Set<string>;
}

/** By their first song. */
const known = new WeakMap<Track, { tracks: readonly Track[]; names: Promise<Names> }>();

/** A station's songs come in a new list each time, which mostly holds the same ones. */
function namesIn(tracks: readonly Track[]): Promise<Names> {
  const [first] = tracks;
  const before = first && known.get(first);
  const isSame = before?.tracks.length === tracks.length;
  // Compares the track objects themselves, so a replaced object leads to a new reading even when
  // its id is the same. An empty list has no first song and is never kept.
  if (isSame && tracks.every((track, at) => track === before.tracks[at])) return before.names;
  const names = readNames(tracks);
  // The promise is kept, not its result, so a second call during the reading shares the work.
  if (first) known.set(first, { tracks, names });
  return names;
}

/** In a large library this takes a while: the page answers meanwhile. */
async function readNames(tracks: readonly Track[]): Promise<Names> {
  const breathe = breather();
  const byAlbum = new Map<string, Track[]>();
  const people = new Set<string>();
  const titles = new Set<string>();
  for (const track of tracks) {
    // Worked out once for each song, so that the comparing is quick.
    titles.add(bare(titleKey(track)));
    for (const name of trackArtists(track)) people.add(name);
    const id = albumId(track);
    const songs = byAlbum.get(id);
    if (songs) songs.push(track);
    else byAlbum.set(id, [track]);
    await breathe();
  }
  const artists = new Map<string, string>();
  for (const name of people) {
    const key = keyOf(name);
    // The first spelling met for a key is the one shown in the pick; a name whose key is empty is
    // left out.
    if (key && !artists.has(key)) artists.set(key, name);
    await breathe();
  }
  const albums: AlbumEntry[] = [];
  for (const songs of byAlbum.values()) {
    for (const { title, artist } of groupAlbums(songs)) {
      if (title === unknownAlbum) continue;
      const pick = { kind: 'album', name: title, artist } as const;
      albums.push({ pick, key: keyOf(title), by: keyOf(artist) });
    }
    await breathe();
  }
  return { artists, albums, titles };
}

type Kind = 'song' | FocusPick['kind'];

/**
 * The order is the priority. Plain "Coast" is tried as a song first, "only Coast" as an artist
 * first, and with an album hint no song is considered.
 */
function kindsOf({ hint, only }: FocusAsk): readonly Kind[] {
  if (hint === 'album') return ['album', 'artist'];
  return hint || only ? ['artist', 'album', 'song'] : ['song', 'artist', 'album'];
}

/** What a request means among some songs. */
export async function matchPick(
  request: FocusAsk,
  tracks: readonly Track[],
): Promise<PickMatch | undefined> {
  const called = await namesIn(tracks);
  const one = exactMatch(request, called);
  const several = one ? undefined : await namedTogether(request, called);
  const found = one ?? several ?? (await likelyMatch(request, tracks, called));
  if (!found || found === 'song') return found && { kind: 'song' };
  const { picks, missing } = 'picks' in found ? found : { picks: [found], missing: [] };
  const fits = focusTest({ picks, scope: 'station' });
  const breathe = breather();
  let count = 0;
  for (const track of tracks) {
    if (fits(track)) count++;
    await breathe();
  }
  return { kind: 'pick', picks, missing, count };
}

/** What is meant by "Dusk, Vale and Rook": several artists or albums, or a song among them. */
async function namedTogether(
  { text, only, hint }: FocusAsk,
  { artists, albums, titles }: Names,
): Promise<{ picks: FocusPick[]; missing: string[] } | 'song' | undefined> {
  const songsCount = !only && !hint;
  const named = await findEach(text, (said) => {
    const called = namesFor(said).map(bare);
    // Cuts off the artist, so "low tide by dusk" is looked up as "low tide".
    if (songsCount && called.some((name) => titles.has(name.replace(/ by .+$/, '')))) return 'song';
    const artist = called.map((name) => artists.get(name)).find(Boolean);
    return artistPick(artist) ?? albums.find(({ key }) => called.includes(key))?.pick;
  });
  if (!named) return undefined;
  const picks = named.found.filter((each) => each !== 'song');
  // Fewer picks than finds means that a song was among them, and one song turns the whole request
  // into a song request.
  return picks.length < named.found.length ? 'song' : { picks, missing: named.unknown };
}

function exactMatch(
  request: FocusAsk,
  { artists, albums, titles }: Names,
): FocusPick | 'song' | undefined {
  const named: Record<Kind, (name: string) => FocusPick | 'song' | undefined> = {
    song: (name) => (titles.has(name) ? 'song' : undefined),
    artist: (key) => artistPick(artists.get(key)),
    album: (name) => albums.find(({ key }) => key === name)?.pick,
  };
  // Kinds go outside, names inside: any form of the name as the first kind beats every form as the
  // next.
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
async function likelyMatch(
  request: FocusAsk,
  tracks: readonly Track[],
  { artists, albums }: Names,
): Promise<FocusPick | 'song' | undefined> {
  const { query, hint, only } = request;
  const kinds = kindsOf(request);
  // Just under 5, the weakest fit given below, so that one still passes. On a tie the earlier
  // candidate stays: songs, then albums, then artists.
  let best: { fit: number; found?: FocusPick | 'song' } = { fit: 4.99 };
  const consider = (fit: number, found: FocusPick | 'song' | undefined) => {
    if (fit > best.fit) best = { fit, found };
  };
  if (kinds.includes('song')) {
    const score = songScorer({ query, said: query });
    const breathe = breather();
    let bestSong = 0;
    for (const track of tracks) {
      bestSong = Math.max(bestSong, score(track));
      await breathe();
    }
    // With "only" or a hint a song loses 3 points: a score of 7 becomes 4 and fails, while 8
    // becomes 5 and passes.
    if (bestSong >= 6) consider(bestSong - (only || hint ? 3 : 0), 'song');
  }
  for (const { key, by, pick } of albums) {
    if (!names(query, key) || namesSongOf(query, key)) continue;
    // The album's name is taken out first, so that the artist has to be named by the remaining
    // words. When both are found in "coast by dusk", the fit is 10 + 0.5 + 5 = 15.5, ahead of the
    // artist "dusk" alone at 9.4. The length lets the longer of two album names win.
    const rest = ` ${query} `.replace(` ${key} `, ' ');
    const byArtist = by !== key && names(rest.trim(), by);
    consider(10 + key.length / 10 + (byArtist ? 5 : 0) + (hint === 'album' ? 3 : 0), pick);
  }
  for (const [key, name] of artists) {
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

/** "Low Tide from Coast" asks for the one song. */
const namesSongOf = (query: string, album: string): boolean => {
  // In "low tide from coast" the part before the album gives the title "low tide", so the album is
  // passed over. "Anything from coast" gives a vague title, and the album still counts.
  const [before = ''] = ` ${query} `.split(` ${album} `, 1);
  const title = /^ (.+) (?:from|off|on)(?: the)?$/.exec(before)?.[1];
  return title !== undefined && !isVagueRequest(title);
};

/**
 * The space in front asks for a whole last word: "winter" fits "nia winter", but not "midwinter"
 * or "winter" itself.
 */
const isSurname = (query: string, artist: string) => artist.endsWith(` ${query}`);
