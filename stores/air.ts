import { player } from '@/core/player';
import { leaveCall } from './call';
import { leaveChat } from './chat';
import { stopRadio } from './radio';

/** Silence and an empty queue; what plays next is saved as ever. */
export async function clearAir(): Promise<void> {
  await Promise.all([leaveCall(), leaveChat()]);
  await stopRadio();
  player.stop();
  await player.load([]);
}

/** Silence for a page that is about to go: the queue is not saved any more. */
export async function leaveAir(): Promise<void> {
  await Promise.all([leaveCall(), leaveChat()]);
  await stopRadio();
  player.forget();
}
