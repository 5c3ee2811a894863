import type { Track } from '@/core/db';
import { unknownAlbum, unknownArtist } from '@/core/music';

/** A song as one device describes it to the others. Short keys, since there may be thousands. */
export interface CatalogSong {
  /** The id it is shared under. */
  id: string;
  t: string;
  a: string;
  al: string;
  ms: number;
  /** The file's size in bytes, its type and its name. */
  s: number;
  m: string;
  f: string;
  /** When it came into the library. */
  add: number;
  aa?: string;
  y?: number;
  g?: string;
  n?: number;
  d?: number;
  /** The id of its cover, where that device has one. */
  art?: string;
}

export const maxSongs = 50_000;

/** The file of a song, where the track itself doesn't tell. */
export interface StoredFile {
  size: number;
  mime: string;
}

export function describeSong(
  track: Track,
  id: string,
  { file, hasCover }: { file?: StoredFile; hasCover: boolean },
): CatalogSong {
  const { albumArtist: aa, year: y, genre: g, trackNo: n, discNo: d, artworkId: art } = track;
  const ownName = track.source === 'local' ? track.title : '';
  return {
    id,
    t: track.title,
    a: track.artist,
    al: track.album,
    ms: Math.max(0, Math.round(track.durationMs ?? 0)),
    s: track.file?.size || file?.size || 0,
    m: track.file?.mime || file?.mime || '',
    f: track.file?.name || ownName,
    add: track.addedAt,
    ...(aa && { aa }),
    ...(y && { y }),
    ...(g && { g }),
    ...(n && { n }),
    ...(d && { d }),
    ...(art && hasCover && { art }),
  };
}

const text = (value: unknown, max: number): string | undefined =>
  typeof value === 'string' && value.trim() ? value.slice(0, max) : undefined;

const figure = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? Math.round(value) : 0;

const isId = (value: unknown, pattern: RegExp): value is string =>
  typeof value === 'string' && pattern.test(value);

/** Another device wrote it: what isn't as it should be is left out, and without an id all of it. */
export function parseCatalogSong(given: unknown): CatalogSong | undefined {
  const { id, t, a, al, ms, s, m, f, add, aa, y, g, n, d, art } = Object(given);
  if (!isId(id, /^[\w-]{1,64}$/)) return undefined;
  const more = {
    aa: text(aa, 500),
    y: figure(y),
    g: text(g, 100),
    n: figure(n),
    d: figure(d),
    art: isId(art, /^[\w.:-]{1,128}$/) ? art : undefined,
  };
  return {
    id,
    t: text(t, 500) ?? 'Unknown title',
    a: text(a, 500) ?? unknownArtist,
    al: text(al, 500) ?? unknownAlbum,
    ms: figure(ms),
    s: figure(s),
    m: text(m, 100) ?? 'application/octet-stream',
    f: text(f, 300) ?? '',
    add: typeof add === 'number' && Number.isFinite(add) && add > 0 ? add : 0,
    ...Object.fromEntries(Object.entries(more).filter(([, value]) => value)),
  };
}
