import { db, listPlaylists, type PlaylistRecord, type Track, watchQuery } from '@/core/db';
import { createStore } from '@/core/flow';
import { oncePer } from './once';
import { compareTexts } from './order';
import { SongTable } from './songTable';
import { warmUp } from './warmUp';

export interface LibraryState {
  /** All songs, newest first. Those that did not change stay the same objects. */
  tracks: readonly Track[];
  /** By name. */
  playlists: readonly PlaylistRecord[];
  /** The songs were read. */
  ready: boolean;
}

export const libraryStore = createStore<LibraryState>(() => ({
  tracks: [],
  playlists: [],
  ready: false,
}));

const songs = new SongTable({
  table: db.tracks,
  onChange: (tracks) => libraryStore.setState({ tracks, ready: true }),
});

/** The store follows a moment behind; this waits for all that was written before the call. */
export const libraryTracks = (): Promise<readonly Track[]> => songs.current();

export function watchLibrary(): () => void {
  const stopped = new AbortController();
  void libraryTracks()
    .then((tracks) => warmUp(tracks, stopped.signal))
    .catch((error) => console.error('[tembrel] could not read the library', error));
  const stop = watchQuery(listPlaylists, (playlists) =>
    // The database puts "indie" behind "Workout".
    libraryStore.setState({ playlists: playlists.sort((a, b) => compareTexts(a.name, b.name)) }),
  );
  return () => {
    stopped.abort();
    stop();
    songs.stop();
  };
}

export const tracksById = oncePer(
  (tracks: readonly Track[]): ReadonlyMap<string, Track> =>
    new Map(tracks.map((track) => [track.id, track])),
);
