import { air } from './air';
import { orderBreak } from './order';
import { streamBreakMinutes } from './pacing';
import type { Show } from './show';

const firstBreakMs = 25_000;

/** Internet radio has no songs to count: its breaks come by the clock, over the music. */
export function talkOverStream(show: Show): void {
  if (!show.hosts.length) return;
  show.set({ nextBreakIn: 1 });
  breakAfter(show, show.openingDone ? intervalMs(show) : firstBreakMs);
}

export function endStream(show: Show): void {
  show.streamBreak?.abort();
  show.streamBreak = undefined;
}

const intervalMs = ({ station }: Show) => streamBreakMinutes(station) * 60_000;

function breakAfter(show: Show, ms: number): void {
  const controller = new AbortController();
  show.streamBreak = controller;
  const isNext = () => show.streamBreak === controller && !show.over;
  const isPlaying = () => isNext() && show.player.state.status === 'playing';
  const talk = async () => {
    if (!isNext()) return;
    // Nobody hears what is written for a paused stream.
    const ready = isPlaying()
      ? await orderBreak(show, controller, { kind: show.openingDone ? 'stream' : 'opening' })
      : undefined;
    if (ready && isPlaying()) await air(show, ready, 'over', { signal: controller.signal });
    if (isNext()) breakAfter(show, intervalMs(show));
  };
  show.later(() => void talk(), ms);
}
