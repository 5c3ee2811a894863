/*
 * Requests a break from the studio under a time limit and turns each way it can fail into
 * `undefined`, so callers need no error handling of their own. An abort from outside or the end of
 * the show stays quiet, while other failures leave a notice in the show's state.
 */
import { abortable } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { skippedNotice } from '../prepare/notices';
import type { BreakRequest, PreparedBreak } from '../types';
import type { Show } from './show';
import { chimeOf } from './sound';

const writeLimitMs = 120_000;
const remembered = 5;

/** Has a break written and voiced. Without one the music goes on, and the listener learns why. */
export async function orderBreak(
  show: Show,
  controller: AbortController,
  request: Omit<BreakRequest, 'station' | 'signal' | 'airing'>,
): Promise<PreparedBreak | undefined> {
  const { studio, station } = show;
  const { signal } = controller;
  const isCallIn = request.kind === 'callin';
  let isTooSlow = false;
  // The flag is set before the abort, because the catch block sees an aborted signal either way
  // and only this tells a timeout, which gets a notice, from a cancelled order.
  const limit = setTimeout(() => {
    isTooSlow = true;
    controller.abort(new Error('The break took too long to write'));
  }, writeLimitMs);
  try {
    const ready = await abortable(
      studio.prepareBreak({ ...request, station, signal, airing: show.airing?.record }),
      signal,
    );
    if (show.over) return undefined;
    chimeOf(station);
    // `prepLead` works from these times: with 45 s as the slowest of the last five, preparation
    // starts 2 × 45 + 20 = 110 s before a song ends.
    if (!isCallIn) studio.prepTimes = [...studio.prepTimes, ready.tookMs].slice(-remembered);
    return signal.aborted ? undefined : ready;
  } catch (error) {
    if (show.over || (signal.aborted && !isTooSlow)) return undefined;
    const { code } = (error ?? {}) as { code?: unknown };
    console.warn('[tembrel] break skipped:', errorMessage(error));
    show.set({
      ...skippedNotice(errorMessage(error), typeof code === 'string' ? code : undefined),
      ...(studio.state.phase === 'preparing' && { phase: 'music' }),
    });
    return undefined;
  } finally {
    clearTimeout(limit);
  }
}
