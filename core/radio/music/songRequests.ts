/*
 * Turns words or a track id into songs queued right behind the current one, and reports which were
 * found, which are on a device that is away and which are unknown. A listener's sentence enters
 * through takeRequest and a host's call through musicHooks; both end in playNext and hand their
 * result to `radio.queued`. When the music is not the station's own, both give up before the
 * library is searched. Several songs asked for by a host under one wish are kept in the order of
 * asking, which needs its calls to run one after another.
 */
import type { SongSummary, Track } from '@/core/db';
import { serial } from '@/core/flow';
import { songSummary } from '@/core/memory';
import { libraryTracks, playableCopy, tracksById } from '@/core/music';
import { deviceNameOfRef, isRemoteDeviceAvailable, player } from '@/core/player';
import { queuedSongs } from '../outcomes/songRequest';
import type { SongRequestResult } from '../outcomes/types';
import type { MusicHooks } from '../types';
import { asksOnlyFor, type FoundSong, findSong } from './findSong';
import { parseSongRequest, readSongWords, type SongWords } from './parseSong';
import { againWords, isVagueRequest, pointsBack } from './requestWords';
import { songText } from './songText';
import type { RequestContext } from './types';
import { findEach, withoutTalk } from './wishList';

const forSomeone = /^for (?:my|our|his|her|their|someone|everyone|everybody)\b/;

/** Queues the song that the words ask for; nothing when they ask for none. */
export async function takeRequest(
  words: string,
  radio: RequestContext,
): Promise<SongRequestResult | undefined> {
  const song = radio.music === 'own' ? parseSongRequest(words) : undefined;
  // "Play that song again" names no title, so it is answered with the id of the current song.
  // Without a word like "again", or without a current song, it is no request.
  if (song && pointsBack(song.query)) {
    const { currentId } = radio;
    return currentId && againWords.test(words)
      ? radio.queued(await queueSongById(currentId, ''))
      : undefined;
  }
  const result = song && (await requestByWords(song, radio.currentId));
  // "The news and the weather" are no songs either, nor is "something for my daughter".
  const isNoSong = (query: string) => isVagueRequest(query) || forSomeone.test(query);
  // A found song counts whatever the words were. Without one, a single part of the query that
  // could be a title is enough to report it as missing.
  const named = result?.found || !result?.query.split(' and ').every(isNoSong);
  return result && named ? radio.queued(result) : undefined;
}

export async function requestByWords(
  words: SongWords,
  avoid?: string,
  earlier?: readonly string[],
): Promise<SongRequestResult> {
  const { songs, unknown } = await findSongs(words, avoid);
  const near = songs.filter(({ offline }) => !offline).map(({ track }) => track);
  // The first entry becomes the result and the rest its `also`. With no entry at all, `first` is
  // undefined and the result holds just the query, which means a missing song.
  const [first, ...also] = [
    ...(await playNext(near, earlier)),
    ...songs.filter(({ offline }) => offline).map(({ track }) => isAway(track, track.title)),
    ...unknown.map((query) => ({ query })),
  ];
  // When nothing was found, the talk around the title is cut off first: "play Bohemian Nights and
  // tell me the weather" reports "bohemian nights".
  const { query } = songs.length ? words : readSongWords(withoutTalk(words.text));
  return { ...first, query, ...(also.length && { also }) };
}

/** "Halo, Low Tide and then Undertow" are three songs. */
async function findSongs(
  words: SongWords,
  avoid?: string,
): Promise<{ songs: FoundSong[]; unknown: readonly string[] }> {
  // Ids of the songs that earlier parts got, passed to findSong so that the next part can look for
  // a different one.
  const taken: string[] = [];
  const several = await findEach(words.text, async (said) => {
    const wish = readSongWords(said);
    const song = await findSong(wish, avoid, ...taken);
    // A song that matches just some of the words does not count, so the part stays without a song.
    if (!song || !asksOnlyFor(wish, song.track)) return undefined;
    taken.push(song.track.id);
    return song;
  });
  if (several) {
    // The same song can still turn up twice when there is no other choice. With taken as [x, x],
    // the second x has index 0 but stands at 1 and is dropped. This counts on `found` being in the
    // order of the pushes.
    const songs = several.found.filter(({ track }, at) => taken.indexOf(track.id) === at);
    const isQueued = (said: string) =>
      songs.some(({ track }) => asksOnlyFor(readSongWords(said), track));
    return { songs, unknown: several.unknown.filter((said) => !isQueued(said)) };
  }
  const song = await findSong(words, avoid);
  return { songs: song ? [song] : [], unknown: [] };
}

