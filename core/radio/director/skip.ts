import { journalBreakEntry } from '@/core/memory';
import type { Show } from './show';

/** Once for a break: what listeners skip is told less often. */
export function noteSkippedBreak({ airing, station }: Show): void {
  if (!airing || airing.skipNoted) return;
  airing.skipNoted = true;
  void journalBreakEntry(airing.segments, '', true, station.id);
}

/** Ends the break on air, and the one in preparation. */
export function skipBreak(show: Show): void {
  noteSkippedBreak(show);
  show.airing?.controller.abort();
  show.dropPending();
  show.player.stopVoice();
}
