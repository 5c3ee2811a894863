/*
 * Reads playlists, liked songs and search results from Spotify and stores chosen ones as the app's
 * own tracks and playlists. Lists are fetched page by page up to a limit, and entries that cannot
 * be played are dropped on reading. An import stores the songs first, because the playlist is
 * saved with the ids of the stored tracks. Covers are fetched without being awaited, so an import
 * can return before they are there.
 */
import { getBlob, type PlaylistRecord, type Track } from '@/core/db';
import { type ServiceSong, unknownArtist, upsertTracks } from '@/core/music';
import { coverSongs } from '../shared/covers';
import { addPlaylistCover, saveImportedPlaylist } from '../shared/playlists';
import { spotifyApi } from './api';
import { SpotifyApiError } from './errors';
import { setSpotifyDisplayName } from './signIn';

const pageSize = 50;
const maxPlaylists = 500;
/**
 * With full pages of 50 this means up to 40 requests for one list, sent one after the other.
 */
const maxSongs = 2000;
const maxFound = 10;
const coverWidth = 300;

export interface SpotifyImage {
  url: string;
  width?: number | null;
}

interface SpotifyArtist {
  name: string;
}

export interface SpotifyTrack {
  name?: string;
  artists?: SpotifyArtist[];
  album?: {
    id?: string;
    name?: string;
    artists?: SpotifyArtist[];
    release_date?: string;
    images?: SpotifyImage[];
  };
  duration_ms?: number;
  uri: string;
  type?: string;
  is_local?: boolean;
  is_playable?: boolean;
}

export interface SpotifyPlaylist {
  id: string;
  name: string;
  description?: string | null;
  images?: SpotifyImage[] | null;
  owner?: { id?: string; display_name?: string | null };
  collaborative?: boolean;
  items?: { total?: number };
  /** The older name of `items`. */
  tracks?: { total?: number };
}

interface Page<Item> {
  items?: Item[];
  next?: string | null;
}

/** A song in a list; older answers call it by the other name. */
interface Entry {
  item?: SpotifyTrack | null;
  track?: SpotifyTrack | null;
}

export const notOwnPlaylistText =
  'Spotify only lets your Spotify app read playlists you made or collaborate on, so this one cannot open here. To use it, open it in Spotify, choose Add to other playlist > New playlist, then open your copy here.';

export async function spotifyProfile(): Promise<{ id?: string; display_name?: string | null }> {
  const profile = (await spotifyApi<{ id?: string; display_name?: string | null }>('/me')) ?? {};
  // An account without a display name goes by its id; with neither, the stored name is left alone.
  const name = profile.display_name || profile.id;
  if (name) await setSpotifyDisplayName(name);
  return profile;
}

async function allPages<Item>(
  path: string,
  query: Record<string, string | number>,
  max: number,
): Promise<Item[]> {
  const items: Item[] = [];
  let page = await spotifyApi<Page<Item>>(path, { query });
  items.push(...(page?.items ?? []));
  while (page?.next && items.length < max) {
    // "next" is a whole address that already holds the query, so none is passed again.
    page = await spotifyApi<Page<Item>>(page.next);
    items.push(...(page?.items ?? []));
  }
  // The last page may overshoot: with a limit of 120 and pages of 50, 150 items are read and 30
  // cut off.
  return items.slice(0, max);
}

export const spotifyPlaylists = async (): Promise<SpotifyPlaylist[]> =>
  (
    await allPages<SpotifyPlaylist | null>('/me/playlists', { limit: pageSize }, maxPlaylists)
  ).filter((playlist) => playlist !== null);

/**
 * 0 can also mean that Spotify gave no total under either name.
 */
export const spotifyPlaylistSize = ({ items, tracks }: SpotifyPlaylist): number =>
  items?.total ?? tracks?.total ?? 0;

/** Without podcasts, the listener's own files and what Spotify doesn't play here. */
const playable = (songs: readonly (SpotifyTrack | null | undefined)[]): SpotifyTrack[] =>
  songs.filter(
    (song): song is SpotifyTrack =>
      !!song?.uri?.startsWith('spotify:track:') &&
      !song.is_local &&
      (song.type ?? 'track') === 'track' &&
      song.is_playable !== false,
  );

export async function spotifyPlaylistTracks(id: string): Promise<SpotifyTrack[]> {
  const path = `/playlists/${encodeURIComponent(id)}`;
  const read = (list: string, query = {}) =>
    allPages<Entry>(`${path}/${list}`, { limit: pageSize, ...query }, maxSongs);
  try {
    // A 400 or 404 on the newer path leads to a second try on the older one. Other errors, and
    // those of the second try, reach the outer catch.
    const entries = await read('items', { additional_types: 'track' }).catch((error) => {
      if (error instanceof SpotifyApiError && [400, 404].includes(error.status))
        return read('tracks');
      throw error;
    });
    // The reading of liked songs prefers the two names the other way round. An entry with neither
    // is dropped by the filter.
    return playable(entries.map(({ item, track }) => item ?? track));
  } catch (error) {
    // A 403 is taken at once as someone else's playlist. A server error is taken so only after the
    // owner has been looked up, which costs two more requests. An unreachable Spotify has status 0
    // and is passed on unchanged.
    const status = error instanceof SpotifyApiError ? error.status : 0;
    if (status === 403 || (status >= 500 && (await isOfSomeoneElse(path))))
      throw new SpotifyApiError(notOwnPlaylistText, 403);
    throw error;
  }
}

/**
 * Says yes only when both ids are known and differ and the playlist is not collaborative. If the
 * lookup itself fails the answer is no, so the caller keeps its first error.
 */
