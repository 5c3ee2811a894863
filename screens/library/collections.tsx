/*
 * Draws the albums or artists of the given songs as tiles, narrowed by a search. Both components
 * group the songs first and then match the groups against the search, so a tile stands for its
 * whole group.
 */
import { EmptyState } from '@/components';
import type { Track } from '@/core/db';
import { albumsOf, artistsOf } from './groups';
import { albumText, hasWords, matching, nameOf } from './matching';
import { AlbumTile, ArtistTile, TileGrid } from './tiles';

interface CollectionsProps {
  songs: readonly Track[];
  search: string;
  /** Said when there are none, with or without a search. */
  none: string;
}

/** The albums that songs are on. */
export function Albums({ songs, search, none }: CollectionsProps) {
  const shown = matching(albumsOf(songs), albumText, search);
  if (!shown.length) {
    // A search without words counts as none, so an empty result then gets the caller's own text.
    const title = hasWords(search) ? 'No albums match' : none;
    return <EmptyState size="compact" icon="album" title={title} />;
  }
  return (
    <TileGrid>
      {shown.map((album) => (
        <AlbumTile key={album.id} album={album} />
      ))}
    </TileGrid>
  );
}

/** Who sings them. */
export function Artists({ songs, search, none }: CollectionsProps) {
  // Artists are matched by what nameOf gives, albums by albumText.
  const shown = matching(artistsOf(songs), nameOf, search);
  if (!shown.length) {
    const title = hasWords(search) ? 'No artists match' : none;
    return <EmptyState size="compact" icon="user" title={title} />;
  }
  return (
    <TileGrid>
      {shown.map((artist) => (
        <ArtistTile key={artist.id} artist={artist} />
      ))}
    </TileGrid>
  );
}
