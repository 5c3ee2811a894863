import { runAction, toast } from '@/components';
import type { Track } from '@/core/db';
import { player, type QueueSource } from '@/core/player';

export interface PlayOptions extends QueueSource {
  shuffle?: boolean;
}

/** Plays a list that came from a page. What goes wrong is shown. */
export async function playTracks(
  tracks: readonly Track[],
  start = 0,
  { shuffle, ...source }: PlayOptions = {},
): Promise<boolean> {
  if (!tracks.length) return false;
  return runAction(async () => {
    if (shuffle !== undefined && shuffle !== player.state.shuffle) player.setShuffle(shuffle);
    const first = shuffle ? Math.floor(Math.random() * tracks.length) : start;
    await player.playQueue(tracks, first, { source });
  });
}

/** What a few songs, or many, are called in a sentence. */
export const songsText = (tracks: readonly Track[]): string =>
  tracks.length === 1 ? `"${tracks[0]?.title}"` : `${tracks.length} songs`;

async function enqueue(add: () => Promise<void>, done: string): Promise<boolean> {
  const worked = await runAction(add);
  if (worked) toast(done);
  return worked;
}

export const playTracksNext = (tracks: readonly Track[]): Promise<boolean> =>
  enqueue(() => player.playNext(tracks), `${songsText(tracks)} will play next`);

export const addTracksToQueue = (tracks: readonly Track[]): Promise<boolean> =>
  enqueue(() => player.addToQueue(tracks), `Added ${songsText(tracks)} to the queue`);

/** Whether a list is the one that plays, in whatever order. */
export function sameTracks(a: readonly Track[], b: readonly Track[]): boolean {
  if (!a.length || a.length !== b.length) return false;
  const ids = new Set(a.map(({ id }) => id));
  return b.every(({ id }) => ids.has(id));
}
