import type { Track } from '@/core/db';
import { sleep } from '@/core/flow';
import { minuteMs } from '@/core/text';
import type { Playback } from './playback';
import { play } from './starts';

const askEveryMs = 10_000;
/** Who has sat in silence for longer starts the music again themselves. */
const returnsWithinMs = 10 * minuteMs;
/** One that is lost again so soon would come and go without end. */
const steadyMs = 2 * minuteMs;

/** A station that could not be held plays on when it is back, unless the listener did something else. */
export async function awaitStation(p: Playback, track: Track): Promise<void> {
  if (track.source !== 'stream' || p.state.status !== 'paused') return;
  if (Date.now() - p.stationBackAt < steadyMs) return;
  const wait = {};
  p.lostStation = wait;
  const until = Date.now() + returnsWithinMs;
  while (Date.now() < until) {
    await sleep(askEveryMs);
    if (p.lostStation !== wait) return;
    const isBack = await p.deck.probe?.(track).then(
      () => true,
      () => false,
    );
    if (p.lostStation !== wait) return;
    if (!isBack) continue;
    p.stationBackAt = Date.now();
    return play(p);
  }
}
