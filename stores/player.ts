import { createStore } from '@/core/flow';
import { type PlayerState, player } from '@/core/player';

export const playerStore = createStore<PlayerState>(() => player.state);

export function startPlayer(): () => void {
  const stop = player.on('state', (state) => playerStore.setState(state, true));
  player.restore().catch((error) => console.warn('[tembrel] could not restore the player', error));
  return stop;
}
