/*
 * Reads the start and end of an event, given either in the listener's words or as ISO text, and
 * returns a window or a problem. Spoken words are put together into one phrase for parseWhen,
 * while ISO times are worked out and checked here. ISO days without a clock take a separate path,
 * because their end is counted in whole days.
 */
import { dayMs, isTimeZone, minuteMs, type WallTime, wallParts } from '@/core/text';
import { lateMs, type ParseContext, parseWhen, problem, timeWindow, type When } from './parseWhen';
import { longDate } from './timeWords';
import { addDays, daysInMonth, isoDay, zonedTime } from './wallTime';

/**
 * `at` is NaN when the text has the right shape but names no real date or clock time, so callers
 * must test it before comparing.
 */
interface IsoTime {
  wall: WallTime;
  allDay: boolean;
  at: number;
}

const isoPattern =
  /^(\d{4})-(\d\d)-(\d\d)(?:[T ](\d\d):(\d\d)(?::\d\d(?:\.\d+)?)?(Z|[+-]\d\d:?\d\d)?)?$/i;

/** A time as a brain writes it. Without an offset it is the listener's wall time. */
function isoTime(text: string, tz: string): IsoTime | undefined {
  const match = isoPattern.exec(text.trim());
  if (!match) return undefined;
  const [y = 0, m = 0, d = 0, h = 0, mi = 0] = match.slice(1, 6).map((part) => Number(part ?? 0));
  // Date.UTC would roll February 30 over into March without complaint, so the parts are checked
  // first.
  const real = m >= 1 && m <= 12 && d >= 1 && d <= daysInMonth(y, m) && h < 24 && mi < 60;
  const wall = { y, m, d, h, mi };
  const [, sign, hours = 0, minutes = 0] = /([+-])(\d\d):?(\d\d)/.exec(match[6] ?? '') ?? [];
  // 09:00+02:00 has an offset of 120 minutes, which is taken away to give 07:00 UTC. "Z" doesn't
  // match the pattern above and counts as zero.
  const offset = (Number(hours) * 60 + Number(minutes)) * (sign === '-' ? -1 : 1) * minuteMs;
  const at = match[6] ? Date.UTC(y, m - 1, d, h, mi) - offset : zonedTime(wall, tz);
  return { wall, allDay: match[4] === undefined, at: real ? at : Number.NaN };
}

const clockIn = /\b\d{1,2}(?::\d\d)?\s*[ap]\.?m\b\.?|\b(?:noon|midnight)\b/i;
const withoutClock = (words: string) =>
  words
    .replace(clockIn, ' ')
    .replace(/\bat\b|[,.]/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

/** "Friday at noon" until "Friday at 1 PM" reads "Friday at noon to 1 PM". */
function endPhrase(start: string, end: string): string {
  // Both sides come down to "friday" in the example, so only "1 PM" is kept. An end on another day
  // is returned whole.
  const day = withoutClock(end);
  return (
    (clockIn.test(end) && (!day || day === withoutClock(start)) && clockIn.exec(end)?.[0]) || end
  );
}

/** The time of an event from a tool's arguments: what the listener said, or an ISO time. */
export function parseEventTime(
  start: string,
  end: string | undefined,
  minutes: number | undefined,
  context: ParseContext,
): When {
  const { now, tz } = context;
  if (!isTimeZone(tz)) return parseWhen(start, context);
  const from = isoTime(start, tz);
  if (!from) {
    // A given end wins over a length in minutes.
    const until = end ? ` to ${endPhrase(start, end)}` : minutes ? ` for ${minutes} minutes` : '';
    return parseWhen(start + until, context, { defaultMinutes: minutes || 60 });
  }
  const to = end ? isoTime(end, tz) : undefined;
  if (from.allDay) return allDayEvent(from, to, context);

  const startMs = from.at;
  const endMs = to && !to.allDay ? to.at : startMs + (minutes || 60) * minuteMs;
  // Must come before the comparisons below: each of them is false for NaN, and a bad time would
  // pass as a good one.
  if (Number.isNaN(startMs + endMs))
    return problem('not_understood', 'I could not read that time.');
  if (startMs < now - lateMs) return problem('past', 'That time has already passed.');
  if (endMs <= startMs) return problem('end_before_start', 'The end is before the start.');
  if (endMs - startMs > dayMs) return problem('too_long', 'An event can last at most a day.');
  return timeWindow(startMs, endMs, context);
}

function allDayEvent(from: IsoTime, to: IsoTime | undefined, { now, tz }: ParseContext): When {
  if (Number.isNaN(from.at)) return problem('not_understood', 'I could not read that time.');
  const today = wallParts(now, tz);
  const start = isoDay(from.wall);
  if (start < isoDay(today)) return problem('past', 'That day has already passed.');
  // The given end is the last day of the event, while the returned `end` is the day after: an
  // event on March 6 alone ends on March 7.
  const last = to?.allDay && !Number.isNaN(to.at) ? to.wall : from.wall;
  const after = addDays(last, 1);
  // Fourteen days are the most: from March 6 the last day can be March 19.
  if (isoDay(last) < start || isoDay(after) > isoDay(addDays(from.wall, 14))) {
    return problem('too_long', 'That is too long for one event.');
  }
  return {
    ok: true,
    when: {
      allDay: true,
      start,
      end: isoDay(after),
      startMs: zonedTime(from.wall, tz),
      endMs: zonedTime(after, tz),
      tz,
      spoken: `${longDate(from.wall, today.y)}, all day`,
      assumed: [],
    },
  };
}
