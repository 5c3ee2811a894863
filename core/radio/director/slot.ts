import type { Track } from '@/core/db';
import type { PlayerEngine } from '@/core/player';

/** The gap between two songs for which a break was written. */
export interface BreakSlot {
  /** The player's count of song starts while the first song plays. */
  visit: number;
  from: string;
  to?: Track;
}

/** The first song still plays, or has just ended. */
export const slotStillCurrent = ({ playbackVisit, state }: PlayerEngine, slot: BreakSlot) =>
  playbackVisit === slot.visit && state.track?.id === slot.from;

export const slotNextStarted = ({ playbackVisit, state }: PlayerEngine, slot: BreakSlot) =>
  slot.to !== undefined &&
  playbackVisit === slot.visit + 1 &&
  state.track?.id === slot.to.id &&
  (state.status === 'playing' || state.status === 'loading');

/** What was written about the next song still holds. */
export const slotUnchanged = (player: PlayerEngine, slot: BreakSlot) =>
  slotStillCurrent(player, slot) && player.followingTrack?.id === slot.to?.id;
