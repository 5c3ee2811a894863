/*
 * Groups the library's remote tracks by the device named in their ref, for one screen that needs
 * all groups and another that needs one.
 */
import type { Track } from '@/core/db';
import { groupBy, isRemoteTrack, libraryStore, oncePer, parseRemoteRef } from '@/core/music';

/**
 * One shared array, so a device without songs gives the same reference on each render.
 */
const noSongs: readonly Track[] = [];

/** Counted once for each state of the library. */
const songsByDevice = oncePer(
  (tracks: readonly Track[]): ReadonlyMap<string, readonly Track[]> =>
    groupBy(tracks.filter(isRemoteTrack), ({ ref }) => parseRemoteRef(ref)?.deviceId),
);

export const useSongsByDevice = (): ReadonlyMap<string, readonly Track[]> =>
  libraryStore(({ tracks }) => songsByDevice(tracks));

export const useSongsOf = (deviceId: string): readonly Track[] =>
  useSongsByDevice().get(deviceId) ?? noSongs;
