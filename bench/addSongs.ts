/*
 * Writes songs straight into the app's IndexedDB from inside the page, so that a test has a
 * library without an import. The sound goes over as base64, becomes a blob again there, and one
 * transaction stores each song and its blob under the same id.
 */
import type { Page } from 'playwright-core';
import type { Track } from '../core/db';

/** Puts songs with their sound into the app's database, by title. A text stands for a bad file. */
export async function addSongs(
  page: Page,
  files: Record<string, Buffer | string>,
): Promise<Track[]> {
  const songs = Object.entries(files).map(([id, file]) => ({
    id,
    bytes: Buffer.from(file).toString('base64'),
  }));
  return page.evaluate(async (songs) => {
    // Without a version this opens the database as it stands. The app must have made both stores
    // before, or the transaction throws.
    const open = indexedDB.open('tembrel');
    await new Promise((resolve) => (open.onsuccess = resolve));
    const write = open.result.transaction(['tracks', 'blobs'], 'readwrite');
    const stamps = { createdAt: 1, updatedAt: 1 };
    const tracks = songs.map(({ id, bytes }) => {
      const blob = new Blob([Uint8Array.from(atob(bytes), (c) => c.charCodeAt(0))]);
      write.objectStore('blobs').put({ id, blob, mime: '', size: blob.size, ...stamps });
      const track = { id, ref: id, title: id, source: 'local' as const, artist: '', album: '' };
      return { ...track, durationMs: 8000, playCount: 0, addedAt: 1, ...stamps };
    });
    for (const track of tracks) write.objectStore('tracks').put(track);
    // Waits for the commit, so that the songs can be read as soon as the caller goes on.
    await new Promise((resolve) => (write.oncomplete = resolve));
    open.result.close();
    return tracks;
  }, songs);
}
