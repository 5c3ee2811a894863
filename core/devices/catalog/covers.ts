import { type BlobRecord, db, putMany, stampRecord } from '@/core/db';
import { batches, runLimited } from '@/core/flow';
import { remoteArtId, remoteTrackId } from '@/core/music';
import { errorMessage } from '@/core/text';
import type { CatalogRun } from './context';
import { readPulled, storePulled } from './pulled';
import { storedCovers, throwIfNearlyFull } from './storing';

const fetchesAtOnce = 3;
/** Each change of the library is drawn: covers are stored and shown many at a time. */
const storedAtOnce = 200;
/** An album's cover is that of many songs: the page answers between them. */
const songsAtOnce = 200;

/** The devices whose covers are being fetched, and whether there is more to fetch since. */
const running = new Map<string, { again?: CatalogRun }>();

/** Fetches the covers that a device's songs still lack, for as long as it can be reached. */
export async function fetchCovers(run: CatalogRun, deviceId: string): Promise<void> {
  const before = running.get(deviceId);
  if (before) {
    before.again = run;
    return;
  }
  const state: { again?: CatalogRun } = { again: run };
  running.set(deviceId, state);
  while (state.again) {
    const now = state.again;
    state.again = undefined;
    await fetchMissing(now, deviceId).catch((error) => {
      if (!now.signal.aborted)
        console.warn('[tembrel] devices: could not fetch covers', errorMessage(error));
    });
  }
  running.delete(deviceId);
}

async function fetchMissing(run: CatalogRun, deviceId: string): Promise<void> {
  const { signal, isOnline, fetchCover } = run;
  const pulled = await readPulled(deviceId);
  const missing = Object.keys(pulled?.missingArt ?? {});
  if (!pulled || !missing.length || !fetchCover || !isOnline(deviceId)) return;
  const stored = await storedCovers();
  for (const some of batches(missing, storedAtOnce)) {
    await throwIfNearlyFull();
    const covers = new Map<string, Blob | undefined>();
    await Promise.all(
      runLimited(some, fetchesAtOnce, async (art) => {
        if (stored.has(remoteArtId(art))) return covers.set(art, undefined);
        if (signal.aborted || !isOnline(deviceId)) return undefined;
        const cover = await fetchCover(deviceId, art);
        return cover && covers.set(art, cover);
      }),
    );
    if (signal.aborted) return;
    if (covers.size && !(await storeCovers(deviceId, pulled.rev, covers)))
      return fetchMissing(run, deviceId);
    if (!isOnline(deviceId)) return;
  }
}

/** Stores covers and shows them at their songs; false where the device has another list by now. */
async function storeCovers(
  deviceId: string,
  rev: number,
  covers: ReadonlyMap<string, Blob | undefined>,
): Promise<boolean> {
  const records = [...covers].flatMap(([art, blob]): BlobRecord[] =>
    blob ? [stampRecord({ id: remoteArtId(art), blob, mime: blob.type, size: blob.size })] : [],
  );
  return db.transaction('rw', db.tracks, db.blobs, db.kv, async () => {
    const pulled = await readPulled(deviceId);
    if (!pulled) return false;
    await putMany(db.blobs, records);
    if (pulled.rev !== rev) return false;
    const ids = [...covers.keys()].map(remoteArtId);
    // One that was stored as the fetching began may have left with the last song that showed it.
    const stored = new Set(await db.blobs.where(':id').anyOf(ids).primaryKeys());
    const missingArt = { ...pulled.missingArt };
    const artOf = new Map<string, string>();
    for (const art of covers.keys()) {
      if (!stored.has(remoteArtId(art))) continue;
      for (const song of missingArt[art] ?? [])
        artOf.set(remoteTrackId(deviceId, song), remoteArtId(art));
      delete missingArt[art];
    }
    for (const some of batches([...artOf.keys()], songsAtOnce)) {
      const songs = await db.tracks.bulkGet(some);
      await putMany(
        db.tracks,
        songs.flatMap((song) => (song ? [{ ...song, artworkId: artOf.get(song.id) }] : [])),
      );
    }
    await storePulled(deviceId, { ...pulled, missingArt });
    return true;
  });
}
