import type { Track } from '@/core/db';
import { batches, nextTask } from '@/core/flow';
import { albumId, groupAlbums, groupArtists } from './albums';
import { filterTracks } from './search';

const atOnce = 1000;

/** The songs have just been read, and the screen draws them. */
const firstRowsPainted = () =>
  new Promise<void>((resolve) => {
    // A page in the background paints nothing.
    const late = setTimeout(resolve, 200);
    globalThis.requestAnimationFrame?.(() => {
      clearTimeout(late);
      setTimeout(resolve);
    });
  });

/**
 * Works out, a few songs at a time, what the first key in the search field and the first look at
 * the albums need of every song. A group is kept as long as its songs stay the same.
 */
export async function warmUp(tracks: readonly Track[], signal: AbortSignal): Promise<void> {
  await firstRowsPainted();
  for (const part of batches(tracks, atOnce)) {
    if (signal.aborted) return;
    // A real search: the browser joins the parts of a text only when it is first looked through.
    filterTracks(part, 'a');
    part.forEach(albumId);
    await nextTask();
  }
  if (signal.aborted) return;
  groupAlbums(tracks);
  await nextTask();
  groupArtists(tracks);
}
