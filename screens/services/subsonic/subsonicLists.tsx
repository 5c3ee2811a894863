/*
 * Loads and draws what a browse tab or a search finds on a Subsonic server. For a tab, load
 * fetches one kind of thing and tags the answer with its view, and SubsonicBrowseView picks the
 * list by that tag. Both components look at the error first, then at missing data, then at empty
 * results. The client that fetched the data also goes to the rows, which need it for covers and
 * imports.
 */
import { Button, errorText, useAsync } from '@/components';
import { importSubsonicStarred, type SubsonicClient } from '@/core/services';
import { ActionButton, ServiceEmpty, ServiceListSkeleton } from '../parts';
import {
  SubsonicAlbumList,
  SubsonicArtistList,
  SubsonicPlaylistList,
  SubsonicSongList,
} from './subsonicRows';

export type SubsonicView = 'playlists' | 'albums' | 'artists' | 'starred';

/**
 * The albums tab makes one request with this number, in order of name, and does not ask for a
 * further batch.
 */
const albumsShown = 200;

/**
 * The constant assertions keep view a literal in each answer, so TypeScript can tell from it which
 * field is present. A new view needs a case here and one in the component's switch.
 */
const load = async (client: SubsonicClient, view: SubsonicView) => {
  switch (view) {
    case 'playlists':
      return { view, playlists: await client.playlists() } as const;
    case 'albums':
      return { view, albums: await client.albumList('alphabeticalByName', albumsShown) } as const;
    case 'artists':
      return { view, artists: await client.artists() } as const;
    case 'starred':
      return { view, starred: await client.starred() } as const;
  }
};

interface BrowseViewProps {
  client: SubsonicClient;
  view: SubsonicView;
}

export function SubsonicBrowseView({ client, view }: BrowseViewProps) {
  // Another tab or another client starts a new load. The function is made on each render, so these
  // two values decide when it runs, not the function itself.
  const { data, error, reload } = useAsync(() => load(client, view), [client, view]);
  // The error goes before data, so a failed load is shown even if an earlier answer is still held.
  if (error !== undefined) {
    return (
      <ServiceEmpty
        icon="cloud-off"
        title="Your server is not answering"
        description={errorText(error)}
        action={<Button onClick={reload}>Try again</Button>}
      />
    );
  }
  if (!data) return <ServiceListSkeleton />;
  // The tag in the data decides, not the view prop. If playlists are still held just after a
  // switch to albums, the prop would lead to data.albums, which that answer lacks, and reading its
  // length would throw.
  switch (data.view) {
    case 'playlists':
      return data.playlists.length ? (
        <SubsonicPlaylistList client={client} playlists={data.playlists} />
      ) : (
        <ServiceEmpty icon="list-music" title="No playlists on your server yet" />
      );
    case 'albums':
      return data.albums.length ? (
        <SubsonicAlbumList client={client} albums={data.albums} />
      ) : (
        <ServiceEmpty icon="album" title="No albums on your server yet" />
      );
    case 'artists':
      return data.artists.length ? (
        <SubsonicArtistList client={client} artists={data.artists} />
      ) : (
        <ServiceEmpty icon="user" title="No artists on your server yet" />
      );
    // Songs and albums are judged apart: 3 songs and no albums draw the song list alone, and the
    // note appears when both are empty. The button stands in either case and imports through the
    // client, not from the songs drawn here.
    case 'starred': {
      const { songs, albums } = data.starred;
      return (
        <>
          <div>
            <ActionButton
              variant="primary"
              icon="heart"
              success="Starred songs added as liked"
              onRun={() => importSubsonicStarred(client)}
            >
              Add starred to my likes
            </ActionButton>
          </div>
          {songs.length > 0 && (
            <SubsonicSongList client={client} songs={songs} label="Starred songs" />
          )}
          {albums.length > 0 && <SubsonicAlbumList client={client} albums={albums} />}
          {!songs.length && !albums.length && (
            <ServiceEmpty
              icon="heart"
              title="Nothing starred yet"
              description="Star songs or albums in your server's app and they show up here."
            />
          )}
        </>
      );
    }
  }
}

export function SubsonicSearchResults({ client, q }: { client: SubsonicClient; q: string }) {
  // SubsonicBrowser draws this for a q that is trimmed and not empty, and a changed q searches
  // again.
  const { data, error } = useAsync(() => client.search(q), [client, q]);
  if (error !== undefined) {
    return <ServiceEmpty icon="cloud-off" title="Search failed" description={errorText(error)} />;
  }
  if (!data) return <ServiceListSkeleton />;
  const { songs, albums, artists } = data;
  if (!songs.length && !albums.length && !artists.length) {
    return <ServiceEmpty icon="search" title={`Nothing for "${q}"`} />;
  }
  // Artists appear when neither songs nor albums were found. With 4 artists and no other match
  // they are listed; with 4 artists and 1 song, the song is shown alone.
  return (
    <>
      {songs.length > 0 && <SubsonicSongList client={client} songs={songs} label="Songs" />}
      {albums.length > 0 && <SubsonicAlbumList client={client} albums={albums} />}
      {!songs.length && !albums.length && <SubsonicArtistList client={client} artists={artists} />}
    </>
  );
}
