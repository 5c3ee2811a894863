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

export const sortTracks = (tracks: readonly Track[], key: SortKey): Track[] =>
  tracks.toSorted(orders[key]);
