import type { Track } from '@/core/db';
import { durationsMatch, SongIndex, unknownAlbum, unknownArtist } from '@/core/music';
import type { ScannedSong } from '../types';

const known = ({ title = '', artist, album, durationMs }: ScannedSong) => ({
  title,
  artist: artist || unknownArtist,
  album: album || unknownAlbum,
  durationMs,
});

/** Songs whose files are gone, by the size of the file: a moved file keeps it. */
export class GoneSongs {
  private readonly byId = new Map<string, Track>();
  private readonly bySize = new Map<number, Set<Track>>();
  private readonly byName = new Map<string, Track[]>();

  constructor(tracks: Iterable<Track> = []) {
    for (const track of tracks) {
      this.byId.set(track.id, track);
      const { name, size } = track.file ?? {};
      if (size) this.bySize.set(size, (this.bySize.get(size) ?? new Set()).add(track));
      if (!name) continue;
      const key = nameSizeKey(name, size);
      const same = this.byName.get(key);
      if (same) same.push(track);
      else this.byName.set(key, [track]);
    }
  }

  get left(): Track[] {
    return [...this.byId.values()];
  }

  /** Each can be taken once. */
  take(track: Track | undefined): Track | undefined {
    if (!track || !this.byId.delete(track.id)) return undefined;
    this.bySize.get(track.file?.size ?? 0)?.delete(track);
    return track;
  }

  /** The same file name and size elsewhere. */
  named({ name, size }: ScannedSong): Track | undefined {
    return this.byName.get(nameSizeKey(name, size))?.find(({ id }) => this.byId.has(id));
  }

  /** The same song by its tags, under another name. */
  tagged(song: ScannedSong): Track | undefined {
    if (!song.title || !song.size) return undefined;
    return findMovedSong(this.bySize.get(song.size) ?? [], song);
  }
}

export const nameSizeKey = (name: string, size = 0): string => `${name.toLowerCase()}\0${size}`;

function findMovedSong(tracks: Iterable<Track>, song: ScannedSong): Track | undefined {
  if (!song.title || !song.size) return undefined;
  for (const track of tracks) {
    const isSame =
      track.file?.size === song.size &&
      durationsMatch(track.durationMs, song.durationMs) &&
      new SongIndex([track]).find(known(song));
    if (isSame) return track;
  }
  return undefined;
}

/** Notes a file that will become a song, so that a second copy of it counts as one. */
export function rememberSong(index: SongIndex, song: ScannedSong): void {
  index.add({ ...known(song), id: song.ref, source: 'device', ref: song.ref } as Track);
}

/** The song that a file is another copy of. */
export const knownSong = (index: SongIndex, song: ScannedSong): Track | undefined =>
  song.title ? index.find(known(song)) : undefined;
