import type { Track } from '@/core/db';
import { DeviceOfflineError, playbackErrorKind } from './errors';
import type { Playback } from './playback';
import { deviceIdOfRef } from './remoteSongs';
import { leaveOut, takeOut } from './takeOut';
import { markUnplayable } from './unplayable';

const passOverMs = 150;
/** After this many songs in a row something else is wrong: the connection, most likely. */
const maxFailedStarts = 4;

/** Marks a song for what it is, so that neither this queue nor a station runs into it again. */
export function noteUnplayable(track: Track, error: Error): void {
  const { code } = error as { code?: unknown };
  void markUnplayable([track], error.message, typeof code === 'number' ? code : undefined);
}

/**
 * A song did not start, or broke off. `advance`: go on to the next one, where that may help.
 * `asked`: music was to play; without it nothing else may start.
 */
export function failStart(
  p: Playback,
  track: Track,
  reason: unknown,
  advance: boolean,
  asked = true,
): void {
  const error = reason instanceof Error ? reason : new Error(String(reason));
  const kind = playbackErrorKind(error);
  // What failed is loaded anew by the next "play", except when the browser only wants that press.
  if (kind !== 'needs-gesture') p.mustReload();

  if (error instanceof DeviceOfflineError && track.source === 'remote') {
    const device = deviceIdOfRef(track.ref);
    const left = leaveOut(
      p,
      (other) => other.source === 'remote' && deviceIdOfRef(other.ref) === device,
      error.message,
    );
    if (advance && !left) p.events.emit('skipped', { track, reason: error.message });
    fail(p, error, advance, advance);
  } else if (kind === 'unplayable') {
    noteUnplayable(track, error);
    takeOut(p, ({ id }) => id === track.id);
    if (asked) p.events.emit('skipped', { track, reason: error.message });
    fail(p, error, asked, asked);
  } else if (kind === 'needs-gesture') {
    p.errorsInRow = 0;
    fail(p, error, false);
  } else {
    p.failedStarts++;
    fail(p, error, advance && p.failedStarts < maxFailedStarts);
  }
}

export function fail(p: Playback, error: Error, advance: boolean, silent = false): void {
  if (!silent) p.events.emit('error', error);
  p.errorsInRow++;
  if (advance && p.errorsInRow < p.queue.items.length) {
    const { token } = p;
    p.passOverTimer = setTimeout(() => {
      if (p.token === token) p.reactions.passOver(p);
    }, passOverMs);
    return;
  }
  p.errorsInRow = 0;
  p.failedStarts = 0;
  p.finishFade();
  p.active?.pause();
  p.publish({ status: 'paused' });
  p.notify(false);
}
