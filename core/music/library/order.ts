import type { Track } from '@/core/db';

const plain = new Intl.Collator(undefined, { sensitivity: 'base' });
const byValue = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });

/** Ignores case and accents. */
export const compareTexts: (a: string, b: string) => number = plain.compare;

export const trackOrder = (a: Track, b: Track): number =>
  (a.discNo ?? 1) - (b.discNo ?? 1) ||
  (a.trackNo ?? 9999) - (b.trackNo ?? 9999) ||
  compareTexts(a.title, b.title);

type Order = (a: Track, b: Track) => number;

const byAdded: Order = (a, b) => b.addedAt - a.addedAt;
const byAlbum: Order = (a, b) => byValue.compare(a.album, b.album) || trackOrder(a, b);

const orders = {
  title: (a, b) => byValue.compare(a.title, b.title),
  artist: (a, b) => byValue.compare(a.artist, b.artist) || byAlbum(a, b),
  album: byAlbum,
  plays: (a, b) => (b.playCount ?? 0) - (a.playCount ?? 0) || byValue.compare(a.title, b.title),
  recent: (a, b) => (b.lastPlayedAt ?? 0) - (a.lastPlayedAt ?? 0) || byAdded(a, b),
  added: byAdded,
} satisfies Record<string, Order>;

export type SortKey = keyof typeof orders;

/** Fewer are sorted anew in no time. */
const largeList = 1000;
/** The last large list of each order. */
const lastSorted = new Map<SortKey, readonly Track[]>();

/**
 * While songs pour in, or one of them is liked, a large list is sorted again and again: those that
 * did not change keep their places, and only the others are looked at.
 */
export function sortTracks(tracks: readonly Track[], key: SortKey): readonly Track[] {
  // The same order for the same songs, whichever way it came about.
  const compare: Order = (a, b) => orders[key](a, b) || byAdded(a, b) || (a.id < b.id ? 1 : -1);
  // The library itself lies in the order in which its songs were added.
  if (tracks.length < largeList || key === 'added') return tracks.toSorted(compare);
  const before = lastSorted.get(key) ?? [];
  const left = new Set(tracks);
  const kept = before.filter((track) => left.delete(track));
  const sorted = insertSorted(kept, [...left].sort(compare), compare);
  lastSorted.set(key, sorted);
  return sorted;
}

/** Both lists are sorted; the second one is short. */
function insertSorted(list: readonly Track[], added: readonly Track[], compare: Order): Track[] {
  const merged: Track[] = [];
  let from = 0;
  for (const track of added) {
    let to = list.length;
    for (let low = from; low < to; ) {
      const middle = (low + to) >> 1;
      if (compare(list[middle] as Track, track) < 0) low = middle + 1;
      else to = middle;
    }
    while (from < to) merged.push(list[from++] as Track);
    merged.push(track);
  }
  while (from < list.length) merged.push(list[from++] as Track);
  return merged;
}
