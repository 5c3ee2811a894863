import {
  type BlobRecord,
  type Draft,
  db,
  editTime,
  sameRecord,
  stampRecord,
  type Track,
} from '@/core/db';
import { serial } from '@/core/flow';
import { storageEstimate } from '@/core/platform';
import { player } from '@/core/player';
import { releaseBlobUrl } from '../addresses';
import { musicPorts } from '../ports';
import { libraryTracks } from './library';

/**
 * Songs share their covers. Adding and deleting take turns, so that a cover isn't deleted with its
 * last song while the next one arrives.
 */
const inTurn = serial();

export interface NewSong {
  /** `ref` and `artworkId` are the ids of the bytes below. */
  track: Draft<Track>;
  audio: Blob;
  picture?: Blob;
}

/** All or nothing: a full disk leaves no bytes behind that no song refers to. */
export const storeSong = ({ track, audio, picture }: NewSong): Promise<Track> =>
  inTurn(() =>
    db.transaction('rw', db.tracks, db.blobs, async () => {
      const now = Date.now();
      const bytes = (id: string, blob: Blob): BlobRecord =>
        stampRecord({ id, blob, mime: blob.type, size: blob.size }, now);
      const { artworkId } = track;
      if (picture && artworkId && !(await db.blobs.where('id').equals(artworkId).count()))
        await db.blobs.put(bytes(artworkId, picture));
      await db.blobs.put(bytes(track.ref, audio));
      const stored = stampRecord(track, now);
      await db.tracks.put(stored);
      return stored;
    }),
  );

/** A song as an outside service tells of it. */
export type ServiceSong = Omit<Draft<Track>, 'playCount' | 'addedAt'> &
  Partial<Pick<Track, 'playCount' | 'addedAt'>>;

/**
 * Brings a service's songs into the library, one stored song for each that was given. Who has one
 * already keeps its plays, its like and its place. Read and written in one step: two imports at
 * once would make copies.
 */
export async function upsertTracks(items: readonly ServiceSong[]): Promise<Track[]> {
  if (!items.length) return [];
  const keyOf = ({ source, ref }: Pick<Track, 'source' | 'ref'>) => `${source} ${ref}`;
  return inTurn(() =>
    db.transaction('rw', db.tracks, async () => {
      const pairs = items.map(({ source, ref }) => [source, ref]);
      const there = await db.tracks.where('[source+ref]').anyOf(pairs).toArray();
      const stored = new Map(there.map((track) => [keyOf(track), track]));
      const done = new Map<string, Track>();
      const changed: Track[] = [];
      for (const item of items) {
        const key = keyOf(item);
        if (done.has(key)) continue;
        const former = stored.get(key);
        const next = mergedSong(item, former);
        done.set(key, former && sameRecord(former, next) ? former : next);
        if (done.get(key) !== former) changed.push(next);
      }
      await db.tracks.bulkPut(changed);
      return items.flatMap((item) => done.get(keyOf(item)) ?? []);
    }),
  );
}

function mergedSong(item: ServiceSong, former: Track | undefined): Track {
  const now = Date.now();
  const { liked: _, ...song }: Track = {
    ...stampRecord({ playCount: 0, addedAt: now, ...item }, now),
    ...(former && {
      id: former.id,
      createdAt: former.createdAt,
      updatedAt: editTime(former, now),
      playCount: former.playCount,
      lastPlayedAt: former.lastPlayedAt,
      addedAt: former.addedAt,
      shareId: former.shareId,
    }),
    artworkId: item.artworkId ?? former?.artworkId ?? item.artUrl,
    artUrl: item.artUrl ?? former?.artUrl,
  };
  return item.liked || former?.liked ? { ...song, liked: true } : song;
}

/**
 * Stores a cover together with the songs that show it: a deletion in between would take it for one
 * that nobody uses. Songs that went meanwhile stay gone.
 */
