/*
 * Checks how moments are put into words: the clock alone, the distance from now, and the local
 * time after a change of zone. Moments are built in the zone of the machine, which is also how the
 * code reads them, so the first two tests hold wherever they run.
 */
import { expect, test } from 'vitest';
import { clockTime, relativeTime, spokenClock } from './time';

const at = (hours: number, minutes = 0, day = 4) =>
  new Date(2026, 2, day, hours, minutes).getTime();

test('the clock is said as hosts say it', () => {
  const said = [at(0), at(0, 5), at(12), at(12, 30), at(15), at(15, 9), at(15, 40), at(15, 21)];
  expect(said.map(spokenClock)).toEqual([
    'midnight',
    'twelve oh five',
    'noon',
    'twelve thirty',
    "three o'clock",
    'three oh nine',
    'three forty',
    'three twenty-one',
  ]);
});

test('a moment is told from now', () => {
  // Ten in the morning on a Wednesday. Up to nine minutes past still count as "right now", and
  // from an hour away the clock time is told.
  const now = at(10);
  const cases: [number, string][] = [
    [now - 5 * 60_000, 'right now'],
    [now - 10 * 60_000, 'ten minutes ago'],
    [now + 60_000, 'in one minute'],
    [now + 45 * 60_000, 'in forty-five minutes'],
    [at(15), 'at 3 PM'],
    [at(15, 30, 5), 'tomorrow at 3:30 PM'],
    [at(15, 0, 3), 'yesterday at 3 PM'],
    [at(9, 0, 6), 'on Friday at 9 AM'],
  ];
  expect(cases.map(([time]) => relativeTime(time, now))).toEqual(cases.map(([, said]) => said));
  // The night on which the clocks change is still one day.
  expect(relativeTime(at(0, 0, 9), at(23, 0, 8), true)).toBe('tomorrow');
});

test('times follow a listener who travels', () => {
  const home = process.env.TZ;
  // Both calls share one cached formatter, so a formatter that kept the first zone would say "1
  // PM" twice.
  const noon = Date.UTC(2026, 2, 4, 12);
  try {
    process.env.TZ = 'Europe/Berlin';
    expect(clockTime(noon)).toBe('1 PM');
    process.env.TZ = 'America/New_York';
    expect(clockTime(noon)).toBe('7 AM');
  } finally {
    // Assigning undefined would store the text "undefined" as the zone.
    if (home === undefined) delete process.env.TZ;
    else process.env.TZ = home;
  }
});
