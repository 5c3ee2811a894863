import type { Station } from '@/core/db';
import { minuteMs } from '@/core/text';
import type { Segment } from '../types';

type Pace = Station['talkLength'];
type Range = readonly [low: number, high: number];

export const paceOf = ({ talkLength }: Pick<Station, 'talkLength'>): Pace =>
  talkLength === 'short' || talkLength === 'long' ? talkLength : 'normal';

export const talkLines: Record<Pace, Range> = { short: [1, 2], normal: [3, 4], long: [5, 8] };
export const talkItems: Record<Pace, number> = { short: 1, normal: 2, long: 3 };
export const callInItems: Record<Pace, number> = { short: 0, normal: 1, long: 1 };
export const rundownLines: Record<Pace, Range> = { short: [2, 3], normal: [5, 6], long: [7, 8] };
export const rundownMaxItems: Record<Pace, number> = { short: 3, normal: 5, long: 7 };
export const rundownNews: Record<Pace, number> = { short: 1, normal: 2, long: 2 };

/** By talk mix: the song that just played is named every so many breaks. */
export const outroEvery = [1, 2, 2, 3, 4] as const;
/** By talk mix: how much the listener's day gains on the rest. */
export const dayScoreShift = [-25, -10, 0, 10, 20] as const;

/** What comes from the listener's own life. */
export const daySegments: readonly Segment[] = [
  'inbox',
  'reminders',
  'calendar',
  'lifeEvents',
  'email',
  'news',
  'notes',
];

/** How long a segment, and one thing of it, stays off the air after it was on. */
export const spacing: Record<Segment, { segment: number; item: number }> = {
  songs: { segment: 0, item: 0 },
  time: { segment: 25 * minuteMs, item: 0 },
  weather: { segment: 40 * minuteMs, item: 0 },
  calendar: { segment: 15 * minuteMs, item: 90 * minuteMs },
  email: { segment: 25 * minuteMs, item: 360 * minuteMs },
  news: { segment: 15 * minuteMs, item: 720 * minuteMs },
  lifeEvents: { segment: 45 * minuteMs, item: 180 * minuteMs },
  notes: { segment: 30 * minuteMs, item: 120 * minuteMs },
  reminders: { segment: 10 * minuteMs, item: 75 * minuteMs },
  funFacts: { segment: 20 * minuteMs, item: 0 },
  inbox: { segment: 0, item: Number.POSITIVE_INFINITY },
  headsUp: { segment: 0, item: 0 },
};
