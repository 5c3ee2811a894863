import { changeKv, db, deleteByPrefix, getKv, putKv, putMany, type Track } from '@/core/db';
import { batches, nextTask } from '@/core/flow';
import {
  isRemoteTrack,
  libraryTracks,
  mergeRemoteStats,
  type RemoteStats,
  releaseBlobUrl,
  remoteArtPrefix,
  remoteIdPrefix,
  remoteMetaKey,
  remoteOwnerKey,
} from '@/core/music';
import { storageEstimate } from '@/core/platform';
import type { CatalogMergePlan } from './mergePlan';

const atOnce = 500;
/** What only comes in leaves so much for what the listener does: a like needs room too. */
const reservedBytes = 20_000_000;

export async function throwIfNearlyFull(): Promise<void> {
  const { quota, usage = 0 } = (await storageEstimate()) ?? {};
  if (quota && quota - usage < reservedBytes)
    throw new DOMException('Little room is left', 'QuotaExceededError');
}

export type KeptStats = Readonly<Record<string, RemoteStats>>;

export const readKeptStats = async (): Promise<KeptStats> =>
  (await getKv<KeptStats>(remoteMetaKey))?.value ?? {};

/** What was kept for another account's songs goes. */
export async function claimKeptStats(userId: string): Promise<void> {
  const owner = (await getKv<string>(remoteOwnerKey))?.value;
  if (owner === userId) return;
  if (owner) await db.kv.delete(remoteMetaKey);
  await putKv(remoteOwnerKey, userId);
}

export async function dropKeptStats(ids: readonly string[]): Promise<void> {
  if (!ids.length) return;
  const gone = new Set(ids);
  await changeKv<KeptStats>(remoteMetaKey, (stats = {}) =>
    Object.fromEntries(Object.entries(stats).filter(([id]) => !gone.has(id))),
  );
}

const hasStats = ({ liked, playCount, lastPlayedAt }: Track) =>
  liked || playCount > 0 || lastPlayedAt !== undefined;

/** Within a transaction that holds the songs too, so that no like falls in between. */
async function keepStats(tracks: readonly (Track | undefined)[], now: number): Promise<void> {
  const liked = tracks.filter((track) => track !== undefined).filter(hasStats);
  if (liked.length)
    await changeKv<KeptStats>(remoteMetaKey, (stats = {}) => mergeRemoteStats(stats, liked, now));
}

export async function putSongs(
  { changed, added }: Pick<CatalogMergePlan, 'changed' | 'added'>,
  signal: AbortSignal,
): Promise<void> {
  for (const batch of batches(changed, atOnce)) {
    await throwIfNearlyFull();
    await db.transaction('rw', db.tracks, async () => {
      // The listener may have liked or played a song since its change was planned.
      const stored = await db.tracks.bulkGet(batch.map(({ id }) => id));
      await putMany(
        db.tracks,
        batch.map((track, at) => withListening(track, stored[at])),
      );
    });
    signal.throwIfAborted();
    await nextTask();
  }
  for (const batch of batches(added, atOnce)) {
    await throwIfNearlyFull();
    await putMany(db.tracks, batch);
    signal.throwIfAborted();
    await nextTask();
  }
}

function withListening(track: Track, stored: Track | undefined): Track {
  if (!stored) return track;
  const { liked: _, lastPlayedAt: __, ...facts } = track;
  const { liked, lastPlayedAt, playCount, addedAt, createdAt } = stored;
  return {
    ...facts,
    playCount,
    addedAt,
    createdAt,
    ...(liked && { liked }),
    ...(lastPlayedAt && { lastPlayedAt }),
  };
}

export async function removeSongs(
  ids: readonly string[],
  { now, signal }: { now: number; signal: AbortSignal },
): Promise<void> {
  for (const batch of batches(ids, atOnce)) {
    await db.transaction('rw', db.tracks, db.kv, async () => {
      await keepStats(await db.tracks.bulkGet(batch), now);
      await db.tracks.bulkDelete(batch);
    });
    signal.throwIfAborted();
    await nextTask();
  }
}

/**
 * All songs of a device, or of all of them, with their covers. One by one, those of a large library
 * would take long.
 */
export async function removeDeviceSongs(now: number, deviceId?: string): Promise<void> {
  const prefix = remoteIdPrefix + (deviceId === undefined ? '' : `${deviceId}-`);
  const isOfDevice = ({ id }: Track) => id.startsWith(prefix);
  // Read before: afterwards the library has to find out what is gone.
  const remote = (await libraryTracks()).filter(isRemoteTrack);
  const leaving = remote.filter(isOfDevice);
  const listened = leaving.filter(hasStats);
  await db.transaction('rw', db.tracks, db.kv, async () => {
    await keepStats(await db.tracks.bulkGet(listened.map(({ id }) => id)), now);
    await deleteByPrefix(
      db.tracks,
      prefix,
      leaving.map(({ id }) => id),
    );
  });
  await removeUnusedCovers(remote.filter((track) => !isOfDevice(track)));
}

export const storedCovers = async (): Promise<Set<string>> =>
  new Set(await db.blobs.where(':id').startsWith(remoteArtPrefix).primaryKeys());

/** Covers are shared by songs, and by devices. */
export async function removeUnusedCovers(remaining?: readonly Track[]): Promise<void> {
  const unused = await storedCovers();
  if (!unused.size) return;
  for (const { artworkId } of remaining ?? (await libraryTracks()).filter(isRemoteTrack))
    if (artworkId) unused.delete(artworkId);
  if (remaining?.length === 0) await deleteByPrefix(db.blobs, remoteArtPrefix, [...unused]);
  else for (const batch of batches([...unused], atOnce)) await db.blobs.bulkDelete(batch);
  unused.forEach(releaseBlobUrl);
}
