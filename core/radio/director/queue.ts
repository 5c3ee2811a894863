import type { Track } from '@/core/db';
import { clearFocus, type StationFocus } from '@/core/music';
import type { PlayerEngine } from '@/core/player';
import { playOrder, stationTracks } from '../music';
import type { Show } from './show';

/** Builds the upcoming songs anew. One run at a time; what is asked for meanwhile makes one more. */
export function refreshQueue(show: Show): Promise<void> {
  if (show.refreshing) {
    show.refreshAgain = true;
    return show.refreshing;
  }
  const run = async () => {
    do {
      show.refreshAgain = false;
      await refreshOnce(show);
    } while (show.refreshAgain);
  };
  show.refreshing = run().finally(() => {
    show.refreshing = undefined;
  });
  return show.refreshing;
}

async function refreshOnce(show: Show): Promise<void> {
  const { player, away } = show;
  if (show.over || show.source !== 'own') return;
  const built = await stationTracks(show.station);
  if (show.over || built.live || built.anyApp || !built.tracks.length) return;
  away.built(built);
  endFocus(show.station.id, built.focusEnded);
  const current = player.state.track?.id;
  const order = playOrder(built, show.station.shuffle, { after: current });
  const ranDry = show.ranDry && !player.state.holding;
  show.ranDry = false;
  if (away.halted || ranDry) {
    away.halted = false;
    await playStation(player, order);
    return;
  }
  // The order goes on behind the song that plays.
  player.clearUpcoming();
  await player.addToQueue(order);
}

/** Plays a station's own order. */
export const playStation = (player: PlayerEngine, order: readonly Track[]): Promise<void> =>
  player.playQueue(order, 0, { keepOrder: true });

/** No song is left for it, and the whole station plays. */
export function endFocus(stationId: string, ended: StationFocus | undefined): void {
  if (ended) clearFocus(stationId, 'ended').catch(() => {});
}
