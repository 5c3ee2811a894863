import { db, type Track } from '@/core/db';
import { fail, failStart, reasonOf } from './failures';
import type { Playback } from './playback';
import { takeStandby } from './standby';
import {
  bringForward,
  clearWait,
  deferScreenOnly,
  mustWait,
  park,
  playableAfter,
  putOffLost,
} from './waiting';

/** Songs up to this length are near their end from the start. */
export const shortSongMs = 45_000;

export interface StartOptions {
  autoplay?: boolean;
  seekMs?: number;
  /** The music goes on by itself: a song that refuses to play is passed over. */
  auto?: boolean;
}

/** What the state says of a song that becomes the current one. */
export const asCurrent = (track: Track | undefined, positionMs = 0) => {
  const live = track?.source === 'stream';
  return { track, positionMs, durationMs: live ? 0 : (track?.durationMs ?? 0), live };
};

export async function startTrack(
  p: Playback,
  index: number,
  { autoplay = false, seekMs = 0, auto = false }: StartOptions = {},
): Promise<void> {
  const track = p.queue.items[index];
  if (!track) return;
  clearWait(p);
  const waits = autoplay && mustWait(p, track);
  if (waits && bringForward(p, index)) return startTrack(p, index, { autoplay, auto });
  const plays = autoplay && !waits;

  p.turnTo();
  const { token } = p;
  await p.whileStarting(async () => {
    p.finishFade();
    const ready = takeStandby(p, track);
    if (ready) p.deck = ready.deck;
    const adapter = p.adapterFor(track);
    if (p.active && p.active !== adapter) p.release(p.active);
    else p.active?.pause();
    p.active = adapter;
    p.showQueue({ ...p.queue, index }, { status: 'loading', ...asCurrent(track, seekMs) });

    // Whoever heard of the change may have asked for something else at once.
    if (p.token !== token) return;
    if (!adapter) {
      fail(p, new Error(`No player for ${track.source} songs is connected`), plays);
      return;
    }
    p.wire(adapter);
    if (!(await attempt(p, track, ready?.loading ?? adapter.load(track), plays, autoplay))) return;
    p.loadedId = track.id;
    p.mixer.setDeck(adapter, 1);
    p.mixer.attach(adapter);
    // Read anew: the listener may have moved on within the song while it loaded.
    if (p.state.positionMs > 0 && !p.state.live) adapter.seek(p.state.positionMs);
    if (!plays) {
      p.publish({ status: 'paused' });
      if (waits) park(p, track);
      else p.notify(false);
      p.saver.soon();
      return;
    }
    p.graph?.resume();
    if (!(await attempt(p, track, adapter.play(), auto))) return;
    p.errorsInRow = 0;
    p.failedStarts = 0;
    begin(p, track);
  });
}

/** Resumes the current song, or starts it from where it stood. */
export async function play(p: Playback): Promise<void> {
  const { track, positionMs, status } = p.state;
  // The song that just ended would start again under the hosts.
  if (!track || (status === 'playing' && p.holds.between)) return;
  clearWait(p);
  const { index } = p.queue;
  if (mustWait(p, track)) {
    if (playableAfter(p, index) < 0) park(p, track);
    else await startTrack(p, index, { autoplay: true });
    return;
  }
  if (!p.active || p.loadedId !== track.id) {
    await startTrack(p, index, { autoplay: true, seekMs: positionMs });
    return;
  }
  const { active } = p;
  p.graph?.resume();
  await p.whileStarting(async () => {
    if (await attempt(p, track, active.play(), false)) begin(p, track);
  });
}

/** Waits for one step of a start. False: it failed, or something newer took over. */
export async function attempt(
  p: Playback,
  track: Track,
  step: Promise<void>,
  advance: boolean,
  asked = true,
): Promise<boolean> {
  const { token } = p;
  try {
    await step;
    return p.token === token;
  } catch (error) {
    const reason = p.token === token ? await reasonOf(track, error) : error;
    if (p.token === token) failStart(p, track, reason, advance, asked);
    return false;
  }
}

function begin(p: Playback, track: Track): void {
  if (mustWait(p, track)) {
    p.active?.pause();
    p.publish({ status: 'paused' });
    park(p, track);
    return;
  }
  p.publish({ status: 'playing' });
  markStarted(p, track);
  p.notify(true);
}

/** Once for every start of a song that really plays. */
export function markStarted(p: Playback, track: Track): void {
  if (p.startedId === track.id) return;
  p.startedId = track.id;
  if (p.screen.off) deferScreenOnly(p);
  putOffLost(p, p.queue.index + 1);
  p.ahead.start(p);
  p.events.emit('trackstart', track);
  void countPlay(track);
  if (!p.state.live && track.durationMs > 0 && track.durationMs <= shortSongMs) {
    fireNearend(p, track);
  }
  p.saver.now();
}

export function fireNearend(p: Playback, track: Track): void {
  if (p.nearendFired) return;
  p.nearendFired = true;
  p.events.emit('nearend', track);
}

/** Only the two fields: a like made at this moment must stay, and a play is no edit of the song. */
async function countPlay({ id }: Track): Promise<void> {
  await db.tracks
    .update(id, (stored) => {
      stored.playCount = (stored.playCount ?? 0) + 1;
      stored.lastPlayedAt = Date.now();
    })
    .catch(() => {});
}
