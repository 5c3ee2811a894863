import { db, type Track } from '@/core/db';
import { breather } from '@/core/flow';
import { isOwnTrack, libraryTracks, shareIdOf, uniqueShareId } from '@/core/music';
import { hash53 } from '@/core/text';
import { describeSong, maxSongs, type StoredFile } from './catalogSong';

/** The songs that this device shares, ready to be sent. */
export interface SongList {
  /** Each as JSON, in the order of their ids. */
  songs: readonly string[];
  /** By the ids they are shared under: the tracks behind them. */
  index: ReadonlyMap<string, string>;
  arts: ReadonlySet<string>;
  /** Changes when anything in the list does. */
  hash: string;
}

const atOnce = 500;

/** Files in folders belong to the one platform that found them, which their refs begin with. */
const isOn = ({ source, ref }: Track, platform: string | undefined, stored: ReadonlySet<string>) =>
  source === 'device' ? platform !== undefined && ref.startsWith(`${platform}:`) : stored.has(ref);

export async function listOwnSongs(platform?: string): Promise<SongList> {
  const breathe = breather();
  const stored = await storedIds();
  // Newest first: of two that are the same file the newer counts, and so do the newest of too many.
  const own = (await libraryTracks()).filter(isOwnTrack);
  await breathe();
  const shared = await chooseSongs(own, platform, stored);
  const files = await storedFiles([...shared.values()]);

  const arts = new Set<string>();
  const songs: string[] = [];
  const hashes: string[] = [];
  const index = new Map<string, string>();
  await breathe();
  const ids = [...shared.keys()].sort();
  await breathe();
  for (const id of ids) {
    const track = shared.get(id) as Track;
    index.set(id, track.id);
    const hasCover = track.artworkId !== undefined && stored.has(track.artworkId);
    if (hasCover) arts.add(track.artworkId as string);
    const song = JSON.stringify(describeSong(track, id, { file: files.get(track.id), hasCover }));
    songs.push(song);
    hashes.push(hash53(song));
    await breathe();
  }
  return { songs, index, arts, hash: hash53(hashes.join('')) };
}

async function storedIds(): Promise<ReadonlySet<string>> {
  const ids = new Set<string>();
  const page = 4000;
  for (let last = '', count = page; count === page; ) {
    const keys = await db.blobs.where(':id').above(last).limit(page).primaryKeys();
    for (const key of keys) ids.add(key);
    last = keys.at(-1) ?? '';
    count = keys.length;
  }
  return ids;
}

/** By the ids they are shared under. A new id is noted with its song, which keeps it from then on. */
async function chooseSongs(
  own: readonly Track[],
  platform: string | undefined,
  stored: ReadonlySet<string>,
): Promise<ReadonlyMap<string, Track>> {
  const breathe = breather();
  const carried = new Set(own.flatMap(({ shareId }) => shareId ?? []));
  const taken = new Set<string>();
  const shared = new Map<string, Track>();
  const given: { key: string; changes: { shareId: string } }[] = [];
  for (const track of own) {
    if (shared.size === maxSongs) break;
    const file = `${track.source}:${track.ref}`;
    if (taken.has(file) || !isOn(track, platform, stored)) continue;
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
  for (let at = 0; at < given.length; at += atOnce)
    await db.tracks.bulkUpdate(given.slice(at, at + atOnce));
  return shared;
}

/** Of songs whose track doesn't know its file. */
async function storedFiles(tracks: readonly Track[]): Promise<ReadonlyMap<string, StoredFile>> {
  const files = new Map<string, StoredFile>();
  const unknown = tracks.filter(
    ({ source, file }) => source === 'local' && !(file?.size && file.mime),
  );
  for (let at = 0; at < unknown.length; at += atOnce) {
    const some = unknown.slice(at, at + atOnce);
    const records = await db.blobs.bulkGet(some.map(({ ref }) => ref));
    for (const [i, record] of records.entries()) {
      const id = some[i]?.id;
      if (record && id) files.set(id, { size: record.size, mime: record.mime });
    }
  }
  return files;
}
