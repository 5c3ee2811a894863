import type { Track } from '@/core/db';
import { breather } from '@/core/flow';
import {
  isRemoteTrack,
  libraryTracks,
  oncePer,
  oncePerName,
  ownCopy,
  trackArtists,
  tracksById,
} from '@/core/music';
import { isRemoteDeviceAvailable, player } from '@/core/player';
import { plainTitle, spokenArtist } from '../plan/songNames';
import { isEverydayTitle, type SongWords } from './parseSong';
import { isSong } from './reach';
import { isVagueRequest, namesSongBeside } from './requestWords';
import { names, songText, withThe } from './songText';

/** The least that a title counts. */
const enough = 5;

const artistText = oncePerName((artist) => songText(spokenArtist({ artist })));
const songKeys = oncePer((track: Pick<Track, 'title' | 'artist'>) => ({
  title: songText(plainTitle(track)),
  artist: artistText(track.artist),
}));

const genreText = oncePerName((genre) => songText(genre));

/** "Some jazz" asks for any song of its kind; the words are a song text. */
export const isOfGenre = ({ genre }: Track, query: string): boolean => {
  const text = genre ? genreText(genre) : '';
  if (text === '') return false;
  // "Jazz Hands" is one song, and not any jazz.
  return names(text, query) || (names(query, text) && !namesSongBeside(query, text));
};

export const titleKey = (track: Track): string => songKeys(track).title;

/** The words that tell titles apart. */
const tellingWords = (text: string) =>
  text.split(' ').filter((word) => word.length > 1 || /\p{N}/u.test(word));

/** "Harbor" is "Harbour", and "light" may have been "lights": one letter more, less or another. */
function soundsLike(a: string, b: string): boolean {
  if (Math.min(a.length, b.length) < 4 || Math.abs(a.length - b.length) > 1) return false;
  let start = 0;
  while (start < a.length && a[start] === b[start]) start++;
  return [a.slice(start + 1), a.slice(start)].some((rest) =>
    [b.slice(start + 1), b.slice(start)].includes(rest),
  );
}

const pairsOf = (name: string) => {
  const letters = name.replace(/^the | /g, '');
  return [...letters].slice(1).map((letter, at) => `${letters[at]}${letter}`);
};

/** Whether one name may be what was heard of the other: "Cold Harbor" as "Coldharber". */
function mayBe(said: string, name: string): boolean {
  const [heard, known] = [pairsOf(said), pairsOf(name)];
  const shared = heard.filter((pair) => known.includes(pair)).length;
  return shared >= 0.6 * Math.min(heard.length, known.length);
}

/** "By request" and "by the way" name nobody. */
const nobodysName = /^(?:the way|request|popular demand|all means|chance)(?! \S)/;

/** Whose song it is, where its words are told and not its title: "that Nia song about the rain". */
const describedSong = /^(?:that|the|an?) (.+) (?:song|track|tune) about /;

/** "Halo by Nia Oak" means no other Halo. All are song texts. */
function isBySomeoneElse(query: string, title: string, track: Track): boolean {
  const behind = names(query, title) ? (` ${query} `.split(` ${title} `, 2)[1] ?? '') : query;
  const described = describedSong.exec(query)?.[1] ?? '';
  const said = /(?:^| )by (.+)$/.exec(behind.trim())?.[1] ?? described;
  if (!said || nobodysName.test(said) || isVagueRequest(said)) return false;
  return !trackArtists(track).some((artist) => mayBe(said, songText(artist)));
}

const aroundSong = new Set(
  `by from on off of the a an any some something anything one song songs track tune music stuff more
  put up it this that next after too also as well with first now today tonight later last again`.split(
    /\s+/,
  ),
);

/** Whether words ask for this song and for nothing else: "Low Tide by Nia Oak", "then some jazz". */
export function asksOnlyFor(
  { query }: Pick<SongWords, 'query'>,
  track: Pick<Track, 'title' | 'artist' | 'albumArtist' | 'genre'> & { album?: string },
): boolean {
  const { title, artist } = songKeys(track);
  const own = [title, artist, ...trackArtists(track).map(songText), songText(track.album ?? '')];
  const known = [...own, genreText(track.genre ?? '')].join(' ').split(' ');
  return query
    .split(' ')
    .every((said) => aroundSong.has(said) || known.some((w) => w === said || soundsLike(said, w)));
}

/** How well songs fit the words of a request: 0 for not at all. */
export function songScorer({
  query,
  said,
}: Pick<SongWords, 'query' | 'said'>): (track: Track) => number {
  // "Let's dance" asks for a kind of music, unless there is a song of that name.
  if (isVagueRequest(query)) return (track) => (said && songKeys(track).title === said ? 10 : 0);
  const asked = new Set(tellingWords(query));
  const [saidWithThe, queryWithThe] = [said, query].map(withThe) as [string, string];
  return (track) => {
    const { title, artist } = songKeys(track);
    const byName = names(said, artist);
    const byArtist = byName || names(saidWithThe, artist);
    const fit = titleScore(title, byArtist);
    // Another song of the artist is not the one they asked for.
    if (!fit && byArtist && namesSongBeside(byName ? query : queryWithThe, artist)) return 0;
    if (fit && !byArtist && artist && isBySomeoneElse(query, title, track)) return 0;
    return fit + (byArtist ? 5 : 0) || (isOfGenre(track, query) ? enough : 0);
  };

  function titleScore(title: string, byArtist: boolean): number {
    if (names(said, title) && (byArtist || title === said || !isEverydayTitle(title)))
      return 10 + title.length / 10;
    const words = tellingWords(title);
    const heard = (word: string) =>
      asked.has(word) || (byArtist && [...asked].some((said) => soundsLike(said, word)));
    const found = words.filter(heard).length;
    return found >= Math.max(byArtist ? 1 : 2, 0.75 * words.length) ? 6 + found : 0;
  }
}

export interface FoundSong {
  track: Track;
  /** Its device is out of reach. */
  offline?: true;
}

/** The song that the words mean; rather another one than those to avoid. */
export async function findSong(
  words: SongWords,
  ...avoid: readonly (string | undefined)[]
): Promise<FoundSong | undefined> {
  const library = await libraryTracks();
  const known = tracksById(library);
  const score = songScorer(words);
  const elsewhere = player.state.queue.filter(({ id }) => !known.has(id));
  const candidates: { track: Track; fit: number; rank: number }[] = [];
  const breathe = breather();
  for (const track of [...elsewhere, ...library]) {
    await breathe();
    const fit = isSong(track) ? score(track) : 0;
    if (!fit) continue;
    const rank = fit - (avoid.includes(track.id) ? 4 : 0) + (track.playCount ? 0 : 0.5);
    candidates.push({ track, fit, rank: rank + 0.4 * Math.random() });
  }
  candidates.sort((a, b) => b.rank - a.rank);

  const [best] = candidates;
  if (!best || best.rank < enough) return undefined;
  const own = isRemoteTrack(best.track) && ownCopy(best.track, library);
  const found = own || best.track;
  if (isNear(found)) return { track: found };
  const near = candidates.find(({ track }) => isNear(track));
  return near && near.fit >= best.fit - 1 ? { track: near.track } : { track: found, offline: true };
}

const isNear = (track: Track) => !isRemoteTrack(track) || isRemoteDeviceAvailable(track.ref);
