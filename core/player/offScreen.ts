/*
 * Pauses, passes over or resumes songs that must be seen, as the app leaves the screen or the
 * video is hidden. Both setters note whether playing was blocked, change their own flag and let
 * `screenChanged` choose the way out or back. A song that has to stop is parked in
 * `p.screen.held`, and the way back compares that entry with the current song.
 */
import type { Track } from '@/core/db';
import { pause } from './pause';
import type { Playback } from './playback';
import { play, startTrack } from './starts';
import {
  clearWait,
  deferScreenOnly,
  isBlocked,
  mustWait,
  park,
  playableAfter,
  waitReason,
} from './waiting';

/** Who was away for longer starts the music again themselves. */
const resumesWithinMs = 600_000;

export function setOnScreen(p: Playback, visible: boolean): void {
  if (p.screen.off === !visible) return;
  // Has to be read before the flag changes; afterwards the old answer is gone.
  const wasBlocked = isBlocked(p);
  p.screen.off = !visible;
  screenChanged(p, wasBlocked, false);
}

export function setVideoHidden(p: Playback, hidden: boolean): void {
  if (p.screen.videoHidden === hidden) return;
  const wasBlocked = isBlocked(p);
  p.screen.videoHidden = hidden;
  screenChanged(p, wasBlocked, true);
}

function screenChanged(p: Playback, wasBlocked: boolean, byVideo: boolean): void {
  if (!p.screen.only) return;
  if (isBlocked(p)) goneFromScreen(p, wasBlocked, byVideo);
  else backOnScreen(p, byVideo);
}

function goneFromScreen(p: Playback, wasBlocked: boolean, byVideo: boolean): void {
  deferScreenOnly(p);
  const { track, status, waiting } = p.state;
  const plays = status === 'playing' || status === 'loading';
  if (track && plays && mustWait(p, track) && !p.holds.between) {
    // Who hides the video still listens; who leaves the app may not want another song.
    if (byVideo && playableAfter(p, p.queue.index) >= 0) {
      void startTrack(p, p.queue.index, { autoplay: true, auto: true });
    } else {
      waitOffScreen(p, track);
    }
  } else if (wasBlocked && waiting && waiting !== 'resume' && waiting !== waitReason(p)) {
    // The song waits already and only the reason is another one, so the state and the
    // notification's note are renewed without a new pause.
    p.publish({ waiting: waitReason(p) });
    p.notify(false);
  }
}

function backOnScreen(p: Playback, byVideo: boolean): void {
  const { held } = p.screen;
  const { track, status } = p.state;
  // Only the parked song, still current and still paused, may start by itself. Otherwise the wait
  // is dropped and playing stays as it is.
  if (!held || held.id !== track?.id || status !== 'paused') {
    clearWait(p);
  } else if (byVideo || Date.now() - held.at <= resumesWithinMs) {
    void play(p);
  } else {
    // With the entry gone, a later return to the screen finds nothing to resume and just clears
    // the wait.
    delete p.screen.held;
    p.publish({ waiting: 'resume' });
    p.notify(false);
  }
}

function waitOffScreen(p: Playback, track: Track): void {
  // Must come before `park`, since `pause` begins by clearing any wait.
  pause(p);
  park(p, track);
}
