import { db, type Track } from '@/core/db';
import { batches, breather } from '@/core/flow';
import { isOwnTrack, libraryTracks, lookAtFiles, shareIdOf, uniqueShareId } from '@/core/music';
import { hash53 } from '@/core/text';
import { describeSong, maxSongs, type StoredFile } from './catalogSong';

/** The songs that this device shares. */
export interface SongList {
  /** By the ids they are shared under, and in their order. */
  tracks: ReadonlyMap<string, Track>;
  /**
   * Each as JSON. Made anew each time: the texts of 50,000 songs would be a fifth of the page's
   * memory, and the more there is, the longer the browser halts the page to tidy it up.
   */
  songs(): Iterable<string>;
  arts: ReadonlySet<string>;
  /** Changes when anything in the list does. */
  hash: string;
}

const atOnce = 500;

/** Files in folders belong to the one platform that found them, which their refs begin with. */
const isOn = (
  { source, ref }: Track,
  platform: string | undefined,
  missing: ReadonlySet<string>,
) =>
  source === 'device'
    ? platform !== undefined && ref.startsWith(`${platform}:`)
    : !missing.has(ref);

export async function listOwnSongs(platform?: string): Promise<SongList> {
  const breathe = breather();
  // Newest first: of two that are the same file the newer counts, and so do the newest of too many.
  const own = (await libraryTracks()).filter(isOwnTrack);
  const missing = new Set(await lookAtFiles('missing'));
  await breathe();
  const shared = await chooseSongs(own, platform, missing);
  const files = await storedFiles([...shared.values()]);

  await breathe();
  const ids = [...shared.keys()].sort();
  await breathe();
  const tracks = new Map<string, Track>();
  for (const id of ids) tracks.set(id, shared.get(id) as Track);
  await breathe();

  const arts = new Set<string>();
  function* songs(): Generator<string> {
    for (const [id, track] of tracks) {
      const hasCover = track.artworkId !== undefined && !missing.has(track.artworkId);
      if (hasCover) arts.add(track.artworkId as string);
      yield JSON.stringify(describeSong(track, id, { file: files.get(track.id), hasCover }));
    }
  }
  const hashes: string[] = [];
  for (const song of songs()) {
    hashes.push(hash53(song));
    await breathe();
  }
  return { tracks, songs, arts, hash: hash53(hashes.join('')) };
}

/** By the ids they are shared under. A new id is noted with its song, which keeps it from then on. */
async function chooseSongs(
  own: readonly Track[],
  platform: string | undefined,
  missing: ReadonlySet<string>,
): Promise<ReadonlyMap<string, Track>> {
  const breathe = breather();
  const carried = new Set(own.flatMap(({ shareId }) => shareId ?? []));
  const taken = new Set<string>();
  const shared = new Map<string, Track>();
  const given: { key: string; changes: { shareId: string } }[] = [];
  for (const track of own) {
    if (shared.size === maxSongs) break;
    const file = `${track.source}:${track.ref}`;
    if (taken.has(file) || !isOn(track, platform, missing)) continue;
    taken.add(file);
    let shareId = shareIdOf(track);
    if (shared.has(shareId) || (shareId !== track.shareId && carried.has(shareId))) {
      shareId = uniqueShareId(track, new Set([...carried, ...shared.keys()]));
      carried.add(shareId);
      given.push({ key: track.id, changes: { shareId } });
    }
    shared.set(shareId, track);
    await breathe();
  }
  for (const some of batches(given, atOnce)) await db.tracks.bulkUpdate(some);
  return shared;
}

/** Of songs whose track doesn't know its file. */
async function storedFiles(tracks: readonly Track[]): Promise<ReadonlyMap<string, StoredFile>> {
  const files = new Map<string, StoredFile>();
  const unknown = tracks.filter(
    ({ source, file }) => source === 'local' && !(file?.size && file.mime),
  );
  for (const some of batches(unknown, atOnce)) {
    const records = await db.blobs.bulkGet(some.map(({ ref }) => ref));
    for (const [i, record] of records.entries()) {
      const id = some[i]?.id;
      if (record && id) files.set(id, { size: record.size, mime: record.mime });
    }
  }
  return files;
}
