import type { Track } from '@/core/db';
import type { Playback } from './playback';
import { dropUpcoming } from './queue';

/** Takes matching songs out of what comes next, and says how many went. */
export function takeOut(p: Playback, matches: (track: Track) => boolean): number {
  const queue = dropUpcoming(p.queue, matches);
  const count = p.queue.items.length - queue.items.length;
  if (count) p.setQueue(queue);
  return count;
}

/** The same, told to the listener as one piece of news. */
export function leaveOut(p: Playback, matches: (track: Track) => boolean, reason: string): number {
  const count = takeOut(p, matches);
  if (count) p.events.emit('leftout', { count, reason });
  return count;
}
