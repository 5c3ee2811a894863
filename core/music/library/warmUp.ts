import type { Track } from '@/core/db';
import { albumId } from './albums';
import { searchText } from './search';

/** The app's first screen is drawn before. */
const delayMs = 1000;
const atOnce = 1000;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Works out, a few songs at a time, what the first key in the search field and the first look at
 * the albums need of every song.
 */
export async function warmUp(tracks: readonly Track[], signal: AbortSignal): Promise<void> {
  await pause(delayMs);
  for (let at = 0; at < tracks.length && !signal.aborted; at += atOnce) {
    for (const track of tracks.slice(at, at + atOnce)) {
      searchText(track);
      albumId(track);
    }
    await pause(0);
  }
}
