import type { PreparedBreak } from '../types';
import type { Show } from './show';

/** A call-in this close to a song's end takes the place of its break. */
const coversMs = 60_000;

/** After a break the songs are counted anew. */
export function countBreak(show: Show, { station }: PreparedBreak): void {
  const { talkEvery = 1 } = station;
  show.songsSinceBreak = 0;
  show.airedSinceTrack = true;
  show.openingDone = true;
  show.set({ nextBreakIn: Math.max(1, talkEvery) });
  if (talkEvery > 1 && show.breakComes) show.dropPending();
}

export function coverBreak(show: Show, ready: PreparedBreak): void {
  const left = show.songLeftMs;
  if (!left || left >= coversMs) return;
  show.covered = true;
  if (show.breakComes) show.dropPending();
  countBreak(show, ready);
}
