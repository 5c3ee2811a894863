import type { Station } from '@/core/db';
import { clamp } from '@/core/text';
import { isBreakDue } from '../plan/planBreak';
import type { Show } from './show';

/** How long before a song's end the hosts start on its break. */
export const prepLead = (prepTimes: readonly number[]): number =>
  clamp(2 * Math.max(0, ...prepTimes) + 20_000, 80_000, 240_000);

/** Between two breaks over internet radio, in minutes. */
export const streamBreakMinutes = ({ talkEvery }: Pick<Station, 'talkEvery'>): number =>
  clamp(talkEvery * 4, 4, 40);

/** Says when the next break comes; true: after this song. The first one is never far. */
export function countDown(show: Show): boolean {
  const { station, songsSinceBreak, openingDone } = show;
  const isDue = !openingDone || isBreakDue(station, songsSinceBreak);
  show.set({ nextBreakIn: isDue ? 1 : Math.max(1, station.talkEvery - songsSinceBreak) });
  return isDue;
}
