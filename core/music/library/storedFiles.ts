import { answerOf, type BlobRecord, completeTrack, type Track } from '@/core/db';
import { batches } from '@/core/flow';

const songsAtOnce = 2000;

/** By id. */
export async function* storedSongs(database: IDBDatabase): AsyncGenerator<Track> {
  for (let last = '', count = songsAtOnce; count === songsAtOnce; ) {
    const store = database.transaction('tracks').objectStore('tracks');
    const songs: Track[] = await answerOf(
      store.getAll(IDBKeyRange.lowerBound(last, true), songsAtOnce),
    );
    for (const song of songs) yield completeTrack(song);
    last = songs.at(-1)?.id ?? '';
    count = songs.length;
  }
}

/** The ids of all songs' bytes and covers. */
export async function storedIds(database: IDBDatabase): Promise<Set<string>> {
  const store = database.transaction('blobs').objectStore('blobs');
  return new Set((await answerOf(store.getAllKeys())) as string[]);
}

const filesAtOnce = 200;

/** The bytes of all songs and covers. */
export async function storedBytes(database: IDBDatabase): Promise<number> {
  const ids = await storedIds(database);
  let sum = 0;
  // Songs know how long their files are, which takes a fraction of looking at the files.
  for await (const { source, ref, file } of storedSongs(database))
    if (source === 'local' && file?.size && ids.delete(ref)) sum += file.size;
  for (const some of batches([...ids], filesAtOnce)) {
    const store = database.transaction('blobs').objectStore('blobs');
    const files = some.map((id) => answerOf<BlobRecord | undefined>(store.get(id)));
    for (const file of await Promise.all(files)) sum += file?.size || 0;
  }
  return sum;
}
