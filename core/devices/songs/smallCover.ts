/*
 * Reads a stored picture by its id and gives its thumbnail as bytes with a type. Thumbnails are
 * kept as promises, so asks that come while one is being made share the work.
 */
import { answerOf, type BlobRecord } from '@/core/db';
import type { Bytes } from '@/core/text';
import { makeCoverThumbnail, maxCoverBytes } from './thumbnail';

/** A cover as it goes to another device. */
export interface SmallCover {
  mime: string;
  bytes: Bytes;
}

const maxKept = 64;
/** Several devices, or several albums, ask for the same ones. */
const kept = new Map<string, Promise<Blob>>();

export async function smallCover(
  database: IDBDatabase,
  id: string,
): Promise<SmallCover | undefined> {
  const store = database.transaction('blobs').objectStore('blobs');
  const record: BlobRecord | undefined = await answerOf(store.get(id));
  if (!record) return undefined;
  const cover = await makeSmall(id, record.blob);
  const mime = cover.type || 'image/jpeg';
  return { mime, bytes: new Uint8Array(await cover.arrayBuffer()) };
}

async function makeSmall(id: string, image: Blob): Promise<Blob> {
  const made = kept.get(id) ?? makeCoverThumbnail(image);
  kept.set(id, made);
  // A Map keeps the order of first insertion, and setting a key again does not move it. The 65th
  // id therefore drops the one added first, however lately that was used.
  const [oldest] = kept.keys();
  if (kept.size > maxKept && oldest) kept.delete(oldest);
  try {
    return await made;
  } catch (error) {
    // A failure is forgotten, so the next ask tries again; the comparison spares a newer promise
    // under the same id.
    if (kept.get(id) === made) kept.delete(id);
    if (image.size <= maxCoverBytes) return image;
    throw error;
  }
}
