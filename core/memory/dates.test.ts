/*
 * Pins down how dates in a listener's words are found, put into lasting words and given an end.
 * Every case passes its own fixed moment or day, so results don't depend on when the tests run.
 * Expected ends are built in local time, as the code under test does.
 */
import { expect, test } from 'vitest';
import { absoluteDates, dateEnd, findDatePhrase } from './dates';

const at = (month: number, day: number, year = 2026) =>
  new Date(year, month - 1, day, 15).getTime();
/** The last moment of a day. */
const end = (month: number, day: number, year = 2026) =>
  new Date(year, month - 1, day, 23, 59, 59, 999).getTime();

/**
 * A day in midweek and the last day of a week, because weeks here start on Monday: on Sunday the
 * 8th, "this weekend" began yesterday and "next week" starts tomorrow.
 */
const wednesday = at(3, 4);
const sunday = at(3, 8);

// A month and day more than a week past move to the next year: on March 4, 2026, "Feb. 20" means
// 2027. A bare weekday can be today, while "next Sunday" said on a Sunday is 7 days off.
test.each([
  ['we fly out next weekend', wednesday, 'the weekend of March 14', end(3, 15)],
  ['this weekend', sunday, 'the weekend of March 7', end(3, 8)],
  ['dinner tonight', wednesday, 'the evening of Wednesday, March 4', end(3, 4)],
  ['the day after tomorrow', wednesday, 'Friday, March 6', end(3, 6)],
  ['busy this week', wednesday, 'the week of March 2', end(3, 8)],
  ['off next week', sunday, 'the week of March 9', end(3, 15)],
  ['moving next month', wednesday, 'April 2026', end(4, 30)],
  ['back in two weeks', wednesday, 'Wednesday, March 18', end(3, 18)],
  ['on Sunday', sunday, 'Sunday, March 8', end(3, 8)],
  ['next Sunday', sunday, 'Sunday, March 15', end(3, 15)],
  ['next Monday', wednesday, 'Monday, March 9', end(3, 9)],
  ["my sister's birthday is May 4th", wednesday, 'Monday, May 4', end(5, 4)],
  ['it was Feb. 20', wednesday, 'Saturday, February 20', end(2, 20, 2027)],
  ['the wedding is on Sept 12, 2027', wednesday, 'Sunday, September 12', end(9, 12, 2027)],
])('%s', (text, now, absolute, last) => {
  expect(findDatePhrase(text, now)).toMatchObject({ absolute, end: last });
});

// Near misses that must fall through every rule: "marched 5" only starts like a month, May 4, 1990
// is long past in its own year, and the weekday rows are habits or ranges.
test.each([
  'I run maybe 5 miles a day',
  'we marched 5 miles and decided 12 was enough',
  'I was born on May 4, 1990',
  'I have yoga every Friday and rest on Saturday nights',
  'the first weekend of summer',
  'I love Mondays',
  'I work Monday to Friday',
  'open monday-friday',
])('%s names no day to come', (text) => {
  expect(findDatePhrase(text, wednesday)).toBeUndefined();
});

test('a relative date becomes words that stay true', () => {
  const absolute = (text: string) => absoluteDates(text, wednesday).text;
  expect(absolute("I'm seeing Ana on  Friday")).toBe("I'm seeing Ana on Friday, March 6");
  // The "on" goes when the new words start with "the"; before a weekday it stays.
  expect(absolute('I leave on this weekend')).toBe('I leave the weekend of March 7');
  expect(absolute('The party is on May 4')).toBe('The party is on May 4');
  expect(absolute('we moved last Friday')).toBe('we moved Friday, February 27');
  expect(absolute('I ran ten miles yesterday')).toBe('I ran ten miles Tuesday, March 3');
});

test("a weekend's Saturday ends with its Sunday", () => {
  expect(dateEnd('2026-03-14', true)).toBe(end(3, 15));
  expect(dateEnd('2026-03-14')).toBe(end(3, 14));
  expect(dateEnd('March 14')).toBeUndefined();
});
