import type { Track, TrackSource } from '@/core/db';
import { DeviceOfflineError, playbackErrorKind, ServiceAwayError } from './errors';
import type { Playback } from './playback';
import { playerPorts } from './ports';
import { deviceIdOfRef } from './remoteSongs';
import { leaveOut, takeOut } from './takeOut';
import { markUnplayable } from './unplayable';

const passOverMs = 150;
/** After this many songs in a row something else is wrong: the connection, most likely. */
const maxFailedStarts = 4;
/** What may answer every question and still play none of its songs. */
const services: Partial<Record<TrackSource, string>> = {
  subsonic: 'Your music server',
  spotify: 'Spotify',
  youtube: 'YouTube',
};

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

  const away = whatIsAway(track, error);
  if (away) {
    const left = leaveOut(p, away, error.message);
    // Who asked for music is not left in silence for a service that turns out to be away.
    const goesOn = advance || (asked && error instanceof ServiceAwayError);
    if (goesOn && !left) p.events.emit('skipped', { track, reason: error.message });
    fail(p, error, goesOn, goesOn);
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
    fail(p, error, advance && (p.failedStarts < maxFailedStarts || leaveServiceOut(p, track)));
  }
}

/** Where only songs of one service failed, those from elsewhere are still to be heard. */
function leaveServiceOut(p: Playback, { source }: Track): boolean {
  const { items, index } = p.queue;
  const name = services[source];
  const isOfService = (other: Track) => other.source === source;
  const failed = items.slice(Math.max(0, index + 1 - maxFailedStarts), index + 1);
  if (!name || !failed.every(isOfService) || items.slice(index + 1).every(isOfService))
    return false;
  p.failedStarts = 0;
  leaveOut(p, isOfService, `${name} plays no songs right now.`);
  return true;
}

/** The songs that fail for the same reason: those of a device or of a service that can't be reached. */
function whatIsAway(track: Track, error: Error): ((other: Track) => boolean) | undefined {
  const { source, ref } = track;
  if (error instanceof ServiceAwayError) return (other) => other.source === source;
  if (!(error instanceof DeviceOfflineError) || source !== 'remote') return undefined;
  const device = deviceIdOfRef(ref);
  return (other) => other.source === 'remote' && deviceIdOfRef(other.ref) === device;
}

/** Browsers call a server that can't be reached a file that they can't play. */
export async function reasonOf(track: Track, error: unknown): Promise<unknown> {
  if (error instanceof ServiceAwayError || playbackErrorKind(error) === 'needs-gesture')
    return error;
  const problem = await playerPorts.serviceProblem(track).catch(() => undefined);
  return problem ? new ServiceAwayError(problem) : error;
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
