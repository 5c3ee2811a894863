import { dayMs, dayWords, formatTime, monthNames, weekdayNames } from '@/core/text';

/** A date as a listener says it: "next weekend", "on Friday", "May 4". */
export interface DatePhrase {
  /** As found, in lower case. */
  said: string;
  /** Start of its first and last moment of its last day, local time. */
  start: number;
  end: number;
  /** Words that mean the same day whenever they are read. */
  absolute: string;
}

/** Every form from three letters on, the longest first: "maybe 5" is no day in May. */
export const monthForms = monthNames
  .flatMap((name) =>
    Array.from({ length: name.length - 2 }, (_, cut) => name.slice(0, name.length - cut)),
  )
  .join('|');

const shortDate = (time: number | Date) =>
  formatTime(Number(time), { month: 'long', day: 'numeric' });

const counts: Record<string, number> = { a: 1, one: 1, two: 2, three: 3, four: 4, five: 5, six: 6 };

type Span = [first: Date, last?: Date, absolute?: string];

interface Clock {
  now: number;
  /** The local day that many days from today. */
  day: (offset: number) => Date;
  /** Days since Monday. */
  weekday: number;
}

const endOfDay = (day: Date) =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1).getTime() - 1;

function weekend({ day, weekday }: Clock, which?: string): Span {
  const saturday = (which === 'next' ? 12 : 5) - weekday;
  return [day(saturday), day(saturday + 1), `the weekend of ${shortDate(day(saturday))}`];
}

function week({ day, weekday }: Clock, which?: string): Span {
  const monday = (which === 'next' ? 7 : 0) - weekday;
  return [day(Math.max(0, monday)), day(monday + 6), `the week of ${shortDate(day(monday))}`];
}

function monthDay({ now, day }: Clock, month = '', date = '', year = ''): Span | undefined {
  if (+date < 1 || +date > 31) return;
  const index = monthNames.findIndex((name) => name.startsWith(month));
  const inYear = (n: number) => new Date(n, index, +date);
  const recent = (found: Date) => endOfDay(found) >= now - 7 * dayMs;
  // With its year, a day long past is a fact ("born on May 4, 1990") and nothing to look forward to.
  if (year) return recent(inYear(+year)) ? [inYear(+year)] : undefined;
  const thisYear = inYear(day(0).getFullYear());
  return [recent(thisYear) ? thisYear : inYear(day(0).getFullYear() + 1)];
}

function namedDay({ day, weekday: today }: Clock, lead = '', name = ''): Span {
  const weekday = (weekdayNames.indexOf(name as (typeof weekdayNames)[number]) + 6) % 7;
  return [day(lead === 'next' ? weekday + 7 - today : (weekday - today + 7) % 7)];
}

const dayNames = weekdayNames.join('|');
const until = '(?: (?:to|through|thru|till|until) | ?[-–] ?)';

const lately = ({ day, weekday: today }: Clock, which = ''): Span => {
  if (which === 'night') return [day(-1), day(-1), `the evening of ${dayWords(+day(-1))}`];
  if (which === 'week')
    return [day(-7 - today), day(-1 - today), `the week of ${shortDate(day(-7 - today))}`];
  if (which === 'weekend')
    return [day(-2 - today), day(-1 - today), `the weekend of ${shortDate(day(-2 - today))}`];
  const weekday = (weekdayNames.indexOf(which as (typeof weekdayNames)[number]) + 6) % 7;
  return [day(weekday < today ? weekday - today : weekday - today - 7)];
};

