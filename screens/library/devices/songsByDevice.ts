import type { Track } from '@/core/db';
import { isRemoteTrack, libraryStore, oncePer, parseRemoteRef } from '@/core/music';

const noSongs: readonly Track[] = [];

/** Counted once for each state of the library. */
const songsByDevice = oncePer((tracks: readonly Track[]): ReadonlyMap<string, readonly Track[]> => {
  const devices = new Map<string, Track[]>();
  for (const track of tracks) {
    const device = isRemoteTrack(track) && parseRemoteRef(track.ref)?.deviceId;
    if (!device) continue;
    const songs = devices.get(device);
    if (songs) songs.push(track);
    else devices.set(device, [track]);
  }
  return devices;
});

export const useSongsByDevice = (): ReadonlyMap<string, readonly Track[]> =>
  libraryStore(({ tracks }) => songsByDevice(tracks));

export const useSongsOf = (deviceId: string): readonly Track[] =>
  useSongsByDevice().get(deviceId) ?? noSongs;
