import { dayMs } from '@/core/text';
import { type IcsDate, icsDateParts, wallToInstant } from './dates';

const maxSteps = 3_000;

/** Wall times and instants never lie further apart than this. */
const zoneReachMs = 2 * dayMs;

const weekdays = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];

const ruleParts = (rule: string): Map<string, string> =>
  new Map(
    rule
      .toUpperCase()
      .replace(/^RRULE:/, '')
      .split(';')
      .flatMap((part) => {
        const equals = part.indexOf('=');
        return equals > 0 ? [[part.slice(0, equals), part.slice(equals + 1)] as const] : [];
      }),
  );

const frequencies = ['DAILY', 'WEEKLY', 'MONTHLY', 'YEARLY'] as const;
type Frequency = (typeof frequencies)[number];

interface Rule {
  frequency: Frequency;
  interval: number;
  count: number;
  until?: IcsDate;
  /** Weekdays from Sunday on; the second Tuesday has `nth` 2, the last one -1, any Tuesday 0. */
  days: { nth: number; day: number }[];
  monthDays: number[];
  months: number[];
  /** Which of a period's days count. */
  positions: number[];
  weekStart: number;
}

const readable = /^(?:FREQ|INTERVAL|COUNT|UNTIL|BYDAY|BYMONTHDAY|BYMONTH|BYSETPOS|WKST|X-.*)$/;

/** Nothing when the rule says more than is understood here: half of it would give false days. */
function readRule(text: string): Rule | undefined {
  const parts = ruleParts(text);
  const frequency = frequencies.find((name) => name === parts.get('FREQ'));
  if (!frequency || [...parts.keys()].some((name) => !readable.test(name))) return undefined;
  const list = (name: string) => parts.get(name)?.split(',').filter(Boolean) ?? [];
  const numbers = (name: string) => list(name).map(Number);
  const days = list('BYDAY').map((entry) => {
    const [, nth = '', name = ''] = /^([+-]?\d*)([A-Z]{2})$/.exec(entry.trim()) ?? [];
    return { nth: Number(nth), day: weekdays.indexOf(name) };
  });
  const rule: Rule = {
    frequency,
    interval: Math.max(1, Math.floor(Number(parts.get('INTERVAL'))) || 1),
    count: Number(parts.get('COUNT')) || Number.POSITIVE_INFINITY,
    until: icsDateParts(parts.get('UNTIL') ?? ''),
    days,
    monthDays: numbers('BYMONTHDAY'),
    months: numbers('BYMONTH'),
    positions: numbers('BYSETPOS'),
    weekStart: Math.max(0, weekdays.indexOf(parts.get('WKST') ?? 'MO')),
  };
  const isWhole = ![...rule.monthDays, ...rule.months, ...rule.positions].some(Number.isNaN);
  return isWhole && days.every(({ day }) => day >= 0) ? rule : undefined;
}

/** How many days a period has at least and at most. */
const periods: Record<Frequency, { least: number; most: number }> = {
  DAILY: { least: 1, most: 1 },
  WEEKLY: { least: 7, most: 7 },
  MONTHLY: { least: 28, most: 31 },
  YEARLY: { least: 365, most: 366 },
};

/** A month or a year: its first day and how many it has. */
interface Span {
  first: number;
  length: number;
}
const span = (year: number, month: number, months: number): Span => {
  const first = Date.UTC(year, month);
  return { first, length: Math.round((Date.UTC(year, month + months) - first) / dayMs) };
};

function daysOf({ first, length }: Span, rule: Rule, start: Date): number[] {
  const { days, monthDays } = rule;
  const fits = (at: number) => {
    const isNamed =
      !monthDays.length || monthDays.includes(at + 1) || monthDays.includes(at - length);
    if (!isNamed || !days.length) return isNamed;
    const weekday = new Date(first + at * dayMs).getUTCDay();
    const nth = Math.floor(at / 7) + 1;
    const fromEnd = -Math.floor((length - 1 - at) / 7) - 1;
    return days.some(
      (one) => one.day === weekday && (!one.nth || one.nth === nth || one.nth === fromEnd),
    );
  };
  const isPlain = !days.length && !monthDays.length;
  return Array.from({ length }, (_, at) => at)
    .filter(isPlain ? (at) => at + 1 === start.getUTCDate() : fits)
    .map((at) => first + at * dayMs);
}