async function isOfSomeoneElse(path: string): Promise<boolean> {
  try {
    const [me, playlist] = await Promise.all([
      spotifyApi<{ id?: string }>('/me'),
      spotifyApi<SpotifyPlaylist>(path, { query: { fields: 'owner(id),collaborative' } }),
    ]);
    const ownerId = playlist?.owner?.id;
    return !playlist?.collaborative && !!ownerId && !!me?.id && ownerId !== me.id;
  } catch {
    return false;
  }
}

export async function spotifyLikedTracks(max = maxSongs): Promise<SpotifyTrack[]> {
  const entries = await allPages<Entry>('/me/tracks', { limit: pageSize }, max);
  return playable(entries.map(({ item, track }) => track ?? item));
}

export async function searchSpotify(text: string, limit = maxFound): Promise<SpotifyTrack[]> {
  const q = text.trim();
  // A blank search ends here without a request.
  if (!q) return [];
  const query = { q, type: 'track', limit: Math.min(maxFound, limit) };
  const found = await spotifyApi<{ tracks?: Page<SpotifyTrack> }>('/search', { query });
  return playable(found?.tracks?.items ?? []);
}

/** The picture nearest to the wanted width. */
export function pickImage(
  images: readonly SpotifyImage[] | null | undefined,
  width = coverWidth,
): string | undefined {
  // For a width of 300, pictures of 640 and 64 are off by 340 and 236, so the small one wins.
  // Pictures without a width are passed over unless none has one; then the first is taken. The
  // filter makes a new array, so sorting leaves the given list in its order.
  const off = (image: SpotifyImage) => Math.abs((image.width ?? 0) - width);
  const [nearest] = (images ?? [])
    .filter((image) => image.width)
    .sort((one, other) => off(one) - off(other));
  return (nearest ?? images?.[0])?.url;
}

const names = (artists: readonly SpotifyArtist[] = []) =>
  artists.map(({ name }) => name).join(', ');

function librarySong(song: SpotifyTrack, liked: boolean): ServiceSong {
  const { name, artists, album, duration_ms = 0, uri } = song;
  // "1999-05-01" gives 1999. A missing date gives NaN, which fails the check below and leaves the
  // year out.
  const year = Number(album?.release_date?.slice(0, 4));
  // The liked mark is left out rather than set to false, so a playlist import says nothing about
  // it either way.
  return {
    source: 'spotify',
    ref: uri,
    title: name || 'Untitled',
    artist: names(artists) || unknownArtist,
    album: album?.name ?? '',
    albumArtist: names(album?.artists) || undefined,
    year: year > 0 ? year : undefined,
    durationMs: Math.max(0, duration_ms),
    artUrl: pickImage(album?.images),
    ...(liked && { liked: true }),
  };
}

/** The songs are there at once, and show Spotify's own pictures until their covers follow. */
export async function importSpotifyTracks(
  songs: readonly SpotifyTrack[],
  { liked = false } = {},
): Promise<Track[]> {
  // Songs and stored tracks are paired by position below, so this relies on getting one track per
  // song in the same order.
  const tracks = await upsertTracks(songs.map((song) => librarySong(song, liked)));
  const covers = songs.flatMap(({ album }, at) => {
    const url = pickImage(album?.images);
    const trackId = tracks[at]?.id;
    // Songs of one album share a cover id. A song without an album id, picture or stored track
    // adds no cover.
    return album?.id && url && trackId ? { id: `art:spotify:${album.id}`, url, trackId } : [];
  });
  void coverSongs(covers);
  return tracks;
}

export interface ImportedPlaylist {
  playlist: PlaylistRecord;
  tracks: Track[];
}

const ids = (tracks: readonly Track[]) => tracks.map(({ id }) => id);

/** `songs`: its songs, where they are known already. */
export async function importSpotifyPlaylist(
  { id, name, description, images }: SpotifyPlaylist,
  songs?: readonly SpotifyTrack[],
): Promise<ImportedPlaylist> {
  const tracks = await importSpotifyTracks(songs ?? (await spotifyPlaylistTracks(id)));
  const pictureId = `art:spotify-pl:${id}`;
  // A picture kept from an earlier import is used at once; otherwise the first song's artwork
  // stands in, and an empty playlist has none.
  const playlist = await saveImportedPlaylist(`spotify:${id}`, {
    name,
    description: plainText(description ?? '') || undefined,
    trackIds: ids(tracks),
    source: 'spotify',
    coverId: (await getBlob(pictureId))?.id ?? tracks[0]?.artworkId,
  });
  const picture = pickImage(images);
  // Not awaited, so the playlist returned here may not show its own picture yet.
  if (picture) void addPlaylistCover(playlist.id, pictureId, picture);
  return { playlist, tracks };
}

/**
 * Uses a fixed key in place of a Spotify id, as liked songs are not a playlist with an id of its
 * own here.
 */
export async function importSpotifyLiked(max = maxSongs): Promise<ImportedPlaylist> {
  const tracks = await importSpotifyTracks(await spotifyLikedTracks(max), { liked: true });
  const playlist = await saveImportedPlaylist('spotify:liked', {
    name: 'Liked Songs (Spotify)',
    trackIds: ids(tracks),
    source: 'spotify',
    coverId: tracks[0]?.artworkId,
  });
  return { playlist, tracks };
}

/** Spotify's descriptions hold links and escaped letters. */
const plainText = (text: string): string =>
  text
    .replace(/<[^>]*>/g, '')
    .replaceAll('&amp;', '&')
    .replace(/&#x27;|&#39;/g, "'")
    .replaceAll('&quot;', '"')
    .trim();
