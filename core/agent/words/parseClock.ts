/*
 * Reads clock times, ranges and lengths out of normalised text. parseTimeRange blanks out dates,
 * looks for a length and for "in 20 minutes", then tries a full range and after that a single
 * start with an optional end. Hours without am or pm are settled by assumeMeridiem, which notes
 * its guesses in the caller's `assumed` array. saysClock answers only whether a time of day is
 * named at all. Clocks carry no date: a `nextDay` mark, or an end that is not after its start, is
 * left for the caller to place.
 */
import { weekdayNames } from '@/core/text';
import { clockInFigures } from './clockFigures';
import { clockToken, countToken, monthSlashDay, phrase, wordNumber } from './spokenText';

export interface Clock {
  h: number;
  mi: number;
  /** Morning or afternoon is beyond doubt. */
  explicit: boolean;
  /** The midnight that ends the day, not the one it began with. */
  nextDay?: true;
}

export interface TimeRange {
  start?: Clock;
  end?: Clock;
  /** How long, where the text tells it. */
  minutes?: number;
  /** "In 20 minutes". */
  inMinutes?: number;
}

export const minuteOfDay = ({ h, mi }: Pick<Clock, 'h' | 'mi'>) => h * 60 + mi;

/**
 * Takes figures such as "8" or "8:30", or a number word. Fractions and hours or minutes out of
 * range give undefined.
 */
function parseClock(token: string, meridiem?: string): Clock | undefined {
  const [, hour = '', minute = '0'] = /^(\d{1,2})(?::(\d\d))?$/.exec(token) ?? [];
  const h = hour ? Number(hour) : wordNumber(token);
  const mi = Number(minute);
  if (h === undefined || !Number.isInteger(h) || h > 23 || mi > 59) return undefined;
  // Without am or pm, 0, 13 to 23 and a leading zero are beyond doubt: "08:30" is explicit, "8:30"
  // is not.
  if (!meridiem) return { h, mi, explicit: h === 0 || h > 12 || /^0\d/.test(token) };
  if (h < 1 || h > 12) return undefined;
  // The remainder puts 12 am at 0 and 12 pm at 12.
  return { h: (h % 12) + (meridiem === 'pm' ? 12 : 0), mi, explicit: true };
}

const nights = phrase(`tonight|(?:${weekdayNames.join('|')}|tomorrow|tmrw|this) night`);
const lateHours = phrase('evening|at night');
/** Who speaks of "tonight at 1" hasn't slept by then. */
const nightEnds = 5;

/**
 * Decides on morning or afternoon. `now` is the minute of the day where today is meant: at half past
 * seven in the evening, "at 8" is not over since the morning.
 */
function assumeMeridiem(clock: Clock, text: string, assumed: string[], now?: number): Clock {
  if (clock.explicit) return clock;
  const { h, mi } = clock;
  const sure = (hour: number): Clock => ({ h: hour, mi, explicit: true });
  if (phrase('morning').test(text)) return sure(h % 12);
  if (phrase('afternoon').test(text)) return sure((h % 12) + 12);
  const isNight = nights.test(text);
  if (isNight || lateHours.test(text)) {
    // "Tonight at 8" becomes 20:00. "Tonight at 1" said at 22:00 is 1:00 with `nextDay`; said at
    // 0:30 it is 1:00 of the day already begun, without the mark.
    const hour = h % 12;
    if (hour >= nightEnds) return sure(hour + 12);
    // Said after midnight, it is still this night.
    const isThisNight = now !== undefined && now < nightEnds * 60 && hour * 60 + mi + 2 >= now;
    return { ...sure(hour), ...((isNight || !hour) && !isThisNight && { nextDay: true }) };
  }
  if (h === 12) return sure(12);
  const morning = minuteOfDay(clock);
  // Hours 1 to 6 are taken as afternoon. From 7 on it depends on `now`: at 19:30, "at 8" is long
  // past for the morning and still ahead for the evening, so it becomes 20:00. At 20:05 both are
  // over and it stays 8 AM. The 2 minutes allow for the time that speaking takes.
  const evening = h < 7 || (now !== undefined && morning + 2 < now && now <= morning + 12 * 60 + 2);
  assumed.push(`${h} as ${h} ${evening ? 'PM' : 'AM'}`);
  return sure(evening ? h + 12 : h);
}

const clock = `(${clockToken})(?: ([ap]m))?`;
const rangePattern = phrase(`(?:(?:from|between) )?${clock} ?(-|to|until|till|and) ?${clock}`);

/** An end without am or pm is the first one after the start. */
function endAfter(start: Clock, end: Clock): Clock {
  let { h } = end;
  // From 11:00 to "1" steps once, to 13:00. From 22:00 to "2" steps twice, to 26, which the
  // remainder below turns into 2:00; the end is then smaller than the start, and the caller must
  // see that as the next day. An explicit end is never moved.
  while (!end.explicit && minuteOfDay({ h, mi: end.mi }) <= minuteOfDay(start) && h < 24) h += 12;
  return { h: h % 24, mi: end.mi, explicit: true };
}

