/*
 * Turns words such as "Friday from noon to 1" into a window with exact start and end, or into a
 * reason why not. parseWhen reads the day first, since the clock is guessed differently when today
 * is meant, and then takes one of three ways: an offset from now, whole days, or a clock on a day.
 * dayWindow and timedWindow check the limits and build the result. One `assumed` array passes
 * through every step and ends up in the window, so that guesses can be told.
 */
import { dayMs, isTimeZone, minuteMs, type WallTime, wallParts } from '@/core/text';
import { type Clock, minuteOfDay, parseTimeRange } from './parseClock';
import { parseDay } from './parseDay';
import { normalizeSpoken, phrase, spokenZone, weekdayWords, wordNumber } from './spokenText';
import { clockWords, longDate } from './timeWords';
import { addDays, isoDay, isoWithOffset, zonedTime } from './wallTime';

/** When and where something was said. */
export interface ParseContext {
  now: number;
  /** The listener's time zone. */
  tz: string;
}

/** A time or some days, as the listener named them. */
export interface TimeWindow {
  allDay: boolean;
  /** Days (YYYY-MM-DD, `end` the day after the last) or ISO times with the zone's offset. */
  start: string;
  end: string;
  /**
   * The same bounds in epoch milliseconds; `endMs` is the first moment after the window.
   */
  startMs: number;
  endMs: number;
  tz: string;
  /** "Friday, March 6, from noon to 1 PM": for a host to confirm. */
  spoken: string;
  /** What was guessed: "3 as 3 PM". */
  assumed: string[];
}

export type WhenProblem = 'bad_zone' | 'past' | 'not_understood' | 'too_long' | 'end_before_start';

export type When =
  { ok: true; when: TimeWindow } | { ok: false; reason: WhenProblem; message: string };

export const problem = (reason: WhenProblem, message: string): When => ({
  ok: false,
  reason,
  message,
});

/** A time may be this long ago: speaking and thinking take a while. */
export const lateMs = 2 * minuteMs;

const past = phrase(`yesterday|last (?:week|month|${weekdayWords})|ago`);
const wholeDay = phrase('all[ -]day|whole day');
/**
 * Needs something before the joining word, so a text that merely starts with "until" has no last
 * day.
 */
const lastDay = /\S (?:to|until|till|through|thru|-) (.+)$/;
const someDays = phrase('for (\\d{1,3}|two|three|four|five|six|seven|ten|fourteen|a) (day|week)s?');

/** The time that spoken or typed words name. */
export function parseWhen(
  said: string,
  context: ParseContext,
  { defaultMinutes = 60 }: { defaultMinutes?: number } = {},
): When {
  const { now, tz } = context;
  if (!isTimeZone(tz)) return problem('bad_zone', 'I do not know your time zone yet.');
  const text = normalizeSpoken(said);
  const named = spokenZone(text);
  const zone = named?.zone ?? tz;
  // A zone named in the text decides what "today" and the clock mean; the finished window is given
  // in the listener's own zone.
  const today = wallParts(now, zone);
  const assumed: string[] = [];
  const day = parseDay(text, today, assumed);
  const isToday = !day || isoDay(day) === isoDay(today);
  // The present minute is passed on only for today. On another day, an "at 8" must not turn into
  // evening because it is evening now.
  const range = parseTimeRange(text, assumed, isToday ? minuteOfDay(today) : undefined);
  const { start, end, minutes, inMinutes } = range;

  if (past.test(text)) return problem('past', 'That day has already passed.');

  if (inMinutes !== undefined) {
    // Rounded to a whole minute, so the seconds of `now` don't show up in the start.
    const startMs = Math.round(now / minuteMs + inMinutes) * minuteMs;
    const length = lengthOf(minutes, defaultMinutes, assumed);
    return timedWindow(startMs, startMs + length, context, assumed);
  }
  // "All day" overrules a clock time that is named as well.
  if (day && (!start || wholeDay.test(text))) {
    const [, count = '', unit] = someDays.exec(text) ?? [];
    // A stated count wins over a last day: "for two weeks" is 2 × 7 = 14 days.
    const said = (wordNumber(count) ?? 1) * (unit === 'week' ? 7 : 1);
    return dayWindow(day, count ? said : daysUntilLast(text, day, today), context, assumed);
  }
  if (!start) return problem('not_understood', 'I did not catch the day or time.');

  const first = startDay(day ?? today, start, { now, zone, dayGiven: !!day, assumed });
  const startMs = zonedTime({ ...first, h: start.h, mi: start.mi }, zone);
  if (!end) {
    const length = lengthOf(minutes, defaultMinutes, assumed);
    return timedWindow(startMs, startMs + length, context, assumed, named);
  }
  const overnight = minuteOfDay(end) <= minuteOfDay(start);
  // Only from noon or later to before noon may an end run into the next day: 10 PM to 2 AM passes,
  // 3 PM to 1 PM is refused.
  if (overnight && !(start.h >= 12 && end.h < 12)) return endBeforeStart();
  const last = addDays(first, overnight ? 1 : 0);
  const endMs = zonedTime({ ...last, h: end.h, mi: end.mi }, zone);
  return timedWindow(startMs, endMs, context, assumed, named);
}

