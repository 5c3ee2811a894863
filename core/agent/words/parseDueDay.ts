/*
 * Finds the last day on which something can still be done, with words for saying it. Stretches
 * such as "this month" are tried first and stand for their final day; anything else is left to
 * parseDay. The result is a plain date in the listener's zone, without a time.
 */
import { isTimeZone, type WallTime, wallParts } from '@/core/text';
import { parseDay } from './parseDay';
import type { ParseContext } from './parseWhen';
import { normalizeSpoken, phrase } from './spokenText';
import { longDate, monthWord } from './timeWords';
import { addDays, daysInMonth, isoDay, weekdayOf } from './wallTime';

export interface DueDay {
  /** YYYY-MM-DD. */
  date: string;
  spoken: string;
}

/**
 * Weeks end on Friday here. On a Saturday, "this week" is therefore due 6 days later.
 */
const friday = 5;

function endOfMonth(today: WallTime, later: number): [WallTime, string] {
  // The day is set to 1 before the month is shifted; January 31 plus a month would otherwise run
  // over into March.
  const { y, m } = addDays({ ...today, m: today.m + later, d: 1 }, 0);
  const last = { ...today, y, m, d: daysInMonth(y, m) };
  return [last, `by the end of ${monthWord(last)}`];
}

/** A stretch of time is due at its end. The words, when there are any, stand before the date. */
const stretches: [RegExp, (today: WallTime) => [last: WallTime, words?: string]][] = [
  [phrase('this month|end of (?:the |this )?month'), (today) => endOfMonth(today, 0)],
  [phrase('next month'), (today) => endOfMonth(today, 1)],
  [
    phrase('this week|end of (?:the |this )?week'),
    (today) => [addDays(today, (friday - weekdayOf(today) + 7) % 7), 'by the end of the week'],
  ],
  [
    /^(?!.*(?<!\p{L})(?:sun|mon|tue|wed|thu|fri|sat)).*(?<!\p{L})next week(?!\p{L}|')/u,
    (today) => [addDays(today, 7 - weekdayOf(today) + friday), 'next week'],
  ],
  [
    phrase('(?:this|the) weekend'),
    (today) => [weekdayOf(today) % 6 ? addDays(today, 6 - weekdayOf(today)) : today],
  ],
  [phrase('this year|end of (?:the |this )?year'), (today) => [{ ...today, m: 12, d: 31 }]],
];

/** The day by which something is to be done, as spoken or typed words tell it. */
export function parseDueDay(said: string, { now, tz }: ParseContext): DueDay | undefined {
  if (!isTimeZone(tz)) return undefined;
  const text = normalizeSpoken(said);
  const today = wallParts(now, tz);
  const [day, words] = stretches.find(([pattern]) => pattern.test(text))?.[1](today) ?? [
    parseDay(text, today),
  ];
  // ISO dates sort as text. Today is still allowed; a day gone by gives undefined.
  if (!day || isoDay(day) < isoDay(today)) return undefined;
  const date = longDate(day, today.y);
  // In March 2026, "this month" reads "by the end of March (Tuesday, March 31)".
  return { date: isoDay(day), spoken: words ? `${words} (${date})` : date };
}
