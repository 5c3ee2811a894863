import type { Track } from '@/core/db';
import { isRemoteTrack, ownCopy } from '@/core/music';
import { deviceIdOfRef, isRemoteDeviceAvailable } from '@/core/player';

export const isSong = ({ source }: Pick<Track, 'source'>): boolean => source !== 'stream';

/**
 * Songs of other devices give way to the listener's own copies; those of a device that is out of
 * reach are left out.
 */
export function withinReach(
  tracks: readonly Track[],
  library: readonly Track[],
): { tracks: Track[]; leftOut: string[] } {
  if (!tracks.some(isRemoteTrack)) return { tracks: [...tracks], leftOut: [] };
  const near = new Map<string, Track>();
  const leftOut = new Set<string>();
  for (const track of tracks) {
    const copy = isRemoteTrack(track) ? ownCopy(track, library) : track;
    if (copy ?? isRemoteDeviceAvailable(track.ref)) near.set((copy ?? track).id, copy ?? track);
    else leftOut.add(deviceIdOfRef(track.ref) ?? '');
  }
  return { tracks: [...near.values()], leftOut: [...leftOut] };
}