/** How many days "Friday to Sunday" has; one for a single day. */
function daysUntilLast(text: string, first: WallTime, today: WallTime): number {
  const [, behind = ''] = lastDay.exec(text) ?? [];
  const last = behind ? parseDay(behind, today) : undefined;
  if (!last) return 1;
  // Counted in UTC, where each day has 24 hours; a clock change would make the division uneven.
  // Both ends count, hence the 1.
  const days = Math.round((zonedTime(last, 'UTC') - zonedTime(first, 'UTC')) / dayMs) + 1;
  // "Friday to Monday" ends with the Monday behind that Friday.
  return days > 0 ? days : days + 7 > 0 ? days + 7 : 1;
}

const endBeforeStart = () => problem('end_before_start', 'The end time is before the start time.');

function lengthOf(minutes: number | undefined, fallback: number, assumed: string[]): number {
  // Only a length that was not stated counts as a guess.
  if (minutes === undefined) assumed.push(`${fallback} minutes long`);
  return (minutes ?? fallback) * minuteMs;
}

function startDay(
  day: WallTime,
  start: Clock,
  {
    now,
    zone,
    dayGiven,
    assumed,
  }: { now: number; zone: string; dayGiven: boolean; assumed: string[] },
): WallTime {
  // Midnight ends the day that it is said of.
  if (start.nextDay) return addDays(day, 1);
  // "At 3 PM" said at 3:01 is still today, at 3:10 it is tomorrow. A day that was named is never
  // moved; timedWindow refuses it if it is past.
  if (dayGiven || zonedTime({ ...day, h: start.h, mi: start.mi }, zone) >= now - lateMs) return day;
  assumed.push('time passed today, so tomorrow');
  return addDays(day, 1);
}

function dayWindow(
  first: WallTime,
  days: number,
  { now, tz }: ParseContext,
  assumed: string[],
): When {
  if (days > 14)
    return problem('too_long', `That is ${days} days long, which looks like a mistake.`);
  const today = wallParts(now, tz);
  if (isoDay(first) < isoDay(today)) {
    return problem('past', `${longDate(first, today.y)} has already passed.`);
  }
  const midnight = { ...first, h: 0, mi: 0 };
  // `after` is the day behind the last one, as the exclusive end asks: one day from March 6 ends
  // on March 7.
  const [last, after] = [addDays(midnight, days - 1), addDays(midnight, days)];
  const until = days > 1 ? ` to ${longDate(last, today.y)}` : '';
  const when: TimeWindow = {
    allDay: true,
    start: isoDay(first),
    end: isoDay(after),
    startMs: zonedTime(midnight, tz),
    endMs: zonedTime(after, tz),
    tz,
    spoken: `${longDate(first, today.y)}${until}, all day`,
    assumed,
  };
  return { ok: true, when };
}

function timedWindow(
  startMs: number,
  endMs: number,
  { now, tz }: ParseContext,
  assumed: string[],
  named?: { zone: string; label: string },
): When {
  if (endMs <= startMs) return endBeforeStart();
  // Exactly 24 hours still pass.
  if (endMs - startMs > dayMs) {
    return problem('too_long', 'That is longer than a day, which looks like a mistake.');
  }
  if (startMs < now - lateMs) return problem('past', 'That time has already passed.');
  // The other zone's clock is added only when it differs from the listener's, so that a host can
  // say both.
  const there = named && named.zone !== tz ? wallParts(startMs, named.zone) : undefined;
  const remark = there ? ` your time (${clockWords(there.h, there.mi)} ${named?.label})` : '';
  return timeWindow(startMs, endMs, { now, tz }, assumed, remark);
}

/**
 * Builds the window without checking order, length or past; timedWindow does that before it calls
 * this, and other callers must do it themselves.
 */
export function timeWindow(
  startMs: number,
  endMs: number,
  context: ParseContext,
  assumed: string[] = [],
  remark = '',
): When {
  const { tz } = context;
  const when: TimeWindow = {
    allDay: false,
    start: isoWithOffset(startMs, tz),
    end: isoWithOffset(endMs, tz),
    startMs,
    endMs,
    tz,
    spoken: spokenWindow(startMs, endMs, context) + remark,
    assumed,
  };
  return { ok: true, when };
}

function spokenWindow(startMs: number, endMs: number, { now, tz }: ParseContext): string {
  const year = wallParts(now, tz).y;
  const [start, end] = [wallParts(startMs, tz), wallParts(endMs, tz)];
  const [from, to] = [clockWords(start.h, start.mi), clockWords(end.h, end.mi)];
  // An end at midnight already belongs to the next day, so it takes the longer form with both
  // dates.
  return isoDay(start) === isoDay(end)
    ? `${longDate(start, year)}, from ${from} to ${to}`
    : `${longDate(start, year)} at ${from} until ${longDate(end, year)} at ${to}`;
}

/** "Friday, March 6 at 3 PM": the moment of a reminder, which has no length. */
export function spokenStart(startMs: number, { now, tz }: ParseContext): string {
  const start = wallParts(startMs, tz);
  // The present year goes along so that longDate can set the date against it.
  return `${longDate(start, wallParts(now, tz).y)} at ${clockWords(start.h, start.mi)}`;
}
