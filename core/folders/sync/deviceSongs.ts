/*
 * Turns a scanned file into what the library stores. deviceSongTrack makes a new record, and
 * movedSongPatch changes the record of a song whose file now lies elsewhere. Covers finds the
 * picture for a song, first in its tags and then through the scanner, and gathers new pictures in
 * fresh under the id that tracks keep as artworkId.
 */
import { stampRecord, type Track } from '@/core/db';
import { shareHash, unknownAlbum, unknownArtist } from '@/core/music';
import { hash53, titleFromFileName } from '@/core/text';
import type { MusicScanner, ScannedSong } from '../types';

/** The way that lengths are measured now. */
const lengthVersion = 2;

const fileOf = ({ name, path, size, mime, modifiedAt }: ScannedSong): Track['file'] => ({
  name,
  path,
  size,
  mime,
  modifiedAt,
  lengthV: lengthVersion,
});

const tagsOf = ({
  album,
  albumArtist,
  artist,
  genre,
  title,
  name,
  year,
  ...song
}: ScannedSong) => ({
  albumArtist,
  year,
  genre,
  trackNo: song.trackNo,
  discNo: song.discNo,
  title: title || titleFromFileName(name),
  artist: artist || unknownArtist,
  album: album || unknownAlbum,
});

export function deviceSongTrack(song: ScannedSong, artworkId?: string): Track {
  return stampRecord({
    ...tagsOf(song),
    durationMs: song.durationMs,
    artworkId,
    source: 'device' as const,
    ref: song.ref,
    playCount: 0,
    addedAt: Date.now(),
    file: fileOf(song),
  });
}

/** The same song at another place. Other devices go on knowing it by its former name. */
export function movedSongPatch(track: Track, song: ScannedSong, cover?: string): Partial<Track> {
  // Without a title in the scan, only ref, file and shareId change, and the track keeps its tags,
  // length and cover. The shareId is worked out from the old track, before the new tags come in.
  return {
    ref: song.ref,
    file: fileOf(song),
    shareId: track.shareId ?? shareHash(track),
    ...(song.title && {
      ...tagsOf(song),
      durationMs: song.durationMs || track.durationMs,
      artworkId: cover ?? track.artworkId,
    }),
  };
}

/** The covers of one run: an album's is asked for once. */
export class Covers {
  /** Found since songs were last written; they are stored together with those. */
  readonly fresh = new Map<string, Blob>();
  private readonly byAlbum = new Map<string, Promise<string | undefined>>();

  constructor(private readonly scanner: MusicScanner) {}

  async of(song: ScannedSong): Promise<string | undefined> {
    const { picture, albumKey } = song;
    if (picture) return this.keep(new Blob([picture.data], { type: picture.mime }));
    if (!albumKey) return this.fromDevice(song);
    // The promise itself is remembered, so songs of one album that arrive together share one
    // request, and an album without a cover is not asked for again.
    const known = this.byAlbum.get(albumKey) ?? this.fromDevice(song);
    this.byAlbum.set(albumKey, known);
    return known;
  }

  private async fromDevice(song: ScannedSong): Promise<string | undefined> {
    // A scanner that has no artwork call, or fails at it, leaves the song without a cover.
    const picture = await this.scanner.artwork?.(song).catch(() => undefined);
    return picture && this.keep(picture);
  }

  private async keep(picture: Blob): Promise<string> {
    // The id comes from the content, so equal pictures share one entry.
    const id = `art-${hash53(new Uint8Array(await picture.arrayBuffer()))}`;
    this.fresh.set(id, picture);
    return id;
  }
}
