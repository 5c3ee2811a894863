/*
 * Searches songs, albums, artists and playlists with one text field. The typed text is held in
 * LibrarySearch, and a deferred copy of it goes to Results, which filters the library and shows
 * one group for each kind that has matches. Submitting does not start the search, which follows
 * the typing; it only writes the text into the route.
 */
import { memo, type ReactNode, type SubmitEvent, useDeferredValue, useMemo, useState } from 'react';
import {
  EmptyState,
  navigate,
  Page,
  type ScreenProps,
  SectionHeader,
  TextField,
} from '@/components';
import { filterTracks, libraryStore } from '@/core/music';
import { albumsOf, artistsOf } from './groups';
import { albumText, hasWords, matching, nameOf } from './matching';
import { AlbumTile, ArtistTile, PlaylistTile, TileGrid } from './tiles';
import { useCopies } from './trackList/copies';
import { TrackList } from './trackList/trackList';
import './search.css';

/**
 * Both limits are applied after the filtering, so they cut the matches and not what is searched.
 */
const maxSongs = 50;
const maxTiles = 12;

/** Searches the whole library at once. */
export function LibrarySearch({ query }: ScreenProps) {
  // The route only gives the first value. From then on the field leads, and the route follows on
  // submit.
  const [text, setText] = useState(query.q ?? '');
  // The results may follow a moment behind the typing.
  const search = useDeferredValue(text);
  const remember = (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Replaces the history entry, so Back leaves the search and does not step through earlier
    // queries. The encoding keeps signs in the text from splitting the route: "a&b" becomes
    // "a%26b".
    navigate(`/library/search?q=${encodeURIComponent(text)}`, { replace: true });
  };
  return (
    <Page title="Search" back="/library">
      <form className="qn-search" onSubmit={remember}>
        <TextField
          type="search"
          icon="search"
          placeholder="Songs, albums, artists, playlists"
          aria-label="Search your library"
          value={text}
          onChange={setText}
          autoFocus
        />
      </form>
      {hasWords(search) ? (
        <Results search={search} />
      ) : (
        <EmptyState
          size="compact"
          icon="search"
          title="Search your library"
          description="Find songs, albums, artists and playlists."
        />
      )}
    </Page>
  );
}

/**
 * The memo is what makes the deferred text pay off: a keystroke first redraws the parent with the
 * old search, and Results is skipped then. The caller must pass a search with words, because
 * matching returns everything for one without.
 */
const Results = memo(function Results({ search }: { search: string }) {
  // Albums and artists are grouped from this reduced list too, so hidden copies do not come back
  // through them. alsoOn goes to the track list along with the songs.
  const { tracks, alsoOn } = useCopies(libraryStore((state) => state.tracks));
  const allPlaylists = libraryStore((state) => state.playlists);
  // The list below gets this cut array, so it holds no more than the first 50 matches.
  const songs = useMemo(() => filterTracks(tracks, search).slice(0, maxSongs), [tracks, search]);
  const albums = matching(albumsOf(tracks), albumText, search).slice(0, maxTiles);
  const artists = matching(artistsOf(tracks), nameOf, search).slice(0, maxTiles);
  const playlists = matching(allPlaylists, nameOf, search).slice(0, maxTiles);

  // Stands after all the hooks, which React needs to run in the same order on each drawing.
  if (!songs.length && !albums.length && !artists.length && !playlists.length) {
    return (
      <EmptyState
        size="compact"
        icon="search"
        title={`Nothing for "${search}"`}
        description="Check the spelling or try fewer words."
      />
    );
  }
  return (
    <>
      <Tiles title="Artists">
        {artists.map((artist) => (
          <ArtistTile key={artist.id} artist={artist} />
        ))}
      </Tiles>
      {songs.length > 0 && (
        <Group title="Songs">
          <TrackList tracks={songs} alsoOn={alsoOn} from={`Search · ${search}`} />
        </Group>
      )}
      <Tiles title="Albums">
        {albums.map((album) => (
          <AlbumTile key={album.id} album={album} />
        ))}
      </Tiles>
      <Tiles title="Playlists">
        {playlists.map((playlist) => (
          <PlaylistTile key={playlist.id} playlist={playlist} />
        ))}
      </Tiles>
    </>
  );
});

/**
 * Leaves out the heading as well when there are no tiles. The children must be an array, as the
 * map calls above give, because their length is read.
 */
const Tiles = ({ title, children }: { title: string; children: readonly ReactNode[] }) =>
  children.length > 0 && (
    <Group title={title}>
      <TileGrid>{children}</TileGrid>
    </Group>
  );

/**
 * Songs use this directly, since a track list does not belong in a tile grid.
 */
const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="qn-search-group">
    <SectionHeader title={title} />
    {children}
  </section>
);
