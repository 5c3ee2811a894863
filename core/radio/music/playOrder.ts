import type { Track } from '@/core/db';
import { shuffled } from '@/core/player';
import { focusOrder } from './focusOrder';
import { minSongs, nextPass } from './nextPass';
import type { OrderOptions, StationTracks } from './types';

/**
 * What the player gets. With `after` the order goes on from that song, which is playing, so the
 * whole of it can be added behind it.
 */
export function playOrder(
  { tracks, live, focus }: StationTracks,
  shuffle: boolean,
  { after, random }: OrderOptions = {},
): Track[] {
  if (live || !tracks.length) return [...tracks];
  if (focus) return focusOrder(tracks, focus, shuffle, { after, random });
  const at = tracks.findIndex(({ id }) => id === after);
  const order = shuffle ? tracks.filter((_, i) => i !== at) : tracks.slice(at + 1);
  while (order.length < minSongs) {
    const last = order.at(-1)?.id ?? after;
    for (const track of nextPass(shuffle ? shuffled(tracks, random) : tracks, last))
      order.push(track);
  }
  return order;
}
