import { fitsTimeOfDay, hourMs } from '@/core/text';
import type { BreakPacket } from '../types';

type Moment = Pick<BreakPacket, 'now' | 'recentBreaks'>;

export const wakesUp = (phrase: string) => /\b(?:rise|wakey|wake up|good morning)\b/i.test(phrase);

/** Whether a host's own phrase suits the moment: nobody is woken who has listened since seven. */
export function fitsMoment(phrase: string, { now, recentBreaks }: Moment): boolean {
  const isUp = recentBreaks.some(({ at }) => Date.parse(now.iso) - at < 2 * hourMs);
  return fitsTimeOfDay(phrase, now.partOfDay) && !(isUp && wakesUp(phrase));
}

const overFrom: readonly string[] = ['evening', 'night'];

/** The weather as it can still be told: the day's forecast is none once the day is over. */
export function weatherToTell({ weather, now }: Pick<BreakPacket, 'weather' | 'now'>) {
  if (!weather) return undefined;
  const { temperature, high = temperature, low = temperature } = weather;
  const isOver = overFrom.includes(now.partOfDay);
  // A day may get warmer than anybody thought.
  const isWrong = temperature > high || temperature < low;
  return {
    ...weather,
    ...((isOver || isWrong) && { high: undefined, low: undefined }),
    ...(isOver && { precipitationChance: undefined }),
  };
}
