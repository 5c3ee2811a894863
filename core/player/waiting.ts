import type { Track } from '@/core/db';
import type { Playback } from './playback';
import { moveQueueItem } from './queue';
import { deviceIdOfRef, lostDevices } from './remoteSongs';

/** Songs that must be seen wait while nobody can see them; others are played before them. */

export const isBlocked = ({ screen }: Playback): boolean => screen.off || screen.videoHidden;

export const waitReason = ({ screen }: Playback): 'video' | 'screen' =>
  screen.videoHidden ? 'video' : 'screen';

export const mustWait = (p: Playback, track: Track | undefined): boolean =>
  !!track && isBlocked(p) && !!p.screen.only?.(track);

export const playableAfter = (p: Playback, index: number): number =>
  p.queue.items.findIndex((track, at) => at > index && !mustWait(p, track));

/** Puts a song that can play in the place of one that must wait. False: there is none. */
export function bringForward(p: Playback, index: number): boolean {
  const playable = playableAfter(p, index);
  if (playable >= 0) p.setQueue(moveQueueItem(p.queue, playable, index));
  return playable >= 0;
}

/** Looks after the next song in time, while the current one still plays. */
export function deferScreenOnly(p: Playback): void {
  const next = p.queue.index + 1;
  if (mustWait(p, p.queue.items[next])) bringForward(p, next);
}

export function park(p: Playback, track: Track): void {
  p.screen.held = { id: track.id, at: Date.now() };
  p.publish({ waiting: waitReason(p) });
  p.notify(false);
}

export function clearWait(p: Playback): void {
  delete p.screen.held;
  p.lostStation = undefined;
  if (p.state.waiting) p.publish({ waiting: undefined });
}

/**
 * Each song of a device that doesn't answer costs a long silence before it fails, so the next one
 * from elsewhere goes first. None leaves the queue: the device may be back for its turn.
 */
export function putOffLost(p: Playback, index: number): void {
  const lost = lostDevices();
  const { items } = p.queue;
  const isLost = ({ source, ref }: Track) =>
    source === 'remote' && lost.has(deviceIdOfRef(ref) ?? '');
  if (!lost.size || !items[index] || !isLost(items[index])) return;
  const other = items.findIndex((track, at) => at > index && !isLost(track) && !mustWait(p, track));
  if (other >= 0) p.setQueue(moveQueueItem(p.queue, other, index));
}
