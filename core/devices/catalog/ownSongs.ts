import { sealCatalog } from '@/core/account';
import { answerOf, type BlobRecord, type Track } from '@/core/db';
import { batches, breather } from '@/core/flow';
import {
  isOwnTrack,
  newestFirst,
  shareIdOf,
  storedIds,
  storedSongs,
  uniqueShareId,
} from '@/core/music';
import { hash53 } from '@/core/text';
import { describeSong, maxSongs, type StoredFile } from './catalogSong';

/** The songs that this device shares. */
export interface OwnSongs {
  count: number;
  /** Changes when anything in the list does. */
  hash: string;
  /**
   * Each song's id as the others know it, and its own: for `ownIdOf`. In one text, since the browser
   * halts the page for 50,000 small ones whenever it tidies up.
   */
  ids: string;
  /** The covers that they name. */
  arts: string[];
  /** As JSON with commas between them, in the order of their ids. */
  json: Blob;
  /** New ids, to be noted with their songs, which keep them from then on. */
  given: { key: string; changes: { shareId: string } }[];
}

/** The song behind an id that it is shared under. */
export function ownIdOf(ids: string, shareId: string): string | undefined {
  const line = `\n${shareId} `;
  const at = ids.indexOf(line);
  return at < 0 ? undefined : ids.slice(at + line.length, ids.indexOf('\n', at + 1));
}

/** Files in folders belong to the one platform that found them, which their refs begin with. */
const isOn = ({ source, ref }: Track, platform: string | undefined, stored: ReadonlySet<string>) =>
  source === 'device' ? platform !== undefined && ref.startsWith(`${platform}:`) : stored.has(ref);

export async function listOwnSongs(database: IDBDatabase, platform?: string): Promise<OwnSongs> {
  const breathe = breather();
  const own: Track[] = [];
  for await (const track of storedSongs(database)) if (isOwnTrack(track)) own.push(track);
  const stored = await storedIds(database);
  // Of two that are the same file the newer counts, and so do the newest of too many.
  const { shared, given } = chooseSongs(own.sort(newestFirst), platform, stored);
  const files = await storedFiles(database, [...shared.values()]);

  const arts = new Set<string>();
  const hashes: string[] = [];
  const ids: string[] = [];
  const json: string[] = [];
  for (const id of [...shared.keys()].sort()) {
    const track = shared.get(id) as Track;
    const { artworkId } = track;
    const hasCover = artworkId !== undefined && stored.has(artworkId);
    if (hasCover) arts.add(artworkId);
    const song = JSON.stringify(describeSong(track, id, { file: files.get(track.id), hasCover }));
    json.push(json.length ? `,${song}` : song);
    hashes.push(hash53(song));
    ids.push(`\n${id} ${track.id}`);
    await breathe();
  }
  return {
    count: shared.size,
    hash: hash53(hashes.join('')),
    ids: `${ids.join('')}\n`,
    arts: [...arts],
    json: new Blob(json),
    given,
  };
}

/** By the ids they are shared under. */
function chooseSongs(
  own: readonly Track[],
  platform: string | undefined,
  stored: ReadonlySet<string>,
) {
  const carried = new Set(own.flatMap(({ shareId }) => shareId ?? []));
  const taken = new Set<string>();
  const shared = new Map<string, Track>();
  const given: OwnSongs['given'] = [];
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
  }
  return { shared, given };
}

const filesAtOnce = 500;

/** Of songs whose track doesn't know its file. */
async function storedFiles(
  database: IDBDatabase,
  tracks: readonly Track[],
): Promise<ReadonlyMap<string, StoredFile>> {
  const files = new Map<string, StoredFile>();
  const unknown = tracks.filter(
    ({ source, file }) => source === 'local' && !(file?.size && file.mime),
  );
  for (const some of batches(unknown, filesAtOnce)) {
    const store = database.transaction('blobs').objectStore('blobs');
    const read = async ({ id, ref }: Track) => {
      const record: BlobRecord | undefined = await answerOf(store.get(ref));
      if (record) files.set(id, { size: record.size, mime: record.mime });
    };
    await Promise.all(some.map(read));
  }
  return files;
}

interface Sealing {
  key: CryptoKey;
  device: string;
  rev: number;
  at: number;
  songs: Blob;
}

/** The list as only devices of the account can read it. */
export async function sealOwnSongs(
  _: IDBDatabase,
  { key, device, rev, at, songs }: Sealing,
): Promise<Blob> {
  const start = JSON.stringify({ v: 1, device, at, songs: [] }).slice(0, -2);
  return sealCatalog(key, device, rev, [start, await songs.text(), ']}']);
}
