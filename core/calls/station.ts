import { getSettings, getStation, type Station } from '@/core/db';
import type { PlayerEngine } from '@/core/player';
import type { Director } from '@/core/radio';
import type { CallDeps } from './types';

export interface OnAir {
  radio: Director;
  player: PlayerEngine;
}

/** The station whose hosts the listener reaches: the one on air, else the one tuned in last. */
export async function stationToReach({ state }: Director): Promise<Station | undefined> {
  const id = (state.onAir && state.stationId) || (await getSettings()).activeStationId;
  return id ? getStation(id) : undefined;
}

export const callDeps = ({ radio, player }: OnAir): CallDeps => ({
  requestSong: (words) => radio.requestSong(words),
  nowPlaying: () => radio.nowPlaying ?? player.state.track,
  music: radio.musicHooks(),
  isOnAir: (id) => radio.state.onAir && radio.state.stationId === id,
});
