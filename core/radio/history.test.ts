/*
 * Exercises the break history through the `db.breaks` table and through plain values. The first
 * test stores rows and ends by clearing the table, so it leaves nothing behind; the other two
 * never write to storage.
 */
import { expect, test } from 'vitest';
import { type BreakRecord, db } from '@/core/db';
import { aBreak } from './fixture';
import { breaksByDay, clearBreaks, listBreaks, topicLabels } from './history';

/**
 * Months count from 1 here, and the time is local like the dates in breaksByDay, so the expected
 * days hold in any time zone.
 */
const at = (month: number, day: number, hour: number, minute: number, year = 2026) =>
  new Date(year, month - 1, day, hour, minute).getTime();
const record = (id: string, time: number, stationId = 'a'): BreakRecord => ({
  ...aBreak(0, []),
  id,
  stationId,
  at: time,
});

test('a station’s breaks are listed and cleared alone', async () => {
  await db.breaks.bulkPut([record('1', 1), record('2', 2, 'b'), record('3', 3)]);
  const ids = async (stationId?: string) => (await listBreaks(2, stationId)).map(({ id }) => id);
  // With a limit of 2, record 2 of station b takes no place in the list of station a, but it does
  // in the list of all stations.
  expect([await ids('a'), await ids()]).toEqual([
    ['3', '1'],
    ['3', '2'],
  ]);
  await clearBreaks('a');
  expect(await ids()).toEqual(['2']);
  await clearBreaks();
  expect(await ids()).toEqual([]);
});

test('breaks are grouped by day', () => {
  const times = [
    at(1, 9, 0, 1),
    at(1, 8, 23, 59),
    at(1, 5, 12, 0),
    at(1, 1, 12, 0),
    at(12, 30, 12, 0, 2025),
  ];
  const days = breaksByDay(
    times.map((time, i) => record(String(i), time)),
    at(1, 9, 9, 0),
  );
  expect(days.map(({ label }) => label)).toEqual([
    'Today',
    'Yesterday',
    'Monday',
    'January 1',
    'December 30, 2025',
  ]);
  expect(days[0]?.key).toBe('2026-1-9');
});

test('topics have names, once each', () => {
  // `outro`, `intro` and `fact:3` have no label and drop out, while `calendar:a1` is cut to
  // `calendar` and merges with the entry before it.
  const topics = 'songs,outro,intro,calendar,calendar:a1,weather,fact:3,funFacts'.split(',');
  expect(topicLabels(topics)).toEqual(['Songs', 'Calendar', 'Weather', 'Fun fact']);
});
