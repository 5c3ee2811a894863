import { journalBreakEntry } from '@/core/memory';
import type { Show } from './show';

/** Once for a break: what listeners skip is told less often. */
export function noteSkippedBreak({ onAir, station }: Show): void {
  if (!onAir || onAir.skipNoted) return;
  onAir.skipNoted = true;
  void journalBreakEntry(onAir.segments, '', true, station.id);
}

/** Ends the break on air, and the one in preparation. */
export function skipBreak(show: Show): void {
  noteSkippedBreak(show);
  show.onAir?.controller.abort();
  show.dropPending();
  show.player.stopVoice();
}
