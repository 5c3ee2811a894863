/*
 * Supplies the lists behind the library's tabs. They read tracks or playlists from `libraryStore`,
 * narrow them and leave the drawing to shared components. `useSongs` feeds songs, albums and
 * artists: it takes out copies first and then keeps one source if asked. The tabs are memoized, so
 * a render of the page that leaves their props alone, such as typing that runs ahead of the
 * deferred search, does not render them again.
 */
import { memo, useDeferredValue, useMemo } from 'react';
import { EmptyState } from '@/components';
import type { TrackSource } from '@/core/db';
import { filterTracks, libraryStore, type SortKey, type WithoutCopies } from '@/core/music';
import { libraryDialogs } from '@/stores';
import type { FilePickers } from './addMusic/filePickers';
import { Albums, Artists } from './collections';
import { likedOf } from './groups';
import { ListBar } from './listBar';
import { hasWords, matching, nameOf } from './matching';
import { SortedSongs } from './sortedSongs';
import { LikedTile, NewTile, PlaylistTile, TileGrid } from './tiles';
import { useCopies } from './trackList/copies';
import { TrackList } from './trackList/trackList';

interface CollectionProps {
  search: string;
  /** Only songs from there. */
  source?: TrackSource;
}

/** All songs once, or those of one source. */
function useSongs(source?: TrackSource): WithoutCopies {
  // While songs pour in, the list is drawn in pieces, and the page answers in between.
  const all = useCopies(useDeferredValue(libraryStore((state) => state.tracks)));
  // Without a source, `all` is handed on as the same object, so nothing below sees a change. With
  // one, only `tracks` is narrowed, and `alsoOn` stays whole.
  return useMemo(
    () =>
      source ? { ...all, tracks: all.tracks.filter((track) => track.source === source) } : all,
    [all, source],
  );
}

/**
 * Defined once outside the component, so the same array is passed on each render.
 */
const orders: readonly SortKey[] = ['added', 'title', 'artist', 'album', 'plays', 'recent'];

export interface SongsTabProps extends CollectionProps {
  order: SortKey;
  onOrder(order: SortKey): void;
}

/**
 * The order belongs to the parent; this tab only hands it to `SortedSongs` and reports a change
 * through `onOrder`.
 */
export const SongsTab = memo(function SongsTab({ search, source, order, onOrder }: SongsTabProps) {
  const { tracks, alsoOn } = useSongs(source);
  return (
    <SortedSongs
      tracks={tracks}
      search={search}
      order={order}
      orders={orders}
      onOrder={onOrder}
      alsoOn={alsoOn}
      from="Your library"
    />
  );
});

/**
 * The source is applied before the songs reach `Albums`, so an album spread over two sources is
 * built from the songs of the chosen one alone.
 */
export const AlbumsTab = memo(function AlbumsTab({ search, source }: CollectionProps) {
  return <Albums songs={useSongs(source).tracks} search={search} none="No albums yet" />;
});

export const ArtistsTab = memo(function ArtistsTab({ search, source }: CollectionProps) {
  return <Artists songs={useSongs(source).tracks} search={search} none="No artists yet" />;
});

interface PlaylistsTabProps {
  search: string;
  pickers: FilePickers;
}

export const PlaylistsTab = memo(function PlaylistsTab({ search, pickers }: PlaylistsTabProps) {
  const playlists = libraryStore((state) => state.playlists);
  // `likedOf` gives the same array as long as the tracks are the same. A plain `filter` in this
  // selector would return a new array on each read, which the store would take for a change.
  const liked = libraryStore((state) => likedOf(state.tracks));
  // The fixed tiles are not search results, so they make way while there is something to search
  // for. They need keys because they are given as an array.
  const searching = hasWords(search);
  return (
    <TileGrid>
      {!searching && [
        <NewTile
          key="new"
          icon="plus"
          title="New playlist"
          desc="Start from scratch"
          onClick={() => libraryDialogs.newPlaylist()}
        />,
        <NewTile
          key="import"
          icon="file-music"
          title="Import playlist"
          desc="M3U, M3U8 or PLS file"
          onClick={pickers.pickPlaylist}
        />,
        <LikedTile key="liked" tracks={liked} />,
      ]}
      {matching(playlists, nameOf, search).map((playlist) => (
        <PlaylistTile key={playlist.id} playlist={playlist} />
      ))}
    </TileGrid>
  );
});

export const LikedTab = memo(function LikedTab({ search }: { search: string }) {
  // Copies are sorted out among the liked songs alone, not in the whole library as in `useSongs`.
  const { tracks, alsoOn } = useCopies(libraryStore((state) => likedOf(state.tracks)));
  // The bar and the list get the same `shown`, so both deal with the songs that match. When it is
  // empty, the search words decide whether the text speaks of no match or explains how to like a
  // song.
  const shown = useMemo(() => filterTracks(tracks, search), [tracks, search]);
  return (
    <section aria-label="Liked songs">
      <ListBar tracks={shown} />
      <TrackList
        tracks={shown}
        alsoOn={alsoOn}
        from="Liked songs"
        to="/library/liked"
        empty={
          hasWords(search) ? (
            <EmptyState size="compact" icon="heart" title="No liked songs match" />
          ) : (
            <EmptyState
              size="compact"
              icon="heart"
              title="Songs you like show up here"
              description="Tap the heart on any song to save it here."
            />
          )
        }
      />
    </section>
  );
});
