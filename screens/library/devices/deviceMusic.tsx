import { useMemo, useState } from 'react';
import { EmptyState, Select, type SelectOption } from '@/components';
import { filterTracks, type SortKey, sortTracks } from '@/core/music';
import { ListBar } from '../listBar';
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
