import type { CatalogDocument } from '@/core/account';
import type { Track } from '@/core/db';
import { breather } from '@/core/flow';
import {
  durationsMatch,
  type RemoteStats,
  remoteArtId,
  remoteSongKey,
  remoteTrackId,
} from '@/core/music';
import { type CatalogSong, maxSongs, parseCatalogSong } from './catalogSong';

/** What has to change here so that a device's songs are as its list says. */
export interface CatalogMergePlan {
  changed: Track[];
  added: Track[];
  remove: string[];
  /** By the cover's id on that device: the songs that wait for it. */
  missingArt: Map<string, string[]>;
  /** The ids whose kept likes and plays are back in the library. */
  restored: string[];
}

/** What the listener has made of a song; a list never knows it. */
type Listened = Pick<Track, 'addedAt' | 'liked' | 'lastPlayedAt'> & { playCount?: number };

interface MergeOptions {
  device: string;
  document: CatalogDocument;
  /** The songs of that device that are here. */
  held: readonly Track[];
  /** The ids of stored covers. */
  covers: ReadonlySet<string>;
  /** What was kept of songs that are away. */
  stats: Readonly<Record<string, RemoteStats>>;
  /** The other devices that may still bring back songs of their own. */
  others: readonly string[];
  now: number;
}

export async function planCatalogMerge(options: MergeOptions): Promise<CatalogMergePlan> {
  const { device, document, held, covers, stats, others, now } = options;
  const heldById = new Map(held.map((track) => [track.id, track]));
  const seen = new Set<string>();
  const changed: Track[] = [];
  const fresh: CatalogSong[] = [];
  const missingArt: CatalogMergePlan['missingArt'] = new Map();
  const restored: string[] = [];
  const breathe = breather();
  const build = (song: CatalogSong, before?: Track, kept?: Listened) => {
    const track = catalogTrack(song, { device, now, covers, before, kept });
    if (!song.art || track.artworkId) return track;
    const waiting = missingArt.get(song.art);
    if (waiting) waiting.push(song.id);
    else missingArt.set(song.art, [song.id]);
    return track;
  };

  for (const given of document.songs.slice(0, maxSongs)) {
    await breathe();
    const song = parseCatalogSong(given);
    if (!song) continue;
    const id = remoteTrackId(device, song.id);
    if (seen.has(id)) continue;
    seen.add(id);
    const before = heldById.get(id);
    if (!before) {
      fresh.push(song);
      continue;
    }
    // A list that was cut off on its way in had brought it back already.
    if (stats[id]) restored.push(id);
    const track = build(song, before);
    const isSame = before.source === 'remote' && before.ref === track.ref;
    if (!isSame || signature(track) !== signature(before)) changed.push(track);
  }

  const gone = held.filter(({ id }) => !seen.has(id));
  const away = Object.entries(stats).filter(
    ([id]) => !seen.has(id) && !others.some((other) => id.startsWith(remoteTrackId(other, ''))),
  );
  const renamed = new RenamedSongs(gone, away);
  const added: Track[] = [];
  for (const song of fresh) {
    await breathe();
    const id = remoteTrackId(device, song.id);
    const kept = stats[id] ? { id, ...stats[id] } : renamed.take(song);
    if (kept) restored.push(kept.id);
    added.push(build(song, undefined, kept));
  }
  return { changed, added, remove: gone.map(({ id }) => id), missingArt, restored };
}

interface TrackOptions extends Pick<MergeOptions, 'device' | 'now' | 'covers'> {
  before?: Track;
  kept?: Listened;
}

function catalogTrack(
  song: CatalogSong,
  { device, now, covers, before, kept }: TrackOptions,
): Track {
  const { liked, lastPlayedAt, playCount = 0, addedAt = song.add || now } = before ?? kept ?? {};
  const art = song.art && remoteArtId(song.art);
  const hasCover = art && (before?.artworkId === art || covers.has(art));
  return {
    id: remoteTrackId(device, song.id),
    source: 'remote',
    ref: `${device}/${song.id}`,
    title: song.t,
    artist: song.a,
    album: song.al,
    durationMs: song.ms,
    ...(song.aa && { albumArtist: song.aa }),
    ...(song.y && { year: song.y }),
    ...(song.g && { genre: song.g }),
    ...(song.n && { trackNo: song.n }),
    ...(song.d && { discNo: song.d }),
    file: { name: song.f, size: song.s, mime: song.m },
    ...(hasCover && { artworkId: art }),
    addedAt,
    playCount,
    ...(liked && { liked }),
    ...(lastPlayedAt && { lastPlayedAt }),
    createdAt: before?.createdAt ?? now,
    updatedAt: now,
  };
}

/** What a list says of a song; two that differ in it are not the same. */
const signature = ({ file, ...track }: Track): string =>
  [
    ...[track.title, track.artist, track.album, track.albumArtist, track.year, track.genre],
    ...[track.durationMs, track.trackNo, track.discNo, file?.name, file?.size, file?.mime],
    track.artworkId,
  ]
    .map((value) => value || '')
    .join('\u0001');

interface LeftSong extends Listened {
  id: string;
  durationMs?: number;
}

/**
 * A file that moved on its device has another id there, and all have where the device itself came
 * back as a new one. To the listener they are the same songs.
 */
class RenamedSongs {
  readonly #byKey = new Map<string, LeftSong[]>();

  constructor(gone: readonly Track[], away: readonly [string, RemoteStats][]) {
    for (const track of gone)
      if (track.liked || track.playCount || track.lastPlayedAt)
        this.#add(remoteSongKey(track), track);
    for (const [id, stats] of away) if (stats.song) this.#add(stats.song, { id, ...stats });
  }

  #add(key: string, song: LeftSong): void {
    const same = this.#byKey.get(key);
    if (same) same.push(song);
    else this.#byKey.set(key, [song]);
  }

  take({ s: size, t: title, a: artist, al: album, ms }: CatalogSong): LeftSong | undefined {
    if (!this.#byKey.size) return undefined;
    const same = this.#byKey.get(remoteSongKey({ title, artist, album, file: { size } })) ?? [];
    const at = same.findIndex(({ durationMs }) => durationsMatch(durationMs, ms));
    return at < 0 ? undefined : same.splice(at, 1)[0];
  }
}
