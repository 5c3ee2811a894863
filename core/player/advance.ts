import type { Playback } from './playback';
import { emptyQueue } from './queue';
import { takeStandby } from './standby';
import { asCurrent, startTrack } from './starts';
import { clearWait, putOffLost } from './waiting';

const unduckMs = 600;

/** Goes on to the next song, after the breaks that wait for this moment. `auto`: the song ended. */
export async function advance(p: Playback, auto: boolean): Promise<void> {
  const { track } = p.state;
  if (auto && track) p.events.emit('trackend', track);
  // A break that still talks over this song keeps the later ones waiting.
  if (p.holds.pending && !p.holds.running) {
    const { token, duckings } = p;
    // A break that was asked for at the last moment comes first.
    if (p.standby?.state === 'playing') takeStandby(p, undefined);
    // Nor does a song that still fades out play on under the hosts.
    p.finishFade();
    const { reason, intro } = await p.holds.run();
    // Someone who talks over the end of one song, and the start of the next, brings the level back.
    if (p.state.ducked && p.duckings !== duckings) p.duck(1, unduckMs);
    if (intro || p.token !== token) return;
    if (reason === 'pause') return goTo(p, p.following(true), {});
  }
  return goTo(p, p.following(auto), { autoplay: true, auto });
}

/** A song is paused within a moment, and may end in it: then the next one waits for "play". */
export async function endPaused(p: Playback): Promise<void> {
  const { track } = p.state;
  if (track) p.events.emit('trackend', track);
  p.holds.clear();
  await goTo(p, p.following(true), {});
}

async function goTo(
  p: Playback,
  index: number,
  options: Parameters<typeof startTrack>[2],
): Promise<void> {
  if (index < 0) endOfQueue(p);
  else {
    putOffLost(p, index);
    await startTrack(p, index, options);
  }
}

/** The listener's skip: of the break while one airs, else of the song. */
export async function next(p: Playback): Promise<void> {
  if (p.holds.running && !p.holds.aborted) {
    const { between } = p.holds;
    p.holds.abort('skip');
    p.events.emit('breakskip');
    if (between) await advance(p, false);
    return;
  }
  p.holds.clear();
  const { track, live, positionMs, durationMs } = p.state;
  if (track && !live) p.events.emit('userskip', { track, positionMs, durationMs });
  await advance(p, false);
}

/** The break that airs starts the next song itself and talks over its first bars. */
export function introNext(p: Playback, level: number): void {
  const index = p.following(true);
  // Without a next song the break ends as usual, and with it the queue.
  if (!p.holds.between || p.holds.aborted || index < 0) return;
  // At once: nothing plays yet, and in a glide the song's first beat would be loud.
  p.duck(level, 0);
  p.holds.markIntro();
  void startTrack(p, index, { autoplay: true, auto: true });
}

/** Back to the first song, which waits for "play". */
function endOfQueue(p: Playback): void {
  end(p);
  p.active?.pause();
  const first = p.queue.items[0];
  p.setQueue(
    { ...p.queue, index: first ? 0 : -1 },
    { status: first ? 'paused' : 'idle', ...asCurrent(first) },
  );
  p.notify(false);
  p.saver.now();
}

/** Nothing is left to play. */
export function stopAll(p: Playback): void {
  end(p);
  if (p.active) p.release(p.active);
  p.setQueue({ ...p.queue, ...emptyQueue }, { status: 'idle', ...asCurrent(undefined) });
  p.notify(false);
  p.saver.now();
}

function end(p: Playback): void {
  clearWait(p);
  p.turnTo();
  takeStandby(p, undefined);
  p.finishFade();
}
