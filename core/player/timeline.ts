import { crossfadeToNext, untilEnd, wholeLength } from './crossfade';
import type { Playback } from './playback';
import { prepareNext } from './standby';
import { fireNearend, shortSongMs } from './starts';
import type { AdapterEvents } from './types';

const nearendMs = 20_000;
/** So long before it is needed the next song is loaded. */
const readyMs = 8000;

/** The current song moved on: what is due at this moment of it. */
export function onTime(p: Playback, { positionMs, durationMs }: AdapterEvents['time']): void {
  const { track, status, live } = p.state;
  if (!track || p.loadedId !== track.id) return;
  const length = live ? 0 : durationMs || p.state.durationMs;
  p.publish({ positionMs, durationMs: length });
  p.reportPosition();
  if (status !== 'playing' || live || length <= 0) return;

  const left = length - positionMs;
  if (p.startedId === track.id && (length <= shortSongMs || left <= nearendMs)) {
    fireNearend(p, track);
  }
  const { crossfadeMs } = p;
  if (left <= crossfadeMs + readyMs) prepareNext(p);
  const fadeIsDue =
    crossfadeMs > 0 && untilEnd(p) <= crossfadeMs && wholeLength(p) > 2 * crossfadeMs;
  if (fadeIsDue && !p.fade && p.fadeTriedFor !== p.visit) {
    p.fadeTriedFor = p.visit;
    void crossfadeToNext(p);
  }
  p.saver.soon();
}