/** The first rule that matches decides. */
const rules: [RegExp, (clock: Clock, ...groups: (string | undefined)[]) => Span | undefined][] = [
  [/\b(this|next) weekend\b(?! of\b)/, weekend],
  [
    /\b(?:(tonight|this evening)|today|this afternoon|this morning)\b/,
    ({ day }, evening) => [day(0), day(0), evening && `the evening of ${dayWords(+day(0))}`],
  ],
  [/\bthe day after tomorrow\b/, ({ day }) => [day(2)]],
  [/\btomorrow\b/, ({ day }) => [day(1)]],
  [/\byesterday\b/, ({ day }) => [day(-1)]],
  [new RegExp(`\\b(?:on )?last (night|week|weekend|${dayNames})\\b`), lately],
  [/\b(this|next) week\b/, week],
  [
    /\bnext month\b/,
    ({ day }) => {
      const [year, month] = [day(0).getFullYear(), day(0).getMonth()];
      const first = new Date(year, month + 1, 1);
      const words = formatTime(first.getTime(), { month: 'long', year: 'numeric' });
      return [first, new Date(year, month + 2, 0), words];
    },
  ],
  [
    /\bin (\d{1,2}|a|one|two|three|four|five|six) (day|week)s?\b/,
    ({ day }, n = '', unit) => [day((counts[n] ?? +n) * (unit === 'week' ? 7 : 1))],
  ],
  [
    new RegExp(`\\b(${monthForms})\\.? (\\d{1,2})(?:st|nd|rd|th)?\\b(?:,? ((?:19|20)\\d\\d)\\b)?`),
    monthDay,
  ],
  // "Every Friday", "Friday nights" and "Monday to Friday" are habits, and "last Friday" is over.
  [
    new RegExp(
      `(?<!\\b(?:every|each|most|other|last|past) )(?<!\\b(?:${dayNames})${until})\\b(?:(next|this|on) )?(${dayNames})\\b(?!${until}(?:${dayNames})\\b| (?:morning|afternoon|evening|night)s)`,
    ),
    namedDay,
  ],
];

export function findDatePhrase(text: string, now: number): DatePhrase | undefined {
  const today = new Date(now);
  const [year, month, date] = [today.getFullYear(), today.getMonth(), today.getDate()];
  const clock: Clock = {
    now,
    day: (offset) => new Date(year, month, date + offset),
    weekday: (today.getDay() + 6) % 7,
  };
  const said = text.toLowerCase().replace(/\s+/g, ' ');
  for (const [pattern, read] of rules) {
    const match = pattern.exec(said);
    const span = match && read(clock, ...match.slice(1));
    if (!span) continue;
    const [first, last = first, absolute = dayWords(+first)] = span;
    return { said: match[0], start: first.getTime(), end: endOfDay(last), absolute };
  }
  return undefined;
}

const happened =
  /\b(?:i|we|you|he|she|it|they|(?:my|our|your) [\p{L}\p{M}'-]+)(?: (?:just|already|finally|also|both|all))? (?:was|were|had|got|went|came|saw|met|made|took|gave|bought|sold|lost|won|found|left|broke|fell|ate|drank|ran|began|quit|felt|said|told|wrote|read|heard|spent|slept|woke|did|(?!need|feed|speed|embed)\p{L}{2,}ed)\b/iu;
/** What was arranged is still to come: "I booked a table for Friday". */
const arranged = /\b(?:booked|planned|scheduled|arranged|reserved|invited|promised|tickets)\b/i;
const ahead = /^(?:next|tomorrow|the day after|in) /;

/** "I got a puppy this morning" is over, whatever day it names; "we booked it for next week" is not. */
export const isOver = (text: string, date: DatePhrase): boolean =>
  happened.test(text) && !arranged.test(text) && !ahead.test(`${date.said} `);

const namesItsDate = new RegExp(`^(?:${monthForms})\\b`);

/** The text with its relative date ("next weekend") in words that stay true. */
export function absoluteDates(text: string, now: number): { text: string; date?: DatePhrase } {
  const date = findDatePhrase(text, now);
  // "We met on Monday" means the Monday behind us.
  if (!date || (date.start > now && isOver(text, date))) return { text };
  if (namesItsDate.test(date.said)) return { text, date };
  const phrase = date.said.replace(/^on /, '').replaceAll(' ', '\\s+');
  const replaced = text.replace(new RegExp(`\\b(on\\s+)?${phrase}\\b`, 'i'), (_, on?: string) =>
    on && !date.absolute.startsWith('the ') ? `on ${date.absolute}` : date.absolute,
  );
  return { text: replaced, date };
}

/** The last moment of a day given as YYYY-MM-DD; with `weekend`, a Saturday's is that of its Sunday. */
export function dateEnd(day: string, weekend = false): number | undefined {
  const parts = /^(\d{4})-(\d\d)-(\d\d)$/.exec(day)?.slice(1).map(Number);
  if (!parts) return undefined;
  const [year = 0, month = 0, date = 0] = parts;
  const end = new Date(year, month - 1, date);
  if (weekend && end.getDay() === 6) end.setDate(date + 1);
  return endOfDay(end);
}
