import type { Track } from '@/core/db';
import { abortable, withFallback } from '@/core/flow';
import { type AppNotesOutcome, agentPorts } from '../ports';
import type { PreparedBreak } from '../types';
import { air, lateBreakMs, longestBreakMs } from './air';
import { appMusicRequest } from './appMusic';
import { orderBreak } from './order';
import { prepLead } from './pacing';
import type { PendingBreak, Show } from './show';
import { slotNextStarted } from './slot';

/** Notes and wishes from outside may not hold a break up for longer. */
const stepLimitMs = 60_000;
const lookAheadMs = 4000;
/** Silence after a song that a break which is nearly ready is worth. */
const patienceMs = 2500;
const upcomingSongs = 3;
const oldMs = 10 * 60_000;
/** The player waits out the longest break, and the moments before and after it. */
const holdLimits = { maxMs: longestBreakMs + 10_000 };

/** Has the hosts start on the break after this song early enough before its end. */
export function prepareInTime(show: Show, track: Track): void {
  const { player, studio, songLeftMs = 0 } = show;
  const visit = player.playbackVisit;
  // The break before may still come, and this one would take its place.
  const before = show.pending?.late ? lateBreakMs : 0;
  const prepare = () => {
    // Once it aired over this song, the next one is songs away.
    const isDue = studio.state.nextBreakIn <= 1;
    if (isDue && player.playbackVisit === visit) prepareAfter(show, track);
  };
  show.later(prepare, Math.max(before, songLeftMs - prepLead(studio.prepTimes)));
}

/** Starts on the break after this song, unless one is on its way. */
function prepareAfter(show: Show, track: Track): void {
  const { player } = show;
  if (show.over || player.state.track?.id !== track.id || show.breakComes || show.covered) return;
  show.dropPending();
  const pending = show.beginPending((own) => write(show, track, own), player.playbackVisit);
  void pending.promise.then((ready) => {
    if (ready && pending.late) void airLate(show, pending, ready);
  });
  askForHold(show, pending);
}

/** The next song or the station's music changed: the break must know. */
export function rewritePending(show: Show): void {
  if (!show.breakComes || !show.current) return;
  show.dropPending();
  prepareAfter(show, show.current);
}

/** The music stood still for long: the break speaks of an hour, a weather and a day that are over. */
export const isOld = ({ airAt }: PreparedBreak, leftMs = 0) => Date.now() + leftMs - airAt > oldMs;

export function rewriteIfOld(show: Show): void {
  const ready = show.pending?.ready;
  if (ready && isOld(ready, show.songLeftMs)) rewritePending(show);
}

async function write(
  show: Show,
  track: Track,
  pending: PendingBreak,
): Promise<PreparedBreak | undefined> {
  const { player } = show;
  const { controller, visit = 0 } = pending;
  const { signal } = controller;
  const left = show.songLeftMs;
  const deadline = left ? Date.now() + left : undefined;

  const music = await within(appMusicRequest(show), signal);
  const notes = await within<AppNotesOutcome | undefined>(
    agentPorts.aiAppInbox(show.station, Date.now()),
    signal,
  );
  if (signal.aborted) return undefined;
  await player.aheadReady(lookAheadMs);
  if (signal.aborted || player.playbackVisit !== visit) return undefined;

  const { followingTrack: to, state } = player;
  pending.slot = { visit, from: track.id, to };
  return orderBreak(show, controller, {
    kind: show.openingDone ? 'regular' : 'opening',
    songBefore: track,
    songAfter: to,
    upcoming: state.queue.slice(state.index + 1, state.index + 1 + upcomingSongs),
    deadline,
    ...music,
    ...notes,
  });
}

/** What a step gives in time; its failure is no reason to skip the break. */
const within = <Value>(step: Promise<Value>, signal: AbortSignal): Promise<Value | undefined> =>
  abortable(withFallback(step, stepLimitMs, undefined), signal).catch(() => undefined);

function askForHold(show: Show, pending: PendingBreak): void {
  const { player, studio } = show;
  const ask = () => {
    if (show.pending !== pending) return;
    player.holdAfterCurrent((signal) => hold(show, pending, signal), holdLimits);
  };
  // While the hosts speak, the player would take it for one more break after the song before.
  if (player.state.holding || studio.state.phase === 'talking') {
    void studio.airLock.then(() => show.later(ask, 0));
  } else ask();
}

/** The song has ended, and the player waits. */
async function hold(show: Show, pending: PendingBreak, signal: AbortSignal): Promise<void> {
  const isWanted = () => show.pending === pending && !show.over;
  if (!isWanted()) return;
  const drop = () => {
    if (isWanted()) show.dropPending();
  };
  if (!pending.done) {
    if (signal.aborted) return drop();
    signal.addEventListener('abort', drop);
    await withFallback(pending.promise, patienceMs, undefined).catch(() => {});
    signal.removeEventListener('abort', drop);
  }
  if (signal.aborted || !isWanted()) return;
  const { ready, slot } = pending;
  if (!ready) {
    pending.late = !pending.done;
    return;
  }
  show.pending = undefined;
  // A computer that slept tells nobody.
  if (!isOld(ready)) await air(show, ready, 'hold', { signal, slot });
}

/** A break that was ready too late may still talk over the first moments of the next song. */
async function airLate(show: Show, pending: PendingBreak, ready: PreparedBreak): Promise<void> {
  if (show.pending !== pending) return;
  show.pending = undefined;
  const { player } = show;
  const { slot, controller } = pending;
  const fits =
    slot &&
    slotNextStarted(player, slot) &&
    player.state.status === 'playing' &&
    Date.now() - show.startedAt <= lateBreakMs;
  if (fits) await air(show, ready, 'over', { signal: controller.signal, slot });
}
