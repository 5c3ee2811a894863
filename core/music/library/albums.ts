/*
 * Groups songs into albums and artists under ids worked out from their tags and folders. Each
 * group becomes a record, unless the same songs gave one before: finished records are remembered
 * by the first song of their group. An artist's albums come from the same grouping, run over that
 * artist's songs alone, so both uses share one memory of albums.
 */
import type { Track } from '@/core/db';
import { hash53 } from '@/core/text';
import { type Group, groupBy } from './groups';
import { nameKey, oncePerName } from './nameKey';
import { oncePer } from './once';
import { compareTexts, trackOrder } from './order';
import { unknownAlbum, unknownArtist } from './unknown';

export interface Album {
  id: string;
  title: string;
  artist: string;
  tracks: Track[];
  durationMs: number;
  /** When its newest song was added. */
  addedAt: number;
  year?: number;
  artworkId?: string;
}

export interface Artist {
  id: string;
  name: string;
  tracks: Track[];
  albums: Album[];
  artworkId?: string;
}

export const variousArtists = 'Various artists';

export const albumArtistOf = ({ albumArtist, artist }: Track): string =>
  albumArtist || artist || unknownArtist;

/**
 * The path without its last part: `a/1.mp3` gives the key of `a`. A file with no path, or with no
 * folder in it, gives an empty key, and its artist then tells the album apart.
 */
function folderKey({ file }: Track): string {
  const end = file?.path?.lastIndexOf('/') ?? -1;
  return end > 0 ? nameKey(file?.path?.slice(0, end)) : '';
}

const albumHash = oncePerName((key) => `al-${hash53(key)}`);

/** Without an album artist the folder tells songs apart, so that a compilation stays one album. */
export const albumId: (track: Track) => string = oncePer((track) => {
  const folder = track.albumArtist ? '' : folderKey(track);
  // The prefix keeps a folder from being taken for an artist of the same name.
  const owner = folder ? `dir:${folder}` : nameKey(albumArtistOf(track));
  // The zero character parts owner and title, so that `ab` with `c` and `a` with `bc` do not
  // become one key.
  return albumHash(`${owner}\0${nameKey(track.album || unknownAlbum)}`);
});

const artistHash = oncePerName((name) => `ar-${hash53(nameKey(name || unknownArtist))}`);
export const artistId = (name?: string): string => artistHash(name);

/** Internet radio belongs to no album and no artist. */
const withoutRadio = (tracks: readonly Track[]) =>
  tracks.filter(({ source }) => source !== 'stream');

export function groupAlbums(tracks: readonly Track[]): Album[] {
  return [...groupBy(withoutRadio(tracks), albumId)]
    .map(([id, songs]) => sameGroup(albums, songs, () => albumOf(id, songs)))
    .sort((a, b) => compareTexts(a.title, b.title));
}

export function groupArtists(tracks: readonly Track[]): Artist[] {
  return [...groupBy(withoutRadio(tracks), ({ artist }) => artistId(artist))]
    .map(([id, songs]) => sameGroup(artists, songs, () => artistOf(id, songs)))
    .sort((a, b) => compareTexts(a.name, b.name));
}

type Known<T> = WeakMap<Track, { songs: readonly Track[]; group: T }>;

/**
 * Songs are compared as objects, so a changed song must come as a new object; one changed in place
 * would bring back its old album. The weak keys let a record go together with its first song.
 */
const albums: Known<Album> = new WeakMap();
const artists: Known<Artist> = new WeakMap();

/** After a change of one song only its own album and artist are worked out again. */
function sameGroup<T>(known: Known<T>, songs: Readonly<Group<Track>>, make: () => T): T {
  const before = known.get(songs[0]);
  // Order counts too: the same songs in another order are a new group.
  if (before?.songs.length === songs.length && songs.every((song, i) => song === before.songs[i]))
    return before.group;
  const group = make();
  known.set(songs[0], { songs, group });
  return group;
}

/** The artist under whom the songs of one album stand. */
export function sharedArtist(songs: Readonly<Group<Track>>): string {
  const artist = albumArtistOf(songs[0]);
  // Songs with an album artist are already grouped by it, and another spelling such as `DUSK` for
  // `Dusk` must not make the album a mixed one.
  const mixed = songs.some((song) => !song.albumArtist && albumArtistOf(song) !== artist);
  return mixed ? variousArtists : artist;
}

function albumOf(id: string, songs: Readonly<Group<Track>>): Album {
  // Title, year and cover follow the order given, not the track order. `toSorted` leaves `songs`
  // as it is, which matters because `sameGroup` keeps that list for its next comparison.
  return {
    id,
    title: songs[0].album || unknownAlbum,
    artist: sharedArtist(songs),
    tracks: songs.toSorted(trackOrder),
    durationMs: songs.reduce((sum, { durationMs }) => sum + (durationMs || 0), 0),
    addedAt: songs.reduce((latest, { addedAt }) => Math.max(latest, addedAt), 0),
    year: songs.find(({ year }) => year)?.year,
    artworkId: artworkOf(songs),
  };
}

/**
 * The albums hold only this artist's songs. A compilation thus has the same id here as in the
 * whole library, but fewer tracks.
 */
const artistOf = (id: string, songs: Readonly<Group<Track>>): Artist => ({
  id,
  name: songs[0].artist || unknownArtist,
  tracks: [...songs],
  albums: groupAlbums(songs),
  artworkId: artworkOf(songs),
});

const artworkOf = (songs: readonly Track[]) => songs.find(({ artworkId }) => artworkId)?.artworkId;
