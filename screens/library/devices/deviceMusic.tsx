/*
 * Lists one device's songs in the shared sorted list. The sort order is local state, so it starts
 * at artist again after a remount.
 */
import { useState } from 'react';
import type { SortKey } from '@/core/music';
import { SortedSongs } from '../sortedSongs';
import type { DeviceMusicProps } from './libraryDevice';

const orders: readonly SortKey[] = ['artist', 'title', 'album', 'added', 'plays'];

export function DeviceSongs({
  id,
  name,
  online,
  songs,
  search,
}: DeviceMusicProps & { search: string }) {
  const [order, setOrder] = useState<SortKey>('artist');
  // Used twice: as the source of the play bar and, spread, as the list's own from and to.
  const source = { from: name, to: `/library/devices/${id}` };
  return (
    <SortedSongs
      tracks={songs}
      search={search}
      order={order}
      orders={orders}
      onOrder={setOrder}
      bar={{ playLabel: 'Play all', source, disabled: !online }}
      label={`Songs on ${name}`}
      {...source}
    />
  );
}
