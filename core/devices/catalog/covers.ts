import { db } from '@/core/db';
import { runLimited } from '@/core/flow';
import { remoteArtId, remoteTrackId } from '@/core/music';
import { errorMessage } from '@/core/text';
import type { CatalogRun } from './context';
import { readPulled, storePulled } from './pulled';
import { storedCovers } from './storing';

const fetchesAtOnce = 3;
/** Each change of the library is drawn: covers are noted many at a time. */
const notedAtOnce = 200;

/** The devices whose covers are being fetched. */
const running = new Set<string>();

/** Fetches the covers that a device's songs still lack, for as long as it can be reached. */
export async function fetchCovers(run: CatalogRun, deviceId: string): Promise<void> {
  if (running.has(deviceId)) return;
  running.add(deviceId);
  try {
    await fetchMissing(run, deviceId);
  } catch (error) {
    if (!run.signal.aborted)
      console.warn('[tembrel] devices: could not fetch covers', errorMessage(error));
  } finally {
    running.delete(deviceId);
  }
}

async function fetchMissing(run: CatalogRun, deviceId: string): Promise<void> {
  const { signal, isOnline, fetchCover } = run;
  const pulled = await readPulled(deviceId);
  const missing = Object.keys(pulled?.missingArt ?? {});
  if (!pulled || !missing.length || !fetchCover || !isOnline(deviceId)) return;
  const stored = await storedCovers();
  for (let at = 0; at < missing.length; at += notedAtOnce) {
    const some = missing.slice(at, at + notedAtOnce);
    const got = await Promise.all(
      runLimited(some, fetchesAtOnce, async (art) => {
        if (stored.has(remoteArtId(art))) return art;
        if (signal.aborted || !isOnline(deviceId)) return undefined;
        return (await fetchCover(deviceId, art)) ? art : undefined;
      }),
    );
    if (signal.aborted) return;
    const arrived = got.filter((art) => art !== undefined);
    if (arrived.length) await noteCovers(deviceId, pulled.rev, arrived);
    if (!isOnline(deviceId)) return;
  }
}

/** Shows covers at their songs, unless a newer list has come meanwhile. */
async function noteCovers(deviceId: string, rev: number, arts: readonly string[]): Promise<void> {
  await db.transaction('rw', db.tracks, db.kv, async () => {
    const pulled = await readPulled(deviceId);
    if (pulled?.rev !== rev) return;
    const missingArt = { ...pulled.missingArt };
    const changes = arts.flatMap((art) => {
      const songs = missingArt[art] ?? [];
      delete missingArt[art];
      return songs.map((song) => ({
        key: remoteTrackId(deviceId, song),
        changes: { artworkId: remoteArtId(art) },
      }));
    });
    await db.tracks.bulkUpdate(changes);
    await storePulled(deviceId, { ...pulled, missingArt });
  });
}
