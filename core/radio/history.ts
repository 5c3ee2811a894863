/*
 * Reads and deletes stored breaks, and prepares them for display by grouping them under day names
 * and naming their topics. Listing returns the newest first, and the grouping leans on such an
 * order because it compares a record with the latest group only. Grouping and naming touch no
 * storage.
 */
import { type BreakRecord, db, recentBreaks } from '@/core/db';
import { dayMs, dayStart } from '@/core/text';

/** The newest first; of one station, or of all. */
export const listBreaks = (limit = 50, stationId?: string): Promise<BreakRecord[]> =>
  stationId
    ? recentBreaks(stationId, limit)
    : db.breaks.orderBy('at').reverse().limit(limit).toArray();

export const deleteBreak = (id: string): Promise<void> => db.breaks.delete(id);

/** Of one station, or everything, calls with the hosts too. */
export async function clearBreaks(stationId?: string): Promise<void> {
  if (stationId) await db.breaks.where('stationId').equals(stationId).delete();
  else await db.breaks.clear();
}

function dayLabel(at: number, now: number): string {
  const date = new Date(at);
  // Both times are taken back to the start of their day, so 23:59 yesterday is one day ago at
  // 9:00. Rounding absorbs the days of 23 or 25 hours when clocks change.
  const days = Math.round((dayStart(now) - dayStart(at)) / dayMs);
  // A record from a later day than `now` gives a negative count and is called today as well.
  if (days <= 0) return 'Today';
  if (days === 1) return 'Yesterday';
  // Stops at six days back, since a weekday seven days ago has the same name as today.
  if (days < 7) return date.toLocaleDateString(undefined, { weekday: 'long' });
  const thisYear = date.getFullYear() === new Date(now).getFullYear();
  return date.toLocaleDateString(undefined, {
    month: 'long',
    day: 'numeric',
    ...(!thisYear && { year: 'numeric' }),
  });
}

export interface BreakDay {
  /**
   * Year, month and day without padding, such as `2026-1-9`: good for telling days apart, not for
   * sorting as text.
   */
  key: string;
  label: string;
  breaks: BreakRecord[];
}

export function breaksByDay(records: readonly BreakRecord[], now = Date.now()): BreakDay[] {
  const days: BreakDay[] = [];
  for (const record of records) {
    const date = new Date(record.at);
    const key = [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-');
    // Records must come sorted by time, in either direction. A day that turns up again after
    // another one would get a second group with the same key.
    const day = days.at(-1);
    if (day?.key === key) day.breaks.push(record);
    else days.push({ key, label: dayLabel(record.at, now), breaks: [record] });
  }
  return days;
}

/**
 * Keyed by the part of a topic before its first colon. A topic without an entry here is left out
 * by topicLabels, not shown raw.
 */
const labels: Record<string, string> = {
  songs: 'Songs',
  time: 'Time',
  weather: 'Weather',
  calendar: 'Calendar',
  email: 'Email',
  news: 'News',
  lifeEvents: 'Life events',
  notes: 'Notes',
  reminders: 'Reminders',
  funFacts: 'Fun fact',
  inbox: 'AI app',
  callin: 'Call-in',
  opening: 'Opening',
  host: 'Banter',
};

/** What a break was about, in the words of the history screen. */
export const topicLabels = (topics: readonly string[]): string[] => [
  ...new Set(topics.flatMap((topic) => labels[topic.split(':')[0] ?? ''] ?? [])),
];
