/*
 * Brings songs, albums, playlists and starred music of a Subsonic server into the library. Each
 * import ends in importSubsonicSongs, which checks that the client's server is still the connected
 * one, drops videos, writes the tracks and then starts on the covers. Callers get the tracks
 * before the covers are there. The connection is checked after the lists were fetched, so a
 * sign-out during a slow answer keeps its songs out.
 */
import type { PlaylistRecord, Track } from '@/core/db';
import { type ServiceSong, unknownArtist, upsertTracks } from '@/core/music';
import { platformFetch } from '@/core/server';
import { coverSongs } from '../shared/covers';
import { saveImportedPlaylist } from '../shared/playlists';
import type { SubsonicClient, SubsonicSong } from './client';
import { notConnected, subsonicClient } from './connection';

const coverSize = 512;
const maxStarredAlbums = 50;

interface SongOptions {
  /** False leaves the covers out. */
  art?: boolean;
  /**
   * True marks each song as liked, whatever the server says about the single song.
   */
  liked?: boolean;
}

/** What a list of songs brings in: videos don't play here. */
export const playableSongs = (songs: readonly SubsonicSong[]): SubsonicSong[] =>
  songs.filter(({ isVideo, type }) => !isVideo && type !== 'video');

function subsonicSongTrack(song: SubsonicSong, liked: boolean): ServiceSong {
  return {
    source: 'subsonic',
    ref: song.id,
    title: song.title?.trim() || 'Untitled',
    artist: song.artist?.trim() || unknownArtist,
    album: song.album?.trim() ?? '',
    albumArtist: song.displayAlbumArtist || undefined,
    year: song.year || undefined,
    genre: song.genre || undefined,
    durationMs: Math.max(0, Math.round((song.duration ?? 0) * 1000)),
    ...((liked || song.starred) && { liked: true }),
  };
}

/** Another listener may have come since, and a sign-in that was given up is not used any more. */
async function mustBeConnected({ baseUrl }: SubsonicClient): Promise<void> {
  if ((await subsonicClient())?.baseUrl !== baseUrl) throw new Error(notConnected);
}

/** The covers follow: the address of one holds the sign-in, so it is used here and never stored. */
export async function importSubsonicSongs(
  client: SubsonicClient,
  songs: readonly SubsonicSong[],
  { art = true, liked = false }: SongOptions = {},
): Promise<Track[]> {
  await mustBeConnected(client);
  const playable = playableSongs(songs);
  const tracks = await upsertTracks(playable.map((song) => subsonicSongTrack(song, liked)));
  if (art) {
    // Songs and tracks are paired by position, so this relies on upsertTracks returning one track
    // for each song in the order given.
    const covers = playable.flatMap(({ coverArt }, i) => {
      const trackId = tracks[i]?.id;
      if (!coverArt || !trackId) return [];
      const url = client.coverArtUrl(coverArt, coverSize);
      return { id: `art:subsonic:${coverArt}`, url, trackId };
    });
    // Not awaited, so slow covers don't hold up the import. The connection is checked again before
    // each request, which ends the downloads after a sign-out.
    void coverSongs(covers, async (...asked) => {
      await mustBeConnected(client);
      return platformFetch(...asked);
    });
  }
  return tracks;
}

export async function importSubsonicPlaylist(
  client: SubsonicClient,
  playlistId: string,
): Promise<{ playlist: PlaylistRecord; tracks: Track[] }> {
  const { name, comment, entry } = await client.playlist(playlistId);
  const tracks = await importSubsonicSongs(client, entry);
  // The key holds the server and the playlist's id, so a second import finds the same playlist,
  // and equal ids on two servers stay apart.
  const playlist = await saveImportedPlaylist(`subsonic:${client.baseUrl}:${playlistId}`, {
    name,
    description: comment || undefined,
    trackIds: tracks.map(({ id }) => id),
    source: 'subsonic',
    coverId: tracks.find(({ artworkId }) => artworkId)?.artworkId,
  });
  return { playlist, tracks };
}

export async function importSubsonicAlbum(
  client: SubsonicClient,
  albumId: string,
): Promise<Track[]> {
  return importSubsonicSongs(client, (await client.album(albumId)).song);
}

export async function importSubsonicStarred(client: SubsonicClient): Promise<Track[]> {
  const { songs, albums } = await client.starred();
  const all = [...songs];
  for (const { id } of albums.slice(0, maxStarredAlbums)) {
    // Albums are fetched one after another, and one that fails is left out without ending the
    // import.
    const album = await client.album(id).catch(() => undefined);
    all.push(...(album?.song ?? []));
  }
  return importSubsonicSongs(client, all, { liked: true });
}
