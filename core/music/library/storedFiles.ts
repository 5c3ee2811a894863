import type { BlobRecord, Track } from '@/core/db';

const answer = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

const songsAtOnce = 2000;

async function* storedSongs(database: IDBDatabase): AsyncGenerator<Track> {
  for (let last = '', count = songsAtOnce; count === songsAtOnce; ) {
    const store = database.transaction('tracks').objectStore('tracks');
    const songs: Track[] = await answer(
      store.getAll(IDBKeyRange.lowerBound(last, true), songsAtOnce),
    );
    yield* songs;
    last = songs.at(-1)?.id ?? '';
    count = songs.length;
  }
}

async function storedIds(database: IDBDatabase): Promise<Set<string>> {
  const store = database.transaction('blobs').objectStore('blobs');
  return new Set((await answer(store.getAllKeys())) as string[]);
}

const filesAtOnce = 200;

/** The bytes of all songs and covers. */
async function bytes(database: IDBDatabase): Promise<number> {
  const ids = await storedIds(database);
  let sum = 0;
  // Songs know how long their files are, which takes a fraction of looking at the files.
  for await (const { source, ref, file } of storedSongs(database))
    if (source === 'local' && file?.size && ids.delete(ref)) sum += file.size;
  const others = [...ids];
  for (let at = 0; at < others.length; at += filesAtOnce) {
    const store = database.transaction('blobs').objectStore('blobs');
    const some = others.slice(at, at + filesAtOnce).map((id) => answer(store.get(id)));
    for (const file of (await Promise.all(some)) as (BlobRecord | undefined)[])
      sum += file?.size || 0;
  }
  return sum;
}

/** What this device's songs name but isn't stored: the bytes of a song, or a cover. */
async function missing(database: IDBDatabase): Promise<string[]> {
  const ids = await storedIds(database);
  const gone = new Set<string>();
  for await (const { source, ref, artworkId } of storedSongs(database)) {
    if (source === 'local' && !ids.has(ref)) gone.add(ref);
    if ((source === 'local' || source === 'device') && artworkId && !ids.has(artworkId))
      gone.add(artworkId);
  }
  return [...gone];
}

export const fileLooks = { bytes, missing };
