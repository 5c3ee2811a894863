/*
 * Gathers the numbers for the storage card in one go; the four lookups run side by side, and if
 * one rejects, the whole call does.
 */
import { db } from '@/core/db';
import { libraryTracks } from '@/core/music';
import { storageEstimate } from '@/core/platform';

export interface StorageFigures {
  hosts: number;
  stations: number;
  tracks: number;
  /** The listener's own songs, without their covers. */
  songBytes: number;
  /** Bytes; missing where the browser doesn't tell. */
  used?: number;
  quota?: number;
}

export async function storageFigures(): Promise<StorageFigures> {
  const [hosts, stations, tracks, estimate] = await Promise.all([
    db.hosts.count(),
    db.stations.count(),
    libraryTracks(),
    storageEstimate(),
  ]);
  // Only local tracks add bytes, and one without a file adds 0, whereas the tracks figure below
  // counts every source.
  const songBytes = tracks.reduce(
    (sum, { source, file }) => sum + (source === 'local' ? (file?.size ?? 0) : 0),
    0,
  );
  return {
    hosts,
    stations,
    tracks: tracks.length,
    songBytes,
    used: estimate?.usage,
    quota: estimate?.quota,
  };
}
