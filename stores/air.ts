import { player } from '@/core/player';
import { leaveCall } from './call';
import { stopRadio } from './radio';

/** Silence and an empty queue; what plays next is saved as ever. */
export async function clearAir(): Promise<void> {
  await leaveCall();
  await stopRadio();
  player.stop();
  await player.load([]);
}

/** Silence for a page that is about to go: the queue is not saved any more. */
export async function leaveAir(): Promise<void> {
  await leaveCall();
  await stopRadio();
  player.forget();
}
