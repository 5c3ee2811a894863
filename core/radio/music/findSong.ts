import type { Track } from '@/core/db';
import {
  isRemoteTrack,
  libraryTracks,
  oncePer,
  oncePerName,
  ownCopy,
  tracksById,
} from '@/core/music';
import { isRemoteDeviceAvailable, player } from '@/core/player';
import { isEverydayTitle, type SongWords } from './parseSong';
import { isSong } from './reach';
import { isVagueRequest } from './requestWords';
import { names, songText } from './songText';

/** The least that a title counts. */
const enough = 5;

const artistText = oncePerName(songText);
const songKeys = oncePer(({ title, artist }: Track) => ({
  title: songText(title),
  artist: artistText(artist),
}));

export const titleKey = (track: Track): string => songKeys(track).title;

/** The words that tell titles apart. */
const tellingWords = (text: string) =>
  text.split(' ').filter((word) => word.length > 1 || /\p{N}/u.test(word));

/** How well songs fit the words of a request: 0 for not at all. */
export function songScorer({ query, said }: SongWords): (track: Track) => number {
  // "Let's dance" asks for a kind of music, unless there is a song of that name.
  if (isVagueRequest(query)) return (track) => (said && songKeys(track).title === said ? 10 : 0);
  const asked = new Set(tellingWords(query));
  return (track) => {
    const { title, artist } = songKeys(track);
    const byArtist = names(said, artist);
    return titleScore(title, byArtist) + (byArtist ? 5 : 0);
  };

  function titleScore(title: string, byArtist: boolean): number {
    if (names(said, title) && (byArtist || title === said || !isEverydayTitle(title)))
      return 10 + title.length / 10;
    const words = tellingWords(title);
    const found = words.filter((word) => asked.has(word)).length;
    return found >= Math.max(2, 0.75 * words.length) ? 6 + found : 0;
  }
}

export interface FoundSong {
  track: Track;
  /** Its device is out of reach. */
  offline?: true;
}

/** The song that the words mean; rather not the one that plays now. */
export async function findSong(words: SongWords, avoid?: string): Promise<FoundSong | undefined> {
  const library = await libraryTracks();
  const known = tracksById(library);
  const score = songScorer(words);
  const elsewhere = player.state.queue.filter(({ id }) => !known.has(id));
  const candidates = [...elsewhere, ...library]
    .flatMap((track) => {
      const fit = isSong(track) ? score(track) : 0;
      if (!fit) return [];
      const rank = fit - (track.id === avoid ? 4 : 0) + (track.playCount ? 0 : 0.5);
      return { track, fit, rank: rank + 0.4 * Math.random() };
    })
    .sort((a, b) => b.rank - a.rank);

  const [best] = candidates;
  if (!best || best.rank < enough) return undefined;
  const own = isRemoteTrack(best.track) && ownCopy(best.track, library);
  const found = own || best.track;
  if (isNear(found)) return { track: found };
  const near = candidates.find(({ track }) => isNear(track));
  return near && near.fit >= best.fit - 1 ? { track: near.track } : { track: found, offline: true };
}

const isNear = (track: Track) => !isRemoteTrack(track) || isRemoteDeviceAvailable(track.ref);
