import { db, saveBlob } from '@/core/db';
import { slotsByHost } from '@/core/flow';
import { addCover } from '@/core/music';
import { platformFetch } from '@/core/server';

const timeoutMs = 12_000;
const maxBytes = 4_000_000;
/** Few enough to leave the song one of the connections that browsers open to a server. */
const inTurn = slotsByHost(3);

export interface CoverItem {
  id: string;
  url: string;
}

type Fetch = typeof platformFetch;

const isStored = async (id: string) => (await db.blobs.where('id').equals(id).count()) > 0;

/** The picture at an address; nothing where there is none that could be shown. */
async function fetchCover(url: string, fetch: Fetch): Promise<Blob | undefined> {
  try {
    const answer = await fetch(url, {
      credentials: 'omit',
      signal: AbortSignal.timeout(timeoutMs),
    });
    if (!answer.ok) return undefined;
    const body = await answer.blob();
    const type = body.type || (answer.headers.get('Content-Type') ?? '');
    if (!type.startsWith('image/') || !body.size || body.size > maxBytes) return undefined;
    return body.type ? body : body.slice(0, body.size, type);
  } catch {
    return undefined;
  }
}

/** Keeps a picture that belongs to no song, such as a playlist's. Resolves to its id once it is there. */
export async function downloadCover(
  id: string,
  url: string,
  fetch: Fetch = platformFetch,
): Promise<string | undefined> {
  try {
    if (await isStored(id)) return id;
    const cover = await fetchCover(url, fetch);
    return cover && (await saveBlob(cover, id)).id;
  } catch {
    return undefined;
  }
}

/**
 * Fetches the covers of songs that are in the library already, a few at a time: the music doesn't
 * wait for them. One that can't be had leaves its songs as they are.
 */
export async function coverSongs(
  songs: readonly (CoverItem & { trackId: string })[],
  fetch: Fetch = platformFetch,
): Promise<void> {
  const covers = new Map<string, { url: string; trackIds: string[] }>();
  for (const { id, url, trackId } of songs) {
    const cover = covers.get(id) ?? { url, trackIds: [] };
    cover.url = url;
    cover.trackIds.push(trackId);
    covers.set(id, cover);
  }
  await Promise.all(
    [...covers].map(([id, { url, trackIds }]) =>
      inTurn(url, async () => {
        try {
          const known = await db.blobs.get(id);
          const cover = known?.blob ?? (await fetchCover(url, fetch));
          if (cover) await addCover(id, cover, trackIds);
        } catch (error) {
          console.warn('[tembrel] cover', id, error);
        }
      }),
    ),
  );
}