function clockRange(text: string, assumed: string[], now?: number): TimeRange | undefined {
  const match = rangePattern.exec(text);
  if (!match) return undefined;
  const [said, from = '', fromHalf, joint, to = '', toHalf] = match;
  const sureRange = phrase('from|between').test(text) || fromHalf || toHalf;
  // Two numbers joined by a word are a range only with "from", "between", am or pm somewhere; a
  // hyphen is enough by itself.
  if (!sureRange && joint !== '-') return undefined;
  // "2-3 lemons at 5" tells the time elsewhere.
  if (!sureRange && atClock.test(text.replace(said, ' '))) return undefined;

  const end = parseClock(to, toHalf);
  let start = parseClock(from, fromHalf);
  if (!start || !end) return undefined;
  // A lone am or pm at the end is lent to the start if that keeps the order: "2 to 4 pm" starts at
  // 14:00. In "11 to 1 pm" 23:00 would come after 13:00, so the start becomes 11 AM.
  if (!start.explicit && end.explicit) {
    const likeEnd = parseClock(from, toHalf);
    const fits = likeEnd && minuteOfDay(likeEnd) < minuteOfDay(end);
    start = fits ? likeEnd : parseClock(from, toHalf === 'pm' ? 'am' : 'pm');
    if (!start) return undefined;
  }
  start = assumeMeridiem(start, text, assumed, now);
  return { start, end: endAfter(start, end) };
}

const atClock = phrase(`(?:(?<=(?<!\\p{L})at )|(?<=@ ?))${clock}(?! of )(?: o'?clock)?`);
const plainClock = [
  phrase('(\\d{1,2}(?::\\d\\d)?) ([ap]m)'),
  phrase(`(${clockToken}) o'?clock`),
  phrase('(\\d{1,2}:\\d\\d)'),
];
const partsOfDay: [RegExp, number, string][] = [
  [phrase('morning'), 9, 'morning as 9 AM'],
  [phrase('afternoon'), 14, 'afternoon as 2 PM'],
  [phrase('evening'), 19, 'evening as 7 PM'],
  [nights, 19, 'evening as 7 PM'],
];

function startClock(text: string, assumed: string[], now?: number): Clock | undefined {
  if (phrase('midnight').test(text)) return { h: 0, mi: 0, explicit: true, nextDay: true };
  if (phrase('noon|midday|lunchtime').test(text)) return { h: 12, mi: 0, explicit: true };
  // A clock after "at" goes before any other figure in the text, and a part of the day counts only
  // when no clock is found.
  for (const pattern of [atClock, ...plainClock]) {
    const [, token = '', half] = pattern.exec(text) ?? [];
    const found = token && parseClock(token, half);
    if (found) return assumeMeridiem(found, text, assumed, now);
  }
  const part = partsOfDay.find(([pattern]) => pattern.test(text));
  if (part) assumed.push(part[2]);
  return part && { h: part[1], mi: 0, explicit: true };
}

const length = (lead: string) => [
  phrase(`${lead} (?:an hour and a half|one and a half hours)`),
  phrase(
    `${lead} (${countToken}) ((?:minute|min|hour|hr)s?)(?: (?:and )?(\\d{1,2}) min(?:ute)?s?)?`,
  ),
];
const forLength = length('for');
const inLength = length('in');

/**
 * Expects a pair made by `length`. "For 1 hour and 15 min" gives 60 + 15 = 75.
 */
function minutesOf(text: string, [hourAndHalf, counted]: readonly RegExp[]): number | undefined {
  if (hourAndHalf?.test(text)) return 90;
  const [, count = '', unit = '', more = 0] = counted?.exec(text) ?? [];
  const n = wordNumber(count.split(' ')[0] ?? '');
  return n === undefined
    ? undefined
    : Math.round(n * (unit.startsWith('h') ? 60 : 1)) + Number(more);
}

const endPattern = phrase(`(?:until|till|to) ${clock}`);
const dates = [phrase('\\d{4}-\\d\\d-\\d\\d', 'g'), phrase(monthSlashDay, 'g')];

/** The time and length a normalised text names. `now` as for `assumeMeridiem`. */
export function parseTimeRange(text: string, assumed: string[] = [], now?: number): TimeRange {
  // Dates go first, or their digits and hyphens could be read as clocks and ranges.
  const plain = clockInFigures(dates.reduce((rest, date) => rest.replace(date, ' '), text));
  const minutes = minutesOf(plain, forLength);
  const inMinutes = minutesOf(plain, inLength);
  // An offset from now settles the start, so no clock is looked for.
  if (inMinutes !== undefined) return { inMinutes, minutes };

  // The range patterns want a clock followed by am or pm, so noon and midnight are rewritten where
  // they border on a range. startClock still gets `plain`, because it knows both words and marks
  // midnight as the end of the day.
  const figures = plain
    .replace(
      phrase(
        '(?<=(?:to|until|till|and|-) ?)(?:noon|midday)|noon(?= ?(?:to|until|till|and|-))',
        'g',
      ),
      '12 pm',
    )
    .replace(phrase('(?<=(?:to|until|till|and|-) ?)midnight', 'g'), '12 am');
  const range = clockRange(figures, assumed, now);
  if (range) return { ...range, minutes };
  const start = startClock(plain, assumed, now);
  // A stated length wins over an end: with "for an hour" in the text, "until" is not looked at.
  const [, token = '', half] = (start && minutes === undefined && endPattern.exec(figures)) || [];
  const end = token ? parseClock(token, half) : undefined;
  return { start, end: start && end && endAfter(start, end), minutes };
}

/** Whether the text names a time of the day, not only a day or a part of one. */
export function saysClock(text: string): boolean {
  const figures = clockInFigures(text);
  // A text that changed must have held a clock in words, such as "half past five".
  return (
    figures !== text ||
    [atClock, plainClock[0], plainClock[1], phrase('noon|midnight')].some((p) => p?.test(text)) ||
    minutesOf(text, inLength) !== undefined
  );
}
