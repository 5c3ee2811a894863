/*
 * Finds the one day that a normalised text names, counted from `today`. parseDay walks through an
 * ordered table of patterns; the first that matches hands its groups to a small rule, which works
 * out the date with the helpers above the table. A date that the calendar lacks ends as undefined
 * instead of spilling into the next month. Guesses are added to the caller's `assumed` array.
 */
import { monthNames, type WallTime } from '@/core/text';
import {
  countedThings,
  monthSlashDay,
  monthWords,
  phrase,
  weekdayIndex,
  weekdayWords,
  wordNumber,
} from './spokenText';
import { addDays, daysInMonth, isoDay, weekdayOf } from './wallTime';

type Groups = (string | undefined)[];
type Rule = (today: WallTime, groups: Groups, assumed: string[]) => WallTime | undefined;

const midnight = (y: number, m: number, d: number): WallTime => ({ y, m, d, h: 0, mi: 0 });

/** Nothing for a day that the calendar doesn't have. */
const realDay = (y: number, m: number, d: number) =>
  m >= 1 && m <= 12 && d >= 1 && d <= daysInMonth(y, m) ? midnight(y, m, d) : undefined;

/** A date said without its year is the next one. */
function dateIn(today: WallTime, m: number, d: number, year?: string): WallTime | undefined {
  // With a year given, the date stands even if it is past; "26" is read as 2026.
  if (year) return realDay(year.length === 2 ? 2000 + Number(year) : Number(year), m, d);
  const thisYear = realDay(today.y, m, d);
  // Today itself still counts as this year. On March 4, 2026, "3/3" is March 3, 2027.
  return thisYear && isoDay(thisYear) >= isoDay(today) ? thisYear : realDay(today.y + 1, m, d);
}

const monthIndex = (word = '') =>
  monthNames.findIndex((name) => name.startsWith(word.slice(0, 3))) + 1;

function ofMonth(today: WallTime, d: number): WallTime | undefined {
  const first = midnight(today.y, today.m, 1);
  // The 31st, said in April, is that of May.
  for (let later = d < today.d ? 1 : 0; later < 4; later++) {
    // The month may go beyond 12 here; adding 0 days is what carries it into the next year.
    const { y, m } = addDays({ ...first, m: first.m + later }, 0);
    const day = realDay(y, m, d);
    if (day) return day;
  }
  return undefined;
}

function namedDay(today: WallTime, lead: string | undefined, name: string, assumed: string[]) {
  // From 0 to 6 days ahead. A weekday named on that very day means a week later, unless "this"
  // stands before it.
  const ahead = (weekdayIndex(name) - weekdayOf(today) + 7) % 7;
  let days = ahead || (lead === 'this' ? 0 : 7);
  if (lead === 'next') {
    // Weeks begin on Sunday, as day 0. On a Tuesday (2), "next Friday" is 3 days ahead and within
    // this week, so it becomes 10; "next Monday" is 6 ahead, already in the next week, and stays.
    if (weekdayOf(today) + days <= 6) days += 7;
    assumed.push('next weekday = next week');
  }
  return addDays(today, days);
}

const ordinal = '(?:st|nd|rd|th)';

/** The first rule that matches decides, also when its day doesn't exist. */
const rules: [RegExp, Rule][] = [
  [phrase('today|tonight|this (?:morning|afternoon|evening)'), (today) => today],
  [phrase('day after tomorrow'), (today) => addDays(today, 2)],
  [
    phrase('tomorrow|tmrw|tmr'),
    (today, _, assumed) => {
      // Who is still up at two in the morning means the day that begins when they have slept.
      if (today.h >= 4) return addDays(today, 1);
      assumed.push('late-night tomorrow');
      return today;
    },
  ],
  [
    phrase('in (\\d{1,3}|an?|one|two|three|four|five|six|seven|eight|nine|ten) (day|week)s?'),
    (today, [count = '', unit]) =>
      addDays(today, (wordNumber(count) ?? 1) * (unit === 'week' ? 7 : 1)),
  ],
  [
    phrase('(\\d{4})-(\\d\\d)-(\\d\\d)'),
    (_, [y, m, d]) => realDay(Number(y), Number(m), Number(d)),
  ],
  [phrase(monthSlashDay), (today, [m, d, year]) => dateIn(today, Number(m), Number(d), year)],
  [
    phrase(`(${monthWords})\\.? (\\d{1,2})${ordinal}?(?!:)(?: (\\d{4}))?`),
    (today, [month, d, year]) => dateIn(today, monthIndex(month), Number(d), year),
  ],
  [
    phrase(`(?:the )?(\\d{1,2})${ordinal}?(?: of)? (${monthWords})(?: (\\d{4}))?`),
    (today, [d, month, year]) => dateIn(today, monthIndex(month), Number(d), year),
  ],
  [
    phrase(
      `(?:(?:on|by|before|until|for) the (\\d{1,2})|(?<=^)the (\\d{1,2})(?=${ordinal}(?: (?:at|from|until|by|in) .*)?$))${ordinal}(?!${countedThings})`,
    ),
    (today, [d, alone]) => ofMonth(today, Number(d ?? alone)),
  ],
  [
    phrase(`(?:(next|this|coming|on) )?(${weekdayWords})`),
    (today, [lead, name = ''], assumed) => namedDay(today, lead, name, assumed),
  ],
];

/** The day a normalised text names, at its midnight. What was guessed is added to `assumed`. */
export function parseDay(
  text: string,
  today: WallTime,
  assumed: string[] = [],
): WallTime | undefined {
  // Order matters: "day after tomorrow" stands before "tomorrow", which would match the same
  // words. A matching rule without a real day ends the search too.
  for (const [pattern, day] of rules) {
    const match = pattern.exec(text);
    if (!match) continue;
    const found = day(today, match.slice(1), assumed);
    // Rules may hand back `today` with its time of day, which is cleared here.
    return found && midnight(found.y, found.m, found.d);
  }
  return undefined;
}