/** The days of one period of a series, in order. */
function periodDays(rule: Rule, start: Date, step: number): number[] {
  const { frequency, days, monthDays, months } = rule;
  const [year, month] = [start.getUTCFullYear(), start.getUTCMonth()];
  const today = Date.UTC(year, month, start.getUTCDate());
  const inMonth = (day: number) =>
    !months.length || months.includes(new Date(day).getUTCMonth() + 1);

  if (frequency === 'DAILY' || frequency === 'WEEKLY') {
    const isWeekly = frequency === 'WEEKLY';
    const into = isWeekly ? (start.getUTCDay() - rule.weekStart + 7) % 7 : 0;
    const first = today - into * dayMs + step * (isWeekly ? 7 : 1) * dayMs;
    const listed = days.length || !isWeekly ? days : [{ day: start.getUTCDay() }];
    return Array.from({ length: isWeekly ? 7 : 1 }, (_, at) => first + at * dayMs).filter(
      (at) =>
        inMonth(at) &&
        (!listed.length || listed.some(({ day }) => day === new Date(at).getUTCDay())) &&
        (!monthDays.length || monthDays.includes(new Date(at).getUTCDate())),
    );
  }
  if (frequency === 'MONTHLY') {
    return daysOf(span(year, month + step, 1), rule, start).filter(inMonth);
  }
  const inYear = year + step;
  if (days.length && !months.length && !monthDays.length)
    return daysOf(span(inYear, 0, 12), rule, start);
  const every = monthDays.length ? Array.from({ length: 12 }, (_, at) => at + 1) : [month + 1];
  const named = months.length ? months : every;
  return [...named]
    .sort((a, b) => a - b)
    .flatMap((one) => daysOf(span(inYear, one - 1, 1), rule, start));
}

/** Of a period's days those that BYSETPOS picks: "the last weekday of the month". */
function picked(days: number[], positions: readonly number[]): number[] {
  if (!positions.length) return days;
  return days.filter((_, at) => positions.includes(at + 1) || positions.includes(at - days.length));
}

/** The wall times of a series between two wall times, its own first day included. */
export function seriesWalls(
  start: number,
  text: string,
  from: number,
  to: number,
  isOver: (wall: number, rule: Rule) => boolean = () => false,
): number[] {
  const rule = readRule(text);
  if (!rule) return [];
  const { interval, count } = rule;
  const { least, most } = periods[rule.frequency];
  const date = new Date(start);
  const clock = start - Date.UTC(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate());

  // What lies before the window has to be gone through only where it is counted.
  const skipped = (from - start) / (most * interval * dayMs) - 2;
  const first = count === Number.POSITIVE_INFINITY ? Math.max(0, Math.floor(skipped)) : 0;

  const isSifted = rule.months.length || rule.monthDays.length || (most === 1 && rule.days.length);
  const isEven = !isSifted && least === most;
  // Long over: nothing to count.
  if (isEven && start + (count + 1) * interval * most * dayMs < from) return [];

  const walls: number[] = [];
  let counted = 0;
  for (let step = first; step < first + maxSteps; step++) {
    const days = picked(periodDays(rule, date, step * interval), rule.positions);
    for (const day of days) {
      const wall = day + clock;
      if (wall < start) continue;
      if (counted++ >= count || wall > to || isOver(wall, rule)) return walls;
      if (wall >= from) walls.push(wall);
    }
    // A period may have no day at all: February has no 30th.
    if (start + (step - 1) * interval * least * dayMs > to) break;
  }
  return walls;
}

export interface Occurrence {
  wall: number;
  at: number;
}

/** Whether a series has ended before a wall time. A last date counts whole. */
function isPastEnd(wall: number, { until }: Rule, { allDay, zone }: IcsDate): boolean {
  if (!until) return false;
  if (until.allDay || allDay) return wall >= Math.floor(until.wall / dayMs) * dayMs + dayMs;
  return wallToInstant(wall, zone) > wallToInstant(until.wall, until.zone === 'utc' ? 'utc' : zone);
}

/** The occurrences of a series that start in the window, its ends included. */
export function occurrences(
  start: IcsDate,
  rule: string | undefined,
  from: number,
  to: number,
): Occurrence[] {
  const { wall, zone } = start;
  if (!rule) return [{ wall, at: wallToInstant(wall, zone) }];
  return seriesWalls(wall, rule, from - zoneReachMs, to + zoneReachMs, (time, parts) =>
    isPastEnd(time, parts, start),
  )
    .map((time) => ({ wall: time, at: wallToInstant(time, zone) }))
    .filter(({ at }) => at >= from && at <= to);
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
