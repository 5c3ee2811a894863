/*
 * Stores tracks, playlists and blobs. Playlists and blobs are saved one by one through putStamped,
 * which consults the stored record, while addTracks stamps a list itself and writes it in bulk.
 */
import { db } from './database';
import { type Draft, putStamped, stampRecord } from './stamp';
import type { BlobRecord, PlaylistRecord, Track } from './types';

export const listTracks = (): Promise<Track[]> => db.tracks.orderBy('addedAt').reverse().toArray();
export const getTrack = (id: string): Promise<Track | undefined> => db.tracks.get(id);

export async function addTracks(tracks: readonly Draft<Track>[]): Promise<Track[]> {
  const now = Date.now();
  // Drafts without an id get a new one here, so callers should go on with the returned tracks.
  const stamped = tracks.map((track) => stampRecord(track, now));
  await db.tracks.bulkPut(stamped);
  return stamped;
}

export const listPlaylists = (): Promise<PlaylistRecord[]> =>
  db.playlists.orderBy('name').toArray();
export const getPlaylist = (id: string): Promise<PlaylistRecord | undefined> =>
  db.playlists.get(id);

export const savePlaylist = (playlist: Draft<PlaylistRecord>): Promise<PlaylistRecord> =>
  putStamped(db.playlists, playlist);

/**
 * Given an id, it replaces the blob stored there.
 */
export const saveBlob = (blob: Blob, id?: string): Promise<BlobRecord> =>
  putStamped(db.blobs, {
    id,
    blob,
    mime: blob.type || 'application/octet-stream',
    size: blob.size,
  });

export const getBlob = (id: string): Promise<BlobRecord | undefined> => db.blobs.get(id);