/** What the listener's words name beside these songs, as in "play Halo and Low Tide". */
export async function otherSongsIn(
  words: string,
  songs: readonly SongSummary[],
): Promise<string[]> {
  const wish = parseSongRequest(words);
  const named = await findEach(wish?.text ?? '', (said) =>
    songs.find((song) => asksOnlyFor(readSongWords(said), song)),
  );
  return named?.unknown ?? [];
}

/** Behind the current song, and behind the `earlier` ones of the same wish. */
async function playNext(
  tracks: readonly Track[],
  earlier: readonly string[] = [],
): Promise<SongRequestResult[]> {
  // Built from the whole list, so a song that is already waiting is still reported as found
  // although it is not queued again.
  const found = tracks.map((track) => ({ query: track.title, found: songSummary(track) }));
  // A host may ask for a song once more before the next one.
  const fresh = tracks.filter(({ id }) => !earlier.includes(id));
  if (fresh.length === 0) return found;
  await player.playNext(fresh);
  // Read after the call above, which has just changed the queue.
  const { queue, index } = player.state;
  // The station may have the same songs right behind them.
  const behind = queue.slice(index + 1 + fresh.length).slice(0, earlier.length);
  const waiting = behind.findIndex(({ id }) => !earlier.includes(id));
  // Counts the earlier songs that still wait, without a gap, behind the fresh ones; those already
  // played are no longer there.
  const before = waiting < 0 ? behind.length : waiting;
  // With a and b waiting and c fresh, the queue is "current c a b" and c moves from 1 to 3.
  // Several fresh songs keep their order, because taking the front one away brings the next to the
  // same place.
  if (before) for (const _ of fresh) player.moveInQueue(index + 1, index + fresh.length + before);
  return found;
}

const isAway = ({ ref }: Track, query: string): SongRequestResult => ({
  query,
  offline: deviceNameOfRef(ref),
});

/** Queues a song that is known, in whichever copy plays now; else looks for the words. */
async function queueSongById(
  id: string | undefined,
  text: string,
  avoid?: string,
  earlier?: readonly string[],
): Promise<SongRequestResult> {
  const library = await libraryTracks();
  const isIt = (track: Track) => track.id === id;
  // A song can play before the library has it, so the queue is searched as well.
  const track = tracksById(library).get(id ?? '') ?? player.state.queue.find(isIt);
  if (!track) {
    // A host may pass on "that song" without a usable id; then the current song is meant. The
    // inner call gets no `avoid`, so it cannot come back here.
    if (avoid && avoid !== id && pointsBack(readSongWords(text).query))
      return queueSongById(avoid, '');
    const query = songText(text);
    return query
      ? requestByWords({ query, said: query, text }, avoid, earlier)
      : { query: id ?? '' };
  }
  const query = text || track.title;
  // The id may belong to a copy on a device that is away while another copy can play.
  const copy = playableCopy(track, library, isRemoteDeviceAvailable);
  if (!copy) return isAway(track, query);
  const [queued] = await playNext([copy], earlier);
  return { ...queued, query };
}

const refusals = {
  own: true,
  anyapp: 'Another music app is playing, so songs cannot be queued from here',
  live: 'A live radio stream is playing, so songs cannot be queued',
} as const;

/** How the hosts' tools queue songs. */
export function musicHooks(radio: RequestContext): MusicHooks {
  // Without turns, two calls for the same wish could both read `before` ahead of either storing
  // its songs, and the order would be lost.
  const inTurn = serial();
  // Keyed by the wish object itself, so calls belong together when they pass the same object. A
  // call without one gets a new object and has no earlier songs.
  const queuedFor = new WeakMap<object, SongSummary[]>();
  return {
    canQueue: () => refusals[radio.music],
    queue: (query, trackId, wish = {}) =>
      inTurn(async () => {
        if (radio.music !== 'own') return undefined;
        const before = queuedFor.get(wish) ?? [];
        const earlier = before.map(({ id }) => id);
        const result = await queueSongById(trackId, query, radio.currentId, earlier);
        queuedFor.set(wish, [...before, ...queuedSongs(result)]);
        if (before.length) result.before = before;
        return radio.queued(result);
      }),
  };
}
