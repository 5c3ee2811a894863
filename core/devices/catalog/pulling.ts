/*
 * Keeps the library's copies of other devices' songs in step with the lists those devices publish.
 * A pull first removes devices that no longer share, then goes through the rest one after another:
 * fetch the sealed list, open it, plan the merge against what is held, write the songs, and store
 * the revision last. That stored revision decides at the next pull whether a list is fetched at
 * all. Covers follow without being waited for.
 */
import { openCatalog } from '@/core/account';
import { isRemoteTrack, libraryTracks, parseRemoteRef, remoteIdPrefix } from '@/core/music';
import { ApiError } from '@/core/server';
import { errorMessage } from '@/core/text';
import type { DeviceRecord } from '../account/devicesApi';
import type { CatalogContext, CatalogRun } from './context';
import { fetchCovers } from './covers';
import { planCatalogMerge } from './mergePlan';
import { forgetPulled, pulledDevices, readPulled, storePulled } from './pulled';
import {
  dropKeptStats,
  putSongs,
  readKeptStats,
  removeDeviceSongs,
  removeSongs,
  removeUnusedCovers,
  storedCovers,
} from './storing';

/** Brings the songs of all other devices up to date. One device's trouble is no other's. */
export async function pullCatalogs(run: CatalogRun): Promise<void> {
  const context = run.context();
  if (!context) return;
  const { devices, me } = context;
  const sharing = devices.filter(
    ({ id, status, serves, catalog }) =>
      id !== me.id && status === 'approved' && serves && catalog !== undefined,
  );
  const wanted = new Set(sharing.map(({ id }) => id));
  for (const id of await heldDevices()) if (!wanted.has(id)) await removeDevice(run, id);
  for (const device of sharing) {
    if (run.signal.aborted) return;
    await pullDevice(run, context, device).catch((error) => {
      if (run.signal.aborted) return;
      const text = `[tembrel] devices: could not read the songs of ${device.name}`;
      console.warn(text, errorMessage(error));
    });
  }
}

/**
 * Both sources are needed: a pull that broke off can leave songs without a record, and an empty
 * list leaves a record without songs.
 */
async function heldDevices(): Promise<Set<string>> {
  const held = new Set(await pulledDevices());
  for (const track of await libraryTracks()) {
    const device = isRemoteTrack(track) && parseRemoteRef(track.ref)?.deviceId;
    if (device) held.add(device);
  }
  return held;
}

async function removeDevice({ now }: CatalogRun, deviceId: string): Promise<void> {
  // Songs go first: if that fails, the record still names the device for the next pull.
  await removeDeviceSongs(now(), deviceId);
  await forgetPulled([deviceId]);
}

/** Also what the next pull would take for known. */
export async function removeAllDevices(now: number): Promise<void> {
  await removeDeviceSongs(now);
  await forgetPulled(await pulledDevices());
}

async function pullDevice(
  run: CatalogRun,
  { ring, devices }: CatalogContext,
  { id, name, catalog }: DeviceRecord,
): Promise<void> {
  const { client, signal, now } = run;
  const before = await readPulled(id);
  // A revision read under another key counts as 0, so a listed revision 5 is fetched again after a
  // key change.
  const known = before?.keyId === ring.keyId ? before.rev : 0;
  const listedRev = catalog?.rev ?? 0;
  if (known >= listedRev) return void fetchCovers(run, id);

  const sent = await client.getCatalog(id, signal).catch((error) => {
    if (error instanceof ApiError && error.status === 404) return undefined;
    throw error;
  });
  if (signal.aborted) return;
  if (!sent) return removeDevice(run, id);
  const { rev, sealed } = sent;
  if (rev < known) {
    console.warn('[tembrel] devices: refused an older song list of', name);
    return;
  }
  // A newer list is on its way.
  if (rev < listedRev) return;

  const document = await openCatalog(ring.catalog, id, rev, sealed);
  // The closing dash keeps the prefix for kitchen from also matching the songs of kitchen2.
  const prefix = `${remoteIdPrefix}${id}-`;
  const plan = await planCatalogMerge({
    device: id,
    document,
    held: (await libraryTracks()).filter((track) => track.id.startsWith(prefix)),
    covers: await storedCovers(),
    stats: await readKeptStats(),
    others: devices.map((device) => device.id).filter((other) => other !== id),
    now: now(),
  });
  signal.throwIfAborted();
  await removeSongs(plan.remove, { now: now(), signal });
  await putSongs(plan, signal);
  // Only after the songs are written: if the writing fails, the kept likes and plays are still
  // there for the next try.
  await dropKeptStats(plan.restored);
  if (plan.remove.length) await removeUnusedCovers();
  signal.throwIfAborted();
  const missingArt = Object.fromEntries(plan.missingArt);
  const count = document.songs.length;
  // Stored last, so a pull that fails or is aborted before this keeps the old revision and the
  // next one reads the list again.
  await storePulled(id, { keyId: ring.keyId, rev, at: now(), count, missingArt });
  void fetchCovers(run, id);
}
