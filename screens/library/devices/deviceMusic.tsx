import { useMemo, useState } from 'react';
import { EmptyState, Select, type SelectOption } from '@/components';
import type { Track } from '@/core/db';
import { filterTracks, type SortKey, sortTracks } from '@/core/music';
import { albumsOf, artistsOf } from '../groups';
import { ListBar } from '../listBar';
import { albumText, hasWords, matching, nameOf } from '../matching';
import { AlbumTile, ArtistTile, TileGrid } from '../tiles';
import { TrackList } from '../trackList/trackList';
import type { DeviceMusicProps } from './libraryDevice';

const sortOptions: readonly SelectOption<SortKey>[] = [
  { value: 'artist', label: 'Artist' },
  { value: 'title', label: 'Title' },
  { value: 'album', label: 'Album' },
  { value: 'added', label: 'Date added' },
  { value: 'plays', label: 'Most played' },
];

export function DeviceSongs({
  id,
  name,
  online,
  songs,
  search,
}: DeviceMusicProps & { search: string }) {
  const [order, setOrder] = useState<SortKey>('artist');
  const sorted = useMemo(() => sortTracks(songs, order), [songs, order]);
  const shown = useMemo(() => filterTracks(sorted, search), [sorted, search]);
  const source = { from: name, to: `/library/devices/${id}` };
  return (
    <section aria-label="Songs">
      <ListBar tracks={shown} playLabel="Play all" source={source} disabled={!online}>
        <Select<SortKey>
          aria-label="Sort songs"
          value={order}
          options={sortOptions}
          onChange={setOrder}
        />
      </ListBar>
      <TrackList
        tracks={shown}
        label={`Songs on ${name}`}
        {...source}
        empty={
          <EmptyState
            size="compact"
            icon="search"
            title="No songs match"
            description="Try another word."
          />
        }
      />
    </section>
  );
}

interface GroupsProps {
  songs: readonly Track[];
  search: string;
}

export function DeviceAlbums({ songs, search }: GroupsProps) {
  const shown = matching(albumsOf(songs), albumText, search);
  if (!shown.length) {
    const title = hasWords(search) ? 'No albums match' : 'No albums';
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

export function DeviceArtists({ songs, search }: GroupsProps) {
  const shown = matching(artistsOf(songs), nameOf, search);
  if (!shown.length) {
    const title = hasWords(search) ? 'No artists match' : 'No artists';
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
