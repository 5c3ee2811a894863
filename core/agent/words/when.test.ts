/*
 * Pins down how phrases become event times and due days, mostly through the sentence that is
 * spoken back. Each table fixes the present moment, since the same words mean different days at
 * different hours. The dates lie in 2026 and the home zone is that of Los Angeles, so the changes
 * of summer time in March and November can be tested as well.
 */
import { expect, it } from 'vitest';
import { march, tuesday, tz } from './fixture';
import { calendarZoneNote, parseDueDay, parseEventTime, parseWhen } from './index';

// Columns: the phrase, the present moment, the spoken result and the assumptions made, joined by
// "; " and empty when there were none. march(3) without an hour is 10 AM, as "in half an hour"
// shows with 10:30. The moment decides a bare hour: "at 8" means 8 PM when asked at 7:30 PM, but 8
// AM the next day when asked at 9 PM. "tonight at 1" names the same hour whether asked at 10 PM or
// at half past midnight.
it.each([
  [
    'tomorrow at 3',
    march(3, 1, 30),
    'Tuesday, March 3, from 3 PM to 4 PM',
    'late-night tomorrow; 3 as 3 PM; 60 minutes long',
  ],
  [
    'at 8',
    march(3, 21),
    'Wednesday, March 4, from 8 AM to 9 AM',
    '8 as 8 AM; time passed today, so tomorrow; 60 minutes long',
  ],
  ['at 8', march(3, 19, 30), 'Tuesday, March 3, from 8 PM to 9 PM', '8 as 8 PM; 60 minutes long'],
  ['tonight at 12', march(3), 'Wednesday, March 4, from midnight to 1 AM', '60 minutes long'],
  ['tonight at 1', march(3, 22), 'Wednesday, March 4, from 1 AM to 2 AM', '60 minutes long'],
  ['tonight at 1', march(4, 0, 30), 'Wednesday, March 4, from 1 AM to 2 AM', '60 minutes long'],
  ['friday night at 9', march(3), 'Friday, March 6, from 9 PM to 10 PM', '60 minutes long'],
  [
    'at ten to six',
    march(3),
    'Tuesday, March 3, from 5:50 PM to 6:50 PM',
    '5 as 5 PM; 60 minutes long',
  ],
  [
    "tomorrow three o'clock",
    march(3),
    'Wednesday, March 4, from 3 PM to 4 PM',
    '3 as 3 PM; 60 minutes long',
  ],
  ['the 15th at 4', march(3), 'Sunday, March 15, from 4 PM to 5 PM', '4 as 4 PM; 60 minutes long'],
  ['friday to monday', march(3), 'Friday, March 6 to Monday, March 9, all day', ''],
  ['in half an hour', march(3), 'Tuesday, March 3, from 10:30 AM to 11:30 AM', '60 minutes long'],
  ['friday', march(6), 'Friday, March 13, all day', ''],
  ['this friday', march(6), 'Friday, March 6, all day', ''],
  ['next friday', march(2), 'Friday, March 13, all day', 'next weekday = next week'],
  ['march 4', march(5), 'Thursday, March 4, 2027, all day', ''],
  ['tomorrow for two weeks', march(3), 'Wednesday, March 4 to Tuesday, March 17, all day', ''],
  ['friday from 10 to 2', march(3), 'Friday, March 6, from 10 AM to 2 PM', '10 as 10 AM'],
  ['friday, 3 to 5', march(3), 'Friday, March 6, all day', ''],
  [
    'from 8 to midnight',
    march(3),
    'Tuesday, March 3 at 8 PM until Wednesday, March 4 at midnight',
    '',
  ],
  ['quarter to one', march(3), 'Tuesday, March 3, from 12:45 PM to 1:45 PM', '60 minutes long'],
  [
    '3 pm eastern tomorrow',
    march(3),
    'Wednesday, March 4, from noon to 1 PM your time (3 PM Eastern)',
    '60 minutes long',
  ],
  // That hour is skipped when summer time begins.
  ['sunday at 2:30 am', march(3), 'Sunday, March 8, from 3:30 AM to 4:30 AM', '60 minutes long'],
])('reads "%s"', (said, now, spoken, assumed) => {
  const result = parseWhen(said, { now, tz });
  // A refused phrase gives false here, so the comparison fails instead of reading a missing
  // result.
  expect(result.ok && [result.when.spoken, result.when.assumed.join('; ')]).toEqual([
    spoken,
    assumed,
  ]);
});

// Clocks go back that night, so 1:30 comes twice. The end shows 1:00, earlier than the start, yet
// it is 30 minutes later: 08:30 UTC to 09:00 UTC.
it('gives the first of two equal hours, with its offset', () => {
  const result = parseWhen('november 1 at 1:30 am for 30 minutes', tuesday);
  expect(result).toMatchObject({
    when: { start: '2026-11-01T01:30:00-07:00', end: '2026-11-01T01:00:00-08:00' },
  });
});

// February 30 has the form of a date but doesn't exist. An end before the start isn't moved to the
// next day, and three weeks are refused where the first table accepts two.
it.each([
  ['2/30', 'I did not catch the day or time.'],
  ['today at 9 am', 'That time has already passed.'],
  ['11 am to 9 am', 'The end time is before the start time.'],
  ['tomorrow for three weeks', 'That is 21 days long, which looks like a mistake.'],
])('refuses "%s"', (said, message) => {
  expect(parseWhen(said, tuesday)).toMatchObject({ ok: false, message });
});

// A week as such falls due on its Friday, unless a weekday is named with it. "today's" doesn't
// count as "today", because a word may not go on with an apostrophe and a letter.
it.each([
  ['by the end of the month', 'by the end of March (Tuesday, March 31)'],
  ['next week', 'next week (Friday, March 13)'],
  ['next week monday', 'Monday, March 9'],
  ["today's paper", undefined],
])('is due "%s"', (said, spoken) => {
  expect(parseDueDay(said, tuesday)?.spoken).toBe(spoken);
});

// Start and end may be spoken words or ISO text, and minutes can replace the end. 20:00 UTC is
// noon at home in early March. The last column holds the spoken time or, for a refusal, its
// message.
it.each([
  ['Friday at noon', 'Friday at 1 PM', undefined, 'Friday, March 6, from noon to 1 PM'],
  ['2026-03-06T12:00', undefined, 90, 'Friday, March 6, from noon to 1:30 PM'],
  ['2026-03-06T20:00:00Z', undefined, undefined, 'Friday, March 6, from noon to 1 PM'],
  ['2026-03-05', '2026-03-05', undefined, 'Thursday, March 5, all day'],
  ['2026-03-05', '2026-03-20', undefined, 'That is too long for one event.'],
  ['2026-03-02', undefined, undefined, 'That day has already passed.'],
])('an event from "%s" until "%s"', (start, end, minutes, told) => {
  const result = parseEventTime(start, end, minutes, tuesday);
  expect(result.ok ? result.when.spoken : result.message).toBe(told);
});

// 11 PM at offset -08:00 is 07:00 UTC, which is 2 AM in New York on the next day, so the weekday
// has to be named.
it('tells of an event in another zone than the calendar', () => {
  const event = { start: '2026-03-06T23:00:00-08:00', timeZone: tz };
  expect(calendarZoneNote(event, 'America/New_York')).toBe(
    "That is 11 PM Los Angeles time, which is 2 AM on Saturday in your Google Calendar's time zone, New York.",
  );
  expect(calendarZoneNote(event, tz)).toBe('');
});
