import type { Track } from '@/core/db';
import { hash53, normalizeText } from '@/core/text';
import { nameKey } from './nameKey';

/** Songs on the listener's other devices: their ids here, and the ids they are published under. */

export const remoteIdPrefix = 'rmt-';
export const remoteArtPrefix = 'rart-';
/** The key-value record that keeps likes and plays while the songs of a device are away. */
export const remoteMetaKey = 'remote:meta';
/** Whose they are. */
export const remoteOwnerKey = 'remote:owner';
/** This device as it was before a sign-out that its server did not hear of. */
export const leftDeviceKey = 'devices:left';

export const remoteTrackId = (deviceId: string, songId: string): string =>
  `${remoteIdPrefix}${deviceId}-${songId}`;
export const remoteArtId = (artId: string): string => remoteArtPrefix + artId;

const validId = /^[\w-]{1,64}$/;

export function parseRemoteRef(ref: unknown): { deviceId: string; songId: string } | undefined {
  if (typeof ref !== 'string') return undefined;
  const slash = ref.indexOf('/');
  const [deviceId, songId] = [ref.slice(0, slash), ref.slice(slash + 1)];
  return slash > 0 && validId.test(deviceId) && validId.test(songId)
    ? { deviceId, songId }
    : undefined;
}

export const isRemoteTrack = ({ source }: Pick<Track, 'source'>): boolean => source === 'remote';

export const withoutRemote = (tracks: readonly Track[]): Track[] =>
  tracks.filter((track) => !isRemoteTrack(track));

export const shareHash = ({ source, ref }: Pick<Track, 'source' | 'ref'>): string =>
  `s${hash53(`${source}:${ref}`)}`;

/** A song that moved keeps the id under which other devices know it. */
export const shareIdOf = (track: Pick<Track, 'source' | 'ref' | 'shareId'>): string =>
  track.shareId && validId.test(track.shareId) ? track.shareId : shareHash(track);

export function uniqueShareId(
  track: Pick<Track, 'id' | 'source' | 'ref'>,
  taken: ReadonlySet<string>,
): string {
  let id = shareHash(track);
  for (let n = 0; taken.has(id); n++)
    id = `s${hash53([track.source, track.ref, track.id, n].join(':'))}`;
  return id;
}

/** Tells a song from others by its file and names, whatever its device calls it or itself. */
export const remoteSongKey = ({
  title,
  artist,
  album,
  file,
}: Pick<Track, 'title' | 'artist' | 'album'> & { file?: { size?: number } }): string =>
  hash53([file?.size ?? 0, normalizeText(title), nameKey(artist), nameKey(album)].join('\u0001'));

export interface RemoteStats {
  /** When the entry was written. */
  at: number;
  /** Its `remoteSongKey`: a device that signs out and in comes back under another id. */
  song?: string;
  addedAt: number;
  liked?: true;
  playCount?: number;
  lastPlayedAt?: number;
}

const maxStats = 20_000;

export function mergeRemoteStats(
  stats: Readonly<Record<string, RemoteStats>>,
  tracks: readonly Track[],
  now: number,
): Record<string, RemoteStats> {
  const merged = { ...stats };
  for (const track of tracks) {
    const { id, addedAt, liked, playCount, lastPlayedAt } = track;
    if (liked || playCount > 0 || lastPlayedAt)
      merged[id] = {
        at: now,
        song: remoteSongKey(track),
        addedAt,
        ...(liked && { liked }),
        ...(playCount > 0 && { playCount }),
        ...(lastPlayedAt && { lastPlayedAt }),
      };
  }
  const entries = Object.entries(merged);
  if (entries.length <= maxStats) return merged;
  return Object.fromEntries(entries.sort(([, a], [, b]) => b.at - a.at).slice(0, maxStats));
}
