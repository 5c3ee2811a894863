import type { Track } from '@/core/db';
import { songSummary } from '@/core/memory';
import { libraryTracks, playableCopy, tracksById } from '@/core/music';
import { deviceNameOfRef, isRemoteDeviceAvailable, player } from '@/core/player';
import type { SongRequestResult } from '../outcomes/types';
import type { MusicHooks } from '../types';
import { type FoundSong, findSong, titleKey } from './findSong';
import { parseSongRequest, readSongWords, type SongWords } from './parseSong';
import { againWords, isVagueRequest, pointsBack } from './requestWords';
import { songText } from './songText';
import type { RequestContext } from './types';

/** Queues the song that the words ask for; nothing when they ask for none. */
export async function takeRequest(
  words: string,
  radio: RequestContext,
): Promise<SongRequestResult | undefined> {
  const song = radio.music === 'own' ? parseSongRequest(words) : undefined;
  if (song && pointsBack(song.query)) {
    const { currentId } = radio;
    return currentId && againWords.test(words)
      ? radio.queued(await queueSongById(currentId, ''))
      : undefined;
  }
  const result = song && (await requestByWords(song, radio.currentId));
  return result && (result.found || !isVagueRequest(song.query)) ? radio.queued(result) : undefined;
}

export async function requestByWords(words: SongWords, avoid?: string): Promise<SongRequestResult> {
  const { query } = words;
  const [song, ...later] = await findInTurn(words, avoid);
  if (!song) return { query };
  const after = later.filter(({ offline }) => !offline).map(({ track }) => track);
  return song.offline
    ? { query, offline: deviceNameOfRef(song.track.ref) }
    : playNext(song.track, query, after);
}

/** "Halo and then Low Tide" are two songs, unless a title has those words. */
async function findInTurn(words: SongWords, avoid?: string): Promise<FoundSong[]> {
  const whole = await findSong(words, avoid);
  const parts = words.said.split(/ (?:and )?then /);
  if (parts.length < 2 || (whole && / then /.test(titleKey(whole.track))))
    return whole ? [whole] : [];
  const found: FoundSong[] = [];
  for (const part of parts) {
    const song = await findSong(readSongWords(part), avoid);
    if (song) found.push(song);
  }
  return found;
}

async function playNext(
  track: Track,
  query: string,
  after: readonly Track[] = [],
): Promise<SongRequestResult> {
  await player.playNext([track, ...after]);
  return { query, found: songSummary(track) };
}

/** Queues a song that is known, in whichever copy plays now; else looks for the words. */
async function queueSongById(
  id: string | undefined,
  query: string,
  avoid?: string,
): Promise<SongRequestResult> {
  const library = await libraryTracks();
  const isIt = (track: Track) => track.id === id;
  const track = tracksById(library).get(id ?? '') ?? player.state.queue.find(isIt);
  if (!track) {
    if (avoid && avoid !== id && pointsBack(readSongWords(query).query))
      return queueSongById(avoid, '');
    const words = songText(query);
    return words ? requestByWords({ query: words, said: words }, avoid) : { query: id ?? '' };
  }
  const asked = query || track.title;
  const copy = playableCopy(track, library, isRemoteDeviceAvailable);
  return copy ? playNext(copy, asked) : { query: asked, offline: deviceNameOfRef(track.ref) };
}

const refusals = {
  own: true,
  anyapp: 'Another music app is playing, so songs cannot be queued from here',
  live: 'A live radio stream is playing, so songs cannot be queued',
} as const;

/** How the hosts' tools queue songs. */
export const musicHooks = (radio: RequestContext): MusicHooks => ({
  canQueue: () => refusals[radio.music],
  queue: async (query, trackId) =>
    radio.music === 'own'
      ? radio.queued(await queueSongById(trackId, query, radio.currentId))
      : undefined,
});
