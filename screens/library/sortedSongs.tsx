/*
 * Shows a list of songs sorted and filtered, with a bar to play them and pick the order. The songs
 * are sorted first and filtered second, and the bar and the list get the same result, so Play
 * starts what is on screen. Search and order belong to the caller, who hears of a new choice
 * through onOrder.
 */
import { useMemo } from 'react';
import { EmptyState, Select } from '@/components';
import { filterTracks, type SortKey, sortTracks } from '@/core/music';
import { ListBar, type ListBarProps } from './listBar';
import { TrackList, type TrackListProps } from './trackList/trackList';

/**
 * The Record type demands a label for each SortKey, so a new key does not compile without one.
 */
const orderNames: Record<SortKey, string> = {
  added: 'Date added',
  title: 'Title',
  artist: 'Artist',
  album: 'Album',
  plays: 'Most played',
  recent: 'Last played',
};

/**
 * The empty state is left out because this component brings its own, worded for a search without
 * matches.
 */
interface SortedSongsProps extends Omit<TrackListProps, 'empty'> {
  search: string;
  order: SortKey;
  /** Those to choose from. */
  orders: readonly SortKey[];
  /**
   * Must lead to a new order prop; the Select shows that prop and keeps no choice here.
   */
  onOrder(order: SortKey): void;
  /**
   * Without tracks, since the bar has to play the filtered songs and this is spread after them.
   */
  bar?: Omit<ListBarProps, 'tracks' | 'children'>;
}

/** The songs that a search leaves, in the order the listener picks. */
export function SortedSongs({
  tracks,
  search,
  order,
  orders,
  onOrder,
  bar,
  ...list
}: SortedSongsProps) {
  // Kept apart from the filter so that a change of the search text does not sort again.
  const sorted = useMemo(() => sortTracks(tracks, order), [tracks, order]);
  const shown = useMemo(() => filterTracks(sorted, search), [sorted, search]);
  return (
    <section aria-label="Songs">
      <ListBar tracks={shown} {...bar}>
        <Select<SortKey>
          aria-label="Sort songs"
          value={order}
          options={orders.map((key) => ({ value: key, label: orderNames[key] }))}
          onChange={onOrder}
        />
      </ListBar>
      <TrackList
        tracks={shown}
        empty={
          <EmptyState
            size="compact"
            icon="search"
            title="No songs match"
            description="Try another word."
          />
        }
        {...list}
      />
    </section>
  );
}
