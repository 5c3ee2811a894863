/*
 * Starts a station, stops it, and carries changed settings into the running show. A start first
 * ends the show before it, then loads the station, its tracks and hosts, and only then puts a new
 * `Show` into the studio and ties it to the player or to another app. Until then a failure throws
 * and leaves the studio off air. `studio.turn` settles which start wins, while `show.over` tells
 * later callbacks that their show has ended.
 */
import { stationHosts } from '@/core/brains';
import { getStation, saveSettings } from '@/core/db';
import { headsUpWatch } from '@/core/headsup';
import { startMemory } from '@/core/memory';
import { onFocusChange } from '@/core/music';
import { postNowPlaying } from '@/core/server';
import { playOrder, type StationTracks, stationTracks } from '../music';
import { agentPorts } from '../ports';
import { warmStationBrains } from '../prepare/warmBrains';
import { rewritePending } from './betweenSongs';
import { deliverHeadsUp } from './headsUps';
import { followOtherApp, otherAppsProblem } from './otherApp';
import { endFocus, playStation, refreshQueue } from './queue';
import { Show } from './show';
import { followPlayer } from './songs';
import { noNotice, type Studio, silent } from './studio';

export interface StartOptions {
  /** Begin anew although the station is on air, as after a change of its music. */
  restart?: boolean;
}

/** Takes the station off air; whatever is under way finds its show over. */
export function stopShow(studio: Studio): void {
  // Raised even when no show is on air, so that a stop also overtakes a start that is still
  // loading.
  studio.turn++;
  const { show, player } = studio;
  if (!show) return;
  studio.show = undefined;
  show.end();
  agentPorts.clearQuickCards();
  headsUpWatch.stop();
  if (show.source !== 'anyapp') player.pause();
  player.stopVoice();
  void postNowPlaying({ playing: false, onAir: false }).catch(() => {});
  // Goes to the studio directly, since the show's own `set` does nothing once it is over.
  studio.set({ ...silent, onAir: false, phase: 'off', nextBreakIn: 0 });
}

async function whyNot({ anyApp, tracks }: StationTracks): Promise<string | undefined> {
  if (anyApp) return otherAppsProblem();
  return tracks.length
    ? undefined
    : 'This station has no songs yet. Add music in your Library, or pick other sources for it.';
}

export async function startShow(
  studio: Studio,
  stationId: string,
  { restart }: StartOptions,
): Promise<void> {
  const { player } = studio;
  const { show: before } = studio;
  if (before?.station.id === stationId && !restart) {
    // Another app's music is not ours to start.
    if (!before.playing) await player.play();
    return;
  }
  stopShow(studio);
  // Read after `stopShow`, which raises it: with the earlier number this start would count as
  // overtaken at once.
  const { turn } = studio;
  // The listener may have chosen another station, or silence, during any of the waits.
  const isOvertaken = () => studio.turn !== turn;

  const station = await getStation(stationId);
  if (isOvertaken()) return;
  if (!station) throw new Error('That station was deleted');
  startMemory();
  const [built, hosts] = await Promise.all([stationTracks(station), stationHosts(station)]);
  const problem = await whyNot(built);
  // Checked before the problem is thrown, so an overtaken start ends quietly. If station B is
  // chosen while A loads, `turn` goes from 5 to 6 and A returns here.
  if (isOvertaken()) return;
  if (problem) throw new Error(problem);
  // Only a station that can play becomes the active one.
  await saveSettings({ activeStationId: station.id });
  if (isOvertaken()) return;

  const show: Show = new Show({
    studio,
    station,
    hosts,
    source: built.anyApp ? 'anyapp' : built.live ? 'live' : 'own',
    onSongsBack: () => refreshQueue(show).catch(() => {}),
  });
  studio.show = show;
  studio.set({
    ...silent,
    ...noNotice,
    stationId,
    onAir: true,
    phase: 'music',
    nextBreakIn: 1,
  });
  void warmStationBrains(station);
  watchDay(show);
  if (built.anyApp) return followOtherApp(show);

  if (!built.live) show.away.built(built);
  // Must come before `playStation`, or the first song's start could go unheard and no break would
  // be prepared for it.
  followPlayer(show);
  followFocus(show);
  endFocus(station.id, built.focusEnded);
  await playStation(player, playOrder(built, station.shuffle));
}

/** Looks out for what can't wait until the next break. */
function watchDay(show: Show): void {
  headsUpWatch.start(show.station, {
    playing: () => show.playing,
    deliver: (headsUp) => {
      deliverHeadsUp(show, headsUp).catch((error) => console.warn('[tembrel] heads-up', error));
    },
  });
}

function followFocus(show: Show): void {
  const off = onFocusChange(async ({ stationId, why }) => {
    if (why === 'ended' || stationId !== show.station.id) return;
    // Read before the wait, as the flag may change while the queue is refreshed.
    const isBeforeBreak = show.changesBeforeBreak;
    await refreshQueue(show).catch(() => {});
    if (!isBeforeBreak) rewritePending(show);
  });
  show.atEnd(off);
}

/** Reads the station on air again. Its music goes on as it is. */
export async function reloadShow(studio: Studio): Promise<void> {
  const { show } = studio;
  if (!show) return;
  // Kept for the comparison below, because `show.station` is replaced in between.
  const { segments: before } = show.station;
  const station = await getStation(show.station.id);
  // A station deleted meanwhile leaves the show running with what it had.
  if (!station || show.over) return;
  show.station = station;
  const hosts = await stationHosts(station);
  if (show.over) return;
  show.hosts = hosts;
  const { email, calendar } = station.segments;
  if (email !== before.email || calendar !== before.calendar) watchDay(show);
}
