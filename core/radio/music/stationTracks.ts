/*
 * Collects the songs that a station can play now and says which devices' songs had to stay out.
 * Another app or a live stream among the sources settles the matter at once. Otherwise the chosen
 * songs are cut down to those within reach and not known to fail, and a focus then narrows them
 * further. A step that would leave nothing is undone, so a station falls silent only when its
 * sources hold no songs.
 */
import { getPlaylist, type Station, type StationSource, type Track } from '@/core/db';
import {
  allowsFocus,
  focusTest,
  getFocus,
  libraryTracks,
  serverTrackRecord,
  tracksById,
} from '@/core/music';
import { shuffled, unplayableIds } from '@/core/player';
import { serverClient, serverLibrary } from '@/core/server';
import { isSong, withinReach } from './reach';
import type { BuildOptions, StationTracks } from './types';

/** The songs of a station, from the sources chosen for it. */
export async function stationTracks(
  station: Station,
  { random, focus: given }: BuildOptions = {},
): Promise<StationTracks> {
  const { sources, shuffle } = station;
  if (sources.some(({ kind }) => kind === 'anyapp'))
    return { tracks: [], anyApp: true, leftOut: [] };

  const library = await libraryTracks();
  const stream = liveStream(sources, library);
  if (stream) return { tracks: [stream], live: true, leftOut: [] };

  const chosen = await chosenSongs(sources, library);
  // If the list of failed songs cannot be read, none counts as failed, which is better than no
  // music.
  const failed = await unplayableIds().catch(() => new Set<string>());
  const plays = ({ id }: Track) => !failed.has(id);
  const near = withinReach(chosen, library);
  // Songs that will not play now are still better than a station without any.
  const reached = orElse(near.tracks, chosen);
  // If every song within reach has failed before, they are offered all the same: reached [a] with
  // a failed still gives [a].
  const own = orElse(reached.filter(plays), reached);

  // Undefined reads the stored focus, while null from the caller means to build without one.
  const focus = allowsFocus(station)
    ? given === undefined
      ? await getFocus(station.id)
      : given
    : undefined;
  if (focus) {
    // The library scope leaves the station's sources behind, so reach is worked out anew and its
    // own `leftOut` is reported.
    const everything = focus.scope === 'library' && withinReach(library.filter(isSong), library);
    const from = everything ? everything.tracks.filter(plays) : own;
    const tracks = from.filter(focusTest(focus));
    // Returned unshuffled, with the focus, so whoever orders the songs can follow its picks.
    if (tracks.length) return { tracks, leftOut: (everything || near).leftOut, focus };
  }
  return {
    tracks: shuffle ? shuffled(own, random) : own,
    leftOut: near.leftOut,
    ...(focus && { focusEnded: focus }),
  };
}

const orElse = (tracks: Track[], others: Track[]) => (tracks.length ? tracks : others);

function liveStream(
  sources: readonly StationSource[],
  library: readonly Track[],
): Track | undefined {
  for (const { kind, ref = '' } of sources) {
    // A stream that has been deleted is not in the map, so the search goes on with the next
    // source.
    const track = kind === 'stream' && tracksById(library).get(ref);
    if (track) return track;
  }
  return undefined;
}

async function chosenSongs(
  sources: readonly StationSource[],
  library: readonly Track[],
): Promise<Track[]> {
  // The map keeps the place of the first find, so the order of the sources decides and a song in
  // two of them plays once.
  const songs = new Map<string, Track>();
  for (const source of sources)
    for (const track of await sourceSongs(source, library))
      if (!songs.has(track.id)) songs.set(track.id, track);
  return [...songs.values()];
}

async function sourceSongs(
  { kind, ref = '' }: StationSource,
  library: readonly Track[],
): Promise<readonly Track[]> {
  switch (kind) {
    case 'library':
      return library.filter(isSong);
    case 'liked':
      return library.filter((track) => track.liked && isSong(track));
    case 'server': {
      const known = library.filter(({ source }) => source === 'server');
      return known.length ? known : serverSongs();
    }
    case 'playlist':
    case 'spotify-playlist':
    case 'youtube-playlist': {
      const ids = (await getPlaylist(ref))?.trackIds ?? [];
      // Ids that the library does not know turn into empty arrays and vanish. Repeats remain here
      // and are dropped by chosenSongs.
      return ids.flatMap((id) => tracksById(library).get(id) ?? []);
    }
    default:
      return [];
  }
}

/** They play before the library has taken them in. */
async function serverSongs(): Promise<Track[]> {
  if (!serverClient.available) return [];
  // A server that fails to answer counts as one without songs, so the other sources still play.
  const answer = await serverLibrary.tracks().catch(() => undefined);
  return answer?.tracks.map((song) => serverTrackRecord(song)) ?? [];
}
