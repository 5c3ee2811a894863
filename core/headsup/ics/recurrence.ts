import { dayMs } from '@/core/text';
import { type IcsDate, icsDateParts, wallToInstant } from './dates';

const maxSteps = 3_000;

/** Wall times and instants never lie further apart than this. */
const zoneReachMs = 2 * dayMs;

const weekdays = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];

const ruleParts = (rule: string): Map<string, string> =>
  new Map(
    rule
      .replace(/^RRULE:/i, '')
      .split(';')
      .flatMap((part) => {
        const equals = part.indexOf('=');
        return equals > 0 ? [[part.slice(0, equals), part.slice(equals + 1)] as const] : [];
      }),
  );

interface Unit {
  /** The wall time of a start moved by so many units. */
  move: (start: Date, count: number) => number;
  longestMs: number;
}

const byDays = (days: number): Unit => ({
  move: (start, count) => start.getTime() + count * days * dayMs,
  longestMs: days * dayMs,
});

/** A day past the month's end runs over into the next month. */
const byMonths = (months: number): Unit => ({
  move: (start, count) => new Date(start).setUTCMonth(start.getUTCMonth() + count * months),
  longestMs: months * 31 * dayMs,
});

const units = new Map([
  ['DAILY', byDays(1)],
  ['WEEKLY', byDays(7)],
  ['MONTHLY', byMonths(1)],
  ['YEARLY', byMonths(12)],
]);

/** The starts of a series that lie in the window, its ends included. */
export function expandRecurrence(
  start: IcsDate,
  rule: string | undefined,
  from: number,
  to: number,
): number[] {
  const parts = ruleParts(rule ?? '');
  const unit = units.get(parts.get('FREQ') ?? '');
  if (!unit) return [wallToInstant(start.wall, start.zone)];

  const interval = Math.max(1, Math.floor(Number(parts.get('INTERVAL'))) || 1);
  const count = Number(parts.get('COUNT')) || Number.POSITIVE_INFINITY;
  const lastDate = icsDateParts(parts.get('UNTIL') ?? '');
  const until = lastDate ? wallToInstant(lastDate.wall, lastDate.zone) : Number.POSITIVE_INFINITY;
  if (until < from) return [];

  const days = (parts.get('BYDAY') ?? '')
    .split(',')
    .map((day) => weekdays.indexOf(day.replace(/^[+-]?\d+/, '')))
    .filter((day) => day >= 0)
    .sort((a, b) => a - b);
  const isByDay = parts.get('FREQ') === 'WEEKLY' && days.length > 0;

  // What lies before the window has to be gone through only where it is counted.
  const skipped = (from - zoneReachMs - start.wall) / (unit.longestMs * interval) - 1;
  const first = count === Number.POSITIVE_INFINITY ? Math.max(0, Math.floor(skipped)) : 0;

  const starts: number[] = [];
  const startDate = new Date(start.wall);
  let counted = 0;
  for (let step = first; step < first + maxSteps && counted < count; step++) {
    const base = unit.move(startDate, step * interval);
    const week = base - new Date(base).getUTCDay() * dayMs;
    for (const wall of isByDay ? days.map((day) => week + day * dayMs) : [base]) {
      if (wall < start.wall) continue;
      if (counted++ >= count) return starts;
      if (wall < from - zoneReachMs) continue;
      const instant = wallToInstant(wall, start.zone);
      if (instant > until) return starts;
      if (instant >= from && instant <= to) starts.push(instant);
    }
    if (base > to + zoneReachMs) break;
  }
  return starts;
}

const unitNames = new Map([
  ['DAILY', 'day'],
  ['WEEKLY', 'week'],
  ['MONTHLY', 'month'],
  ['YEARLY', 'year'],
]);

const dayNames = new Map([
  ['MO', 'Monday'],
  ['TU', 'Tuesday'],
  ['WE', 'Wednesday'],
  ['TH', 'Thursday'],
  ['FR', 'Friday'],
  ['SA', 'Saturday'],
  ['SU', 'Sunday'],
]);

/** "every 2 weeks on Monday and Thursday". */
export function recurrenceWords(rule: string | undefined): string | undefined {
  const parts = ruleParts((rule ?? '').toUpperCase());
  const unit = unitNames.get(parts.get('FREQ') ?? '');
  if (!unit) return undefined;
  const days = (parts.get('BYDAY')?.split(',') ?? []).flatMap(
    (day) => dayNames.get(day.slice(-2)) ?? [],
  );
  const isWeekly = unit === 'week';
  if (isWeekly && new Set(days).size === 5 && !days.some((day) => day.startsWith('S')))
    return 'every weekday';
  const interval = Number(parts.get('INTERVAL')) || 1;
  const often =
    interval > 1 ? `every ${interval} ${unit}s` : unit === 'day' ? 'daily' : `${unit}ly`;
  return isWeekly && days.length > 0 && days.length <= 4
    ? `${often} on ${days.join(' and ')}`
    : often;
}
