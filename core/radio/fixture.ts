// A station, its hosts and a morning of the listener, for the tests of this room.
import type { BreakRecord, SongSummary } from '@/core/db';
import type { ShowMemoryEntry } from './showMemory/types';
import type { BreakLine, BreakPacket, BreakPlan } from './types';

export { aHost, aStation } from '@/core/db/fixture';

/** A Monday, 9:48 in the morning. */
export const morning = new Date(2026, 2, 2, 9, 48).getTime();
const minute = 60_000;

const stamps = { createdAt: 0, updatedAt: 0 };

export const song = (title: string, artist = 'The Lanterns'): SongSummary => ({
  id: title,
  title,
  artist,
});

export const aPacket = (over: Partial<BreakPacket> = {}, now = morning): BreakPacket => ({
  now: {
    iso: new Date(now).toISOString(),
    local: new Date(now).toString(),
    partOfDay: 'morning',
    weekday: 'Monday',
  },
  listener: { name: 'Robin Hale', callMe: 'Robin', about: '', interests: [], avoid: [] },
  upcomingSongs: [],
  recentBreaks: [],
  ...over,
});

/** An event in so many minutes. */
export const anEvent = (
  title: string,
  inMinutes: number,
  over: Partial<NonNullable<BreakPacket['calendar']>[number]> = {},
): NonNullable<BreakPacket['calendar']>[number] => ({
  id: title.toLowerCase().replaceAll(' ', '-'),
  title,
  start: morning + inMinutes * minute,
  end: morning + (inMinutes + 60) * minute,
  allDay: false,
  source: 'ics',
  ...over,
});

/** A break aired so many minutes ago. */
export const aBreak = (
  minutesAgo: number,
  topics: string[],
  lines: BreakLine[] = [],
): BreakRecord => ({
  ...stamps,
  id: `break-${minutesAgo}`,
  stationId: 'station',
  at: morning - minutesAgo * minute,
  lines,
  topics,
});

export const aPlan = (over: Partial<BreakPlan> = {}): BreakPlan => ({
  kind: 'regular',
  topics: (over.items ?? []).map(({ segment }) => segment),
  items: [],
  lines: 2,
  outro: false,
  intro: false,
  mix: 3,
  ...over,
});

/** What Maya asked Leo in an earlier break. */
export const openQuestion: ShowMemoryEntry = {
  id: 'a:0',
  show: 'a',
  at: morning,
  day: '2026-03-02',
  audience: ['maya', 'leo'],
  speaker: 'maya',
  name: 'Maya',
  text: 'First record?',
  quote: 'First record?',
  kind: 'question',
  to: 'leo',
  toName: 'Leo',
};

/** Chance that always falls the same way. */
export const seeded = (seed: number) => () => {
  seed = (Math.imul(seed, 1_664_525) + 1_013_904_223) >>> 0;
  return seed / 2 ** 32;
};
