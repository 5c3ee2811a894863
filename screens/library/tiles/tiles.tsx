/*
 * Turns albums, artists, playlists and the liked songs into tiles, each with its route, cover,
 * meta text and play action. Album, artist and liked tiles play the tracks they are given. A
 * playlist holds only ids, so its songs are looked up in the library at the moment it is played.
 */
import { Artwork } from '@/components';
import type { PlaylistRecord, Track } from '@/core/db';
import { type Album, type Artist, libraryStore, tracksById } from '@/core/music';
import { playTracks } from '@/stores';
import { plainCount } from '../collection/counts';
import { LikedCover } from '../likedCover';
import { PlaylistCover } from '../playlistCover';
import { Tile } from './tile';

/** Pixels. */
const radius = 12;

/**
 * Starts at the first track and does not wait for the promise. Shuffle is off unless asked for, as
 * the artist tile does.
 */
const play = (tracks: readonly Track[], shuffle = false) => void playTracks(tracks, 0, { shuffle });

/**
 * The meta text adds the year only where there is one: "Artist · 1999", else just the artist.
 */
export const AlbumTile = ({ album }: { album: Album }) => {
  const { id, title, artist, year, artworkId, tracks } = album;
  return (
    <Tile
      to={`/library/albums/${id}`}
      label={`Album ${title} by ${artist}`}
      cover={<Artwork artworkId={artworkId} fluid radius={radius} icon="album" />}
      title={title}
      meta={year ? `${artist} · ${year}` : artist}
      onPlay={() => play(tracks)}
    />
  );
};

/**
 * Plays shuffled, unlike the other tiles here.
 */
export const ArtistTile = ({ artist }: { artist: Artist }) => {
  const { id, name, artworkId, tracks } = artist;
  return (
    <Tile
      to={`/library/artists/${id}`}
      label={`Artist ${name}`}
      cover={<Artwork artworkId={artworkId} fluid icon="user" />}
      round
      title={name}
      meta={plainCount(tracks.length, 'song')}
      onPlay={() => play(tracks, true)}
    />
  );
};

/**
 * The count is that of the entries, including songs this device lacks. A playlist without entries
 * gets no play button.
 */
export const PlaylistTile = ({ playlist }: { playlist: PlaylistRecord }) => {
  const { id, name, trackIds } = playlist;
  return (
    <Tile
      to={`/library/playlists/${id}`}
      label={`Playlist ${name}`}
      cover={<PlaylistCover playlist={playlist} fluid radius={radius} />}
      title={name}
      meta={`Playlist · ${plainCount(trackIds.length, 'song')}`}
      onPlay={trackIds.length ? () => play(songsOf(playlist)) : undefined}
    />
  );
};

/** Those that the library has; looked up when they are wanted. */
function songsOf({ trackIds }: PlaylistRecord): Track[] {
  // getState reads the store once without subscribing, so this works in a click handler and
  // library changes do not redraw the tile for it.
  const library = tracksById(libraryStore.getState().tracks);
  // An empty array adds nothing in flatMap, so unknown ids drop out: a, b, c without b gives a, c.
  // Order and repeated entries stay.
  return trackIds.flatMap((id) => library.get(id) ?? []);
}

/**
 * Plays the tracks in the order the caller passes them; with none it offers no play button.
 */
export const LikedTile = ({ tracks }: { tracks: readonly Track[] }) => (
  <Tile
    to="/library/liked"
    label="Liked songs"
    cover={<LikedCover fluid radius={radius} />}
    title="Liked songs"
    meta={plainCount(tracks.length, 'song')}
    onPlay={tracks.length ? () => play(tracks) : undefined}
  />
);