export async function addCover(
  id: string,
  cover: Blob,
  trackIds: readonly string[],
): Promise<void> {
  const covered = await inTurn(() =>
    db.transaction('rw', db.tracks, db.blobs, async () => {
      const songs = (await db.tracks.bulkGet([...trackIds])).filter((song) => song !== undefined);
      if (!songs.length) return [];
      await keepCover(id, cover);
      const changed = songs
        .filter(({ artworkId }) => artworkId !== id)
        .map((song) => ({ ...song, artworkId: id, updatedAt: editTime(song) }));
      await db.tracks.bulkPut(changed);
      return changed;
    }),
  );
  // A service's songs play before their covers are there.
  if (covered.length) player.updateTracks(covered);
}

async function keepCover(id: string, cover: Blob): Promise<void> {
  if (!(await db.blobs.where('id').equals(id).count()))
    await db.blobs.put(stampRecord({ id, blob: cover, mime: cover.type, size: cover.size }));
}

/** Writes songs together with the covers that they show, by their ids. */
export const storeWithCovers = <Result>(
  covers: ReadonlyMap<string, Blob>,
  write: () => PromiseLike<Result>,
): Promise<Result> =>
  inTurn(() =>
    db.transaction('rw', db.tracks, db.blobs, async () => {
      for (const [id, cover] of covers) await keepCover(id, cover);
      return write();
    }),
  );

export async function deleteTracks(
  ids: readonly string[],
  { fromSync = false } = {},
): Promise<void> {
  if (!ids.length) return;
  // They are out of the queue at once; the next song may take long to start.
  void player.removeTracks(ids);
  const released = await inTurn(() => deleteRecords(new Set(ids), fromSync));
  for (const id of released) releaseBlobUrl(id);
}

async function deleteRecords(ids: ReadonlySet<string>, fromSync: boolean): Promise<string[]> {
  // Read from memory: a look through a large library's records would hold up the page.
  const stillUsed = new Set(
    (await libraryTracks()).flatMap(({ id, artworkId }) =>
      artworkId && !ids.has(id) ? artworkId : [],
    ),
  );
  return db.transaction('rw', db.tracks, db.blobs, db.playlists, async () => {
    const gone = (await db.tracks.bulkGet([...ids])).filter((track) => track !== undefined);
    await db.tracks.bulkDelete(gone.map(({ id }) => id));
    await db.playlists
      .filter(({ trackIds }) => trackIds.some((id) => ids.has(id)))
      .modify((playlist) => {
        playlist.trackIds = playlist.trackIds.filter((id) => !ids.has(id));
        if (!fromSync) playlist.updatedAt = editTime(playlist);
      });
    await db.playlists.each(({ coverId }) => void (coverId && stillUsed.add(coverId)));
    const bytes = gone.flatMap(({ source, ref, artworkId }) => [
      ...(source === 'local' ? [ref] : []),
      ...(artworkId && !stillUsed.has(artworkId) ? [artworkId] : []),
    ]);
    await db.blobs.bulkDelete(bytes);
    return bytes;
  });
}

/** Likes the song, or no longer. */
export async function toggleLike(track: Track): Promise<Track> {
  const now = Date.now();
  const withLike = ({ liked: _, ...rest }: Track): Track => ({
    ...rest,
    ...(!track.liked && { liked: true }),
    updatedAt: editTime(rest, now),
  });
  const saved = await db.transaction('rw', db.tracks, async () => {
    const record = withLike((await db.tracks.get(track.id)) ?? track);
    await db.tracks.put(record);
    return record;
  });
  player.updateTracks([saved]);
  if (saved.liked)
    await musicPorts
      .journalLiked(saved)
      .catch((error) => console.warn('[tembrel] journal: liked', error));
  return withLike(track);
}

export interface StorageInfo {
  /** Songs and covers. */
  libraryBytes: number;
  usage?: number;
  quota?: number;
  persisted?: boolean;
}

export async function storageInfo(): Promise<StorageInfo> {
  const { storedDesk } = await import('./storedDesk');
  const libraryBytes = await storedDesk.ask('storedBytes');
  const [estimate, persisted] = await Promise.all([
    storageEstimate(),
    globalThis.navigator?.storage?.persisted?.().catch(() => undefined),
  ]);
  return { libraryBytes, usage: estimate?.usage, quota: estimate?.quota, persisted };
}
