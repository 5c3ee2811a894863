import { getSettings } from '@/core/db';
import {
  claimHeadsUp,
  type HeadsUp,
  headsUpTiming,
  listHeadsUps,
  releaseHeadsUp,
} from '@/core/headsup';
import { hourMs } from '@/core/text';
import { headsUpItem } from '../plan/items';
import { air } from './air';
import { prepareInTime, rewritePending } from './betweenSongs';
import { lineNow, mayTell, tellsAsWas, voiceAhead } from './headsUpLines';
import { oneLineBreak } from './oneLine';
import type { Show } from './show';

/** Finds the moment for news about the listener's day: now, after this song, or the next break. */
export async function deliverHeadsUp(show: Show, headsUp: HeadsUp): Promise<void> {
  if (!show.playing || !show.hosts.length || !mayTell(show.station, headsUp)) return;
  correctBreak(show, headsUp).catch(() => {});
  const [{ connections }, known] = await Promise.all([getSettings(), listHeadsUps()]);
  if (!show.playing) return;
  const now = Date.now();
  const left = show.songLeftMs;
  const timing = headsUpTiming(headsUp, {
    breakIn: connections.headsUps?.breakIn ?? 'now',
    breakInsLastHour: known.filter(
      ({ via, airedAt = 0 }) => via === 'breakin' && now - airedAt < hourMs,
    ).length,
    ...(left && { songLeftMs: left }),
    breakAfterSong: show.breakComes || show.studio.state.nextBreakIn <= 1,
  });
  if (timing === 'breakin') return breakIn(show, headsUp);
  const { current } = show;
  if (timing !== 'afterSong' || show.music !== 'own' || !current) return;
  if (show.breakComes) voiceAhead(show, headsUp, now + (left ?? 0));
  else if (!show.covered) {
    // The break will find the heads-up by itself.
    show.set({ nextBreakIn: 1 });
    prepareInTime(show, current);
  }
}

/** A break written before the news has to learn of it. */
async function correctBreak(show: Show, headsUp: HeadsUp): Promise<void> {
  const { pending } = show;
  const ready = await pending?.promise;
  if (ready && show.pending === pending && tellsAsWas(ready.plan, headsUp)) rewritePending(show);
}

async function breakIn(show: Show, headsUp: HeadsUp): Promise<void> {
  const [lead] = show.hosts;
  if (!lead || !claimHeadsUp(headsUp.id)) return;
  let isDone = false;
  try {
    const line = lineNow(show, lead, headsUp);
    if (!line) return;
    await line.clip;
    if (!show.playing) return;
    const { station } = show;
    const items = [headsUpItem(headsUp)];
    const ready = oneLineBreak({ ...line, station, host: lead, kind: 'headsup', items });
    const outcome = await air(show, ready, show.source === 'anyapp' ? 'anyapp' : 'over');
    isDone = outcome === 'unheard' || outcome === 'unnoted';
  } finally {
    // What this device can't say, or can't note as said, would lower the music again every few minutes.
    if (!isDone) releaseHeadsUp(headsUp.id);
  }
}
