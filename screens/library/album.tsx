/*
 * Shows the album whose id is in the route, with its header, menu and numbered songs. The album is
 * not looked up but grouped afresh from the library's tracks, so the page follows changes in the
 * store and turns into the "not found" page when no track has that id any more. The same track
 * list feeds the header's play buttons, the menu entries and the list below.
 */
import { useMemo } from 'react';
import { Artwork, navigate, Page, type ScreenProps } from '@/components';
import {
  type Album as AlbumGroup,
  albumId,
  artistId,
  groupAlbums,
  libraryStore,
  variousArtists,
} from '@/core/music';
import { formatDuration } from '@/core/text';
import { addTracksToQueue, libraryDialogs } from '@/stores';
import { type ActionMenuItem, MenuButton } from './actionMenu/actionMenu';
import { CollectionHero } from './collection/collectionHero';
import { plainCount } from './collection/counts';
import { Missing } from './collection/missing';
import { useCopies } from './trackList/copies';
import { TrackList } from './trackList/trackList';

const backTo = '/library?tab=albums';

export function Album({ params: { id } }: ScreenProps) {
  const { tracks, alsoOn } = useCopies(libraryStore((state) => state.tracks));
  // Filtering first leaves groupAlbums only this album's songs. When none match, the first group
  // is undefined, which the check below handles. The work is repeated only when the tracks or the
  // id change.
  const album = useMemo(
    () => groupAlbums(tracks.filter((track) => albumId(track) === id))[0],
    [tracks, id],
  );
  if (!album) {
    return (
      <Missing what="Album" icon="album" why="Its songs may have been deleted." backTo={backTo} />
    );
  }
  const { title, artist, year, artworkId, durationMs } = album;
  return (
    <Page>
      <CollectionHero
        kind="Album"
        title={title}
        meta={
          <>
            <b>{artist}</b>
            {year && ` · ${year}`} · {plainCount(album.tracks.length, 'song')},{' '}
            {formatDuration(durationMs)}
          </>
        }
        cover={<Artwork artworkId={artworkId} fluid radius={14} icon="album" />}
        colorFrom={artworkId}
        tracks={album.tracks}
        actions={
          <MenuButton
            label="More"
            menuLabel="Album actions"
            variant="solid"
            size="lg"
            items={() => menuItems(album)}
          />
        }
        backTo={backTo}
      />
      <TrackList
        tracks={album.tracks}
        numbered
        alsoOn={alsoOn}
        label={`Songs on ${title}`}
        from={`Album · ${title}`}
      />
    </Page>
  );
}

/**
 * MenuButton calls this once its menu has been opened and on each render after that, so the
 * entries act on the album as it is then.
 */
const menuItems = ({ tracks, artist }: AlbumGroup): ActionMenuItem[] => [
  { icon: 'list-end', label: 'Add to queue', onSelect: () => addTracksToQueue(tracks) },
  {
    icon: 'list-plus',
    label: 'Add to playlist',
    onSelect: () => libraryDialogs.addToPlaylist(tracks),
  },
  {
    icon: 'user',
    label: 'Go to artist',
    hidden: artist === variousArtists,
    // The id comes from the first song's artist, not from the album's. The artist page filters
    // tracks by the same artistId function, so the two ids agree.
    onSelect: () => navigate(`/library/artists/${artistId(tracks[0]?.artist)}`),
  },
];
