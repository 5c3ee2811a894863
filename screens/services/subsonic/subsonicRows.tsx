/*
 * Holds the rows for songs, albums, playlists and artists of a Subsonic server, with the text
 * helpers and the station maker they share with the detail pages. A pressed song imports its list
 * and plays from there. A pressed album, playlist or artist navigates to an address whose query
 * SubsonicBrowser reads, and nothing is imported until its menu or page asks for it. Covers are
 * addressed through the client, so it is passed to each list.
 */
import { navigate, runAction } from '@/components';
import {
  importSubsonicAlbum,
  importSubsonicPlaylist,
  importSubsonicSongs,
  playableSongs,
  type SubsonicAlbum,
  type SubsonicArtist,
  type SubsonicClient,
  type SubsonicPlaylist,
  type SubsonicSong,
} from '@/core/services';
import { clockText, countNoun } from '@/core/text';
import { playerStore } from '@/stores';
import { ServiceList, ServiceRow, ServiceRows } from '../parts';
import { makeServiceStation, playList } from '../play';
import { PlayMenu } from '../playMenu';

/**
 * Size asked for the cover in a row.
 */
const rowArt = 120;

interface ClientProps {
  client: SubsonicClient;
}

/**
 * An empty name falls through to title as well, and an album with neither is called "Album".
 */
export const subsonicAlbumTitle = ({ name, title }: SubsonicAlbum): string =>
  name || title || 'Album';

/**
 * Takes seconds and multiplies by 1000, since clockText is given milliseconds: 180 becomes 180000.
 * A count of 0 is still written, but a duration of 0 is left out. With both missing the result is
 * an empty string.
 */
export const subsonicMetaLine = (songCount?: number, seconds?: number): string =>
  joined(
    songCount !== undefined && countNoun(songCount, 'song'),
    seconds ? clockText(seconds * 1000) : undefined,
  );

/**
 * Drops false, undefined, empty strings and also 0, then puts dots between the rest: "Ana", 0,
 * undefined and "Live" give "Ana · Live". A zero that should be seen must come in as text, as the
 * song count does.
 */
export const joined = (...parts: (string | number | false | undefined)[]): string =>
  parts.filter(Boolean).join(' · ');

/**
 * Undefined for a missing or empty cover id, which lets the artist list fall back to another
 * picture.
 */
const artOf = (client: SubsonicClient, coverArt?: string) =>
  coverArt ? client.coverArtUrl(coverArt, rowArt) : undefined;

/**
 * The kind doubles as the query key, so it must match the names SubsonicBrowser takes from its
 * query. The id is encoded because a character such as & would end the value early: "a&b" goes out
 * as "a%26b".
 */
const open = (kind: 'playlist' | 'album' | 'artist', id: string) =>
  navigate(`/services/subsonic?${kind}=${encodeURIComponent(id)}`);

/** Its songs come into the library, and a station with hosts plays them. */
export async function makeSubsonicStation(
  client: SubsonicClient,
  { id, name }: Pick<SubsonicPlaylist, 'id' | 'name'>,
): Promise<void> {
  // Two ids are in play. The station refers to the library's playlist, known once the import is
  // done, while the seed is built from the server's id, so server playlist 7 gives "subsonic:7"
  // whatever id the library uses.
  const { playlist } = await importSubsonicPlaylist(client, id);
  await makeServiceStation(
    { kind: 'playlist', ref: playlist.id },
    { name, description: 'From your music server', seed: `subsonic:${id}` },
  );
}

interface SongListProps extends ClientProps {
  songs: readonly SubsonicSong[];
  label: string;
}

export function SubsonicSongList({ client, songs, label }: SongListProps) {
  // Song ids are compared with the ref of a Subsonic track alone, so an equal ref from another
  // source marks nothing.
  const current = playerStore(({ track }) =>
    track?.source === 'subsonic' ? track.ref : undefined,
  );
  // Videos are not brought in: the row pressed counts among what is.
  const playable = playableSongs(songs);
  return (
    <ServiceRows
      label={label}
      items={playable}
      row={(song, row) => {
        // The index and the import both use the playable list. For a video followed by songs A and
        // B, B is row 1 here but stands at 2 in songs, and that number would point past the
        // imported tracks.
        const play = () => playList(() => importSubsonicSongs(client, playable), row);
        return (
          <ServiceRow
            // A playlist may hold a song twice.
            key={`${song.id} ${row}`}
            title={song.title || 'Untitled'}
            subtitle={joined(song.artist, song.album)}
            src={artOf(client, song.coverArt)}
            current={current === song.id}
            onOpen={() => void runAction(play)}
            actions={
              <>
                {song.duration !== undefined && (
                  <span className="qn-service-row__time">{clockText(song.duration * 1000)}</span>
                )}
                <PlayMenu
                  title={song.title || 'song'}
                  load={() => importSubsonicSongs(client, [song])}
                  added="Added to your library"
                />
              </>
            }
          />
        );
      }}
    />
  );
}

export function SubsonicAlbumList({
  client,
  albums,
}: ClientProps & { albums: readonly SubsonicAlbum[] }) {
  return (
    <ServiceList label="Albums">
      {albums.map((album) => {
        const title = subsonicAlbumTitle(album);
        // Handed to the menu and run from there; pressing the row itself just opens the album
        // page.
        const load = () => importSubsonicAlbum(client, album.id);
        return (
          <ServiceRow
            key={album.id}
            title={title}
            subtitle={joined(album.artist, album.year)}
            src={artOf(client, album.coverArt)}
            icon="album"
            onOpen={() => open('album', album.id)}
            actions={<PlayMenu title={title} load={load} added="Album added to your library" />}
          />
        );
      })}
    </ServiceList>
  );
}

export function SubsonicPlaylistList({
  client,
  playlists,
}: ClientProps & { playlists: readonly SubsonicPlaylist[] }) {
  return (
    <ServiceList label="Playlists">
      {playlists.map((playlist) => {
        const { id, name, songCount, duration, coverArt } = playlist;
        // The import gives back the playlist and its tracks, and the menu's load unwraps the
        // tracks. Making a station runs an import of its own through makeSubsonicStation.
        const load = () => importSubsonicPlaylist(client, id);
        return (
          <ServiceRow
            key={id}
            title={name}
            subtitle={subsonicMetaLine(songCount, duration)}
            src={artOf(client, coverArt)}
            icon="list-music"
            onOpen={() => open('playlist', id)}
            actions={
              <PlayMenu
                title={name}
                load={async () => (await load()).tracks}
                added="Playlist added to your library"
                makeStation={() => makeSubsonicStation(client, playlist)}
              />
            }
          />
        );
      })}
    </ServiceList>
  );
}

/**
 * These rows have no menu, so an artist can just be opened. The server's cover goes first, and
 * artistImageUrl is used when there is no cover id.
 */
export const SubsonicArtistList = ({
  client,
  artists,
}: ClientProps & { artists: readonly SubsonicArtist[] }) => (
  <ServiceRows
    label="Artists"
    items={artists}
    row={({ id, name, albumCount, coverArt, artistImageUrl }) => (
      <ServiceRow
        key={id}
        round
        icon="user"
        title={name}
        subtitle={albumCount === undefined ? undefined : countNoun(albumCount, 'album')}
        src={artOf(client, coverArt) ?? artistImageUrl}
        onOpen={() => open('artist', id)}
      />
    )}
  />
);
