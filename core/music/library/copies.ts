import type { Track } from '@/core/db';
import { deviceIdOfRef } from '@/core/player';
import { oncePer } from './once';
import { isRemoteTrack } from './remote';
import { SongIndex } from './songIndex';

/** Whether the device of a remote song's ref can be reached. */
export type IsAvailable = (ref: string) => boolean;

export interface WithoutCopies {
  tracks: Track[];
  /** By song id: the other devices that have the song too. */
  alsoOn: Map<string, string[]>;
}

export const isOwnTrack = ({ source }: Pick<Track, 'source'>): boolean =>
  source === 'local' || source === 'device';

const ownSongs = oncePer((tracks: readonly Track[]) => new SongIndex(tracks.filter(isOwnTrack)));

/**
 * Hides songs of other devices that this device has too. With `available` it also shows only one
 * of several remote copies, from a device within reach where there is one.
 */
export function hideCopies(
  tracks: readonly Track[],
  { available }: { available?: IsAvailable } = {},
): WithoutCopies {
  const alsoOn = new Map<string, string[]>();
  const remote = tracks.filter(isRemoteTrack);
  if (!remote.length) return { tracks: [...tracks], alsoOn };

  const own = ownSongs(tracks);
  const shown = new SongIndex();
  const hidden = new Set<Track>();
  const hide = (copy: Track, behind: Track) => {
    hidden.add(copy);
    const device = deviceIdOfRef(copy.ref);
    const devices = alsoOn.get(behind.id) ?? [];
    if (!device || devices.includes(device)) return;
    if (isRemoteTrack(behind) && deviceIdOfRef(behind.ref) === device) return;
    alsoOn.set(behind.id, [...devices, device]);
  };

  for (const track of available ? withinReachFirst(remote, available) : remote) {
    const original = own.find(track) ?? (available && shown.find(track));
    if (original && original.id !== track.id) hide(track, original);
    else if (!original) shown.add(track);
  }
  return { tracks: tracks.filter((track) => !hidden.has(track)), alsoOn };
}

function withinReachFirst(remote: readonly Track[], available: IsAvailable): Track[] {
  const near = new Set(remote.filter(({ ref }) => available(ref)));
  return [...near, ...remote.filter((track) => !near.has(track))];
}

/** The listener's own copy of a song that another device has. */
export const ownCopy = (track: Track, tracks: readonly Track[]): Track | undefined =>
  ownSongs(tracks).find(track);

/** The copy of a song that can play now. */
export function playableCopy(
  track: Track,
  tracks: readonly Track[],
  available: IsAvailable,
): Track | undefined {
  if (!isRemoteTrack(track)) return track;
  const own = ownCopy(track, tracks);
  if (own) return own;
  if (available(track.ref)) return track;
  const others = tracks.filter(
    (other) => isRemoteTrack(other) && other.id !== track.id && available(other.ref),
  );
  return new SongIndex(others).find(track);
}
