import type { Track } from '@/core/db';
import { hash53, normalizeText } from '@/core/text';
import { nameKey } from './nameKey';
import { oncePer } from './once';
import { unknownAlbum, unknownArtist } from './unknown';

/** What tells whether two songs are the same one. */
export interface SongFacts {
  title: string;
  artist: string;
  album: string;
  durationMs?: number;
  /** Of the file's content; a track carries it in `file`. */
  hash?: string;
  file?: { hash?: string };
}

/** Nothing for a song whose tags don't tell it from another: "Track 01" by nobody on nothing. */
const songKey = oncePer(({ title, artist, album }: SongFacts) => {
  const name = normalizeText(title);
  const isTagged = (artist && artist !== unknownArtist) || (album && album !== unknownAlbum);
  return name && isTagged ? `${name}\0${nameKey(artist)}\0${nameKey(album)}` : '';
});

const maxDifferenceMs = 2000;

export const durationsMatch = (a = 0, b = 0): boolean =>
  !(a > 0 && b > 0) || Math.abs(a - b) <= maxDifferenceMs;

const hashOf = ({ hash, file }: SongFacts) => hash ?? file?.hash;

/** Finds the track that a song already is, by its file's content or by its tags and length. */
export class SongIndex {
  private readonly byHash = new Map<string, Track>();
  private readonly bySong = new Map<string, Track[]>();

  constructor(tracks: readonly Track[] = []) {
    for (const track of tracks) this.add(track);
  }

  add(track: Track): void {
    const hash = hashOf(track);
    if (hash) this.byHash.set(hash, track);
    if (track.source === 'stream') return;
    const key = songKey(track);
    if (!key) return;
    const same = this.bySong.get(key);
    if (same) same.push(track);
    else this.bySong.set(key, [track]);
  }

  hasFile(hash: string): boolean {
    return this.byHash.has(hash);
  }

  find(song: SongFacts): Track | undefined {
    const known = this.byHash.get(hashOf(song) ?? '');
    if (known) return known;
    return this.bySong
      .get(songKey(song))
      ?.find(({ durationMs }) => durationsMatch(durationMs, song.durationMs));
  }
}

const hashedBytes = 65_536;

/** Tells a file by its size, its beginning and its end, so that a long one is not read whole. */
export async function fileHash(file: Blob): Promise<string> {
  const tailStart = file.size > 2 * hashedBytes ? file.size - hashedBytes : file.size;
  const [head, tail] = await Promise.all(
    [file.slice(0, hashedBytes), file.slice(tailStart)].map(
      async (part) => new Uint8Array(await part.arrayBuffer()),
    ),
  );
  return `${file.size.toString(36)}-${hash53(head ?? '')}${hash53(tail ?? '', 7)}`;
}
