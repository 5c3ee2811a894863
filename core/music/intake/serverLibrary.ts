import { db, getKv, putKv, type Time, type Track } from '@/core/db';
import { type ServerTrack, serverClient, serverLibrary } from '@/core/server';
import { serverArtPrefix } from '../addresses';
import { libraryTracks } from '../library/library';
import { unknownAlbum, unknownArtist } from '../library/unknown';

const syncedAtKey = 'library:server:syncedAt';
const staleMs = 600_000;

export interface ServerSync {
  /** The server has a music library, and the listener may use it. */
  available: boolean;
  count: number;
  added: number;
  removed: number;
}

export const hasServerLibrary = (): boolean =>
  serverClient.ready && !!serverClient.config?.serverLibrary;

const serverTrackId = (songId: string): string => `srv-${songId}`;

/** What the server says of a song; the rest of its record is the listener's. */
const serverFacts = (song: ServerTrack) => ({
  title: song.title,
  artist: song.artist || unknownArtist,
  album: song.album || unknownAlbum,
  albumArtist: song.albumArtist,
  year: song.year,
  genre: song.genre,
  durationMs: song.durationMs ?? 0,
  artworkId: song.hasArt ? serverArtPrefix + song.id : undefined,
});

export const serverTrackRecord = (
  song: ServerTrack,
  existing?: Track,
  now: Time = Date.now(),
): Track => ({
  playCount: 0,
  addedAt: now,
  createdAt: now,
  ...existing,
  id: serverTrackId(song.id),
  source: 'server',
  ref: song.id,
  ...serverFacts(song),
  updatedAt: now,
});

/**
 * Songs that are as before are not written: a new time stamp would move old likes to the top, and
 * a large library would be written anew each time.
 */
const isKnown = (song: ServerTrack, track?: Track) =>
  !!track &&
  Object.entries(serverFacts(song)).every(
    ([field, value]) => track[field as keyof Track] === value,
  );

/** Brings in the songs of the account server's music folder, and lets go of those it lost. */
export async function syncServerLibrary(): Promise<ServerSync> {
  if (!hasServerLibrary()) return { available: false, count: 0, added: 0, removed: 0 };
  const { tracks: songs } = await serverLibrary.tracks();
  const stored = (await libraryTracks()).filter(({ source }) => source === 'server');
  const gone = new Map(stored.map((track) => [track.ref, track]));
  const changed = songs.filter((song) => !isKnown(song, gone.get(song.id)));
  for (const { id } of songs) gone.delete(id);

  const now = Date.now();
  await db.transaction('rw', db.tracks, async () => {
    // Read again, for a song may have been liked since.
    const current = await db.tracks.bulkGet(changed.map(({ id }) => serverTrackId(id)));
    await db.tracks.bulkPut(changed.map((song, i) => serverTrackRecord(song, current[i], now)));
    await db.tracks.bulkDelete([...gone.values()].map(({ id }) => id));
  });
  await putKv(syncedAtKey, now);
  const removed = gone.size;
  const added = songs.length - (stored.length - removed);
  return { available: true, count: songs.length, added, removed };
}

export async function syncServerLibraryIfStale(
  maxAgeMs = staleMs,
): Promise<ServerSync | undefined> {
  if (!hasServerLibrary()) return undefined;
  const syncedAt = (await getKv<Time>(syncedAtKey))?.value ?? 0;
  return Date.now() - syncedAt >= maxAgeMs ? syncServerLibrary() : undefined;
}
