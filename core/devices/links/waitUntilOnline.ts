/*
 * Wakes the hub, then repeats the caller's test on hub events and on a steady interval, until it
 * holds, the time is up or the caller aborts.
 */
import type { LinkHub } from './types';

const presenceWaitMs = 6000;
const lookAgainMs = 250;

/** Wakes the hub, and waits until what needs it holds. Gives whether it does. */
export function waitUntilOnline(
  hub: Pick<LinkHub, 'on' | 'wake'>,
  test: () => boolean,
  { ms = presenceWaitMs, signal }: { ms?: number; signal?: AbortSignal } = {},
): Promise<boolean> {
  if (test()) return Promise.resolve(true);
  hub.wake();
  if (ms <= 0 || signal?.aborted) return Promise.resolve(test());
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(limit);
      clearInterval(again);
      offOpen();
      offPresence();
      signal?.removeEventListener('abort', finish);
      // Asked one last time, so the limit and an abort also resolve with the current answer; an
      // abort does not reject.
      resolve(test());
    };
    const look = () => {
      if (test()) finish();
    };
    const limit = setTimeout(finish, ms);
    const again = setInterval(look, lookAgainMs);
    const offOpen = hub.on('open', look);
    const offPresence = hub.on('presence', look);
    signal?.addEventListener('abort', finish);
  });
}
