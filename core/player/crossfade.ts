import type { Track } from '@/core/db';
import type { Playback } from './playback';
import { otherDeck, takeStandby } from './standby';
import { asCurrent, attempt, markStarted } from './starts';
import { mustWait } from './waiting';

/** The old deck is let go a moment after its level has come down. */
const releaseMs = 50;

/**
 * Of a file that does not tell its length the browser guesses one while it plays, often far too
 * short; a fade by that guess would cut the song.
 */
export const wholeLength = ({ state: { track, durationMs } }: Playback): number =>
  Math.max(durationMs, track?.durationMs ?? 0);

export const untilEnd = (p: Playback): number => wholeLength(p) - p.state.positionMs;

/** The song to fade into. None: a break waits for the song's end, or the decks don't play the next. */
function fadeTarget(p: Playback): Track | undefined {
  const { holds, state } = p;
  if (holds.pending || holds.between || state.repeat === 'one') return undefined;
  const next = p.queue.items[p.following(true)];
  const decksOnly = p.active === p.deck && next && p.adapterFor(next) === p.deck;
  return decksOnly && !mustWait(p, next) ? next : undefined;
}

/** Starts the next song on the other deck while this one ends. */
export async function crossfadeToNext(p: Playback): Promise<void> {
  const next = fadeTarget(p);
  const ending = p.state.track;
  const from = p.deck;
  const to = otherDeck(p);
  if (!next || !ending) return;

  p.token++;
  const fade: NonNullable<Playback['fade']> = { loading: true };
  p.fade = fade;
  p.wire(to);
  p.mixer.setDeck(to, 0);
  const loads = await (takeStandby(p, next)?.loading ?? to.load(next)).then(
    () => true,
    () => false,
  );
  if (p.fade !== fade) return;
  // What is left when the next song is ready.
  const ms = Math.max(0, Math.min(p.crossfadeMs, untilEnd(p)));
  const soughtBack = untilEnd(p) > p.crossfadeMs;
  if (!loads || fadeTarget(p) !== next || soughtBack) {
    p.finishFade();
    // Once is enough for a song that doesn't load; anything else that came between may pass.
    if (!loads) p.fadeTriedFor = p.visit;
    return;
  }

  fade.loading = false;
  p.events.emit('trackend', ending);
  p.deck = to;
  p.active = to;
  p.turnTo(next);
  await p.whileStarting(async () => {
    p.setQueue({ ...p.queue, index: p.following(true) }, asCurrent(next));
    p.mixer.attach(to);
    if (!(await attempt(p, next, to.play(), true))) return;
    p.mixer.rampDeck(to, 1, ms);
    p.mixer.rampDeck(from, 0, ms);
    fade.timer = setTimeout(() => p.finishFade(), ms + releaseMs);
    markStarted(p, next);
    p.notify(true);
  });
}
