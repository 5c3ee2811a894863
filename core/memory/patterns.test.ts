/*
 * Feeds small made-up journals to `listeningPatterns` and compares the habits found, each written
 * as its text followed by count and days. Most cases sit close to a threshold, so a changed share
 * or minimum shows up here.
 */
import { expect, test } from 'vitest';
import type { JournalEntry } from '@/core/db';
import { dayKey } from '@/core/text';
import { listeningPatterns } from './patterns';

/** March 1, 2026 is a Sunday. */
const entry = (
  kind: JournalEntry['kind'],
  day: number,
  hour: number,
  fields: Partial<JournalEntry> = {},
): JournalEntry => {
  // The day key is derived from the time, as the habits need both: the hour for the part of day,
  // the key for counting separate days.
  const at = new Date(2026, 2, day, hour).getTime();
  return { id: '', kind, at, day: dayKey(at), text: '', ...fields };
};
const found = (entries: JournalEntry[]) =>
  listeningPatterns(entries).map(
    ({ text, evidence: { count, days } }) => `${text} ${count}/${days}`,
  );

test('a segment skipped again and again is a habit', () => {
  const news = { segments: ['news'] };
  const skipped = [
    entry('breakSkipped', 2, 9, news),
    entry('breakSkipped', 2, 11, news),
    entry('breakSkipped', 3, 10, news),
  ];
  const covered = [entry('covered', 3, 9, news)];
  // Three skips against one airing are 3 / 4 = 0.75, above the 0.6 needed. With three airings it
  // is 3 / 6 = 0.5, and the habit is gone.
  expect(found([...skipped, ...covered])).toEqual(['Skips the news in the late morning 3/2']);
  expect(found([...skipped, ...covered, ...covered, ...covered])).toEqual([]);
  // The same three skips on a single day are not yet a habit.
  expect(found(skipped.map((skip) => ({ ...skip, day: '2026-03-02' })))).toEqual([]);
});

test('an artist both skipped and liked is neither', () => {
  const ana = { artist: 'Ana' };
  const skips = [2, 3, 4].map((day) => entry('skipped', day, 9, ana));
  // A request counts as a like, and "ANA" is the same artist as "Ana". Three against three is a
  // tie, which neither side wins.
  const likes = [2, 3, 4].map((day) => entry('requested', day, 9, { artist: 'ANA' }));
  expect(found(skips)).toEqual(['Often skips songs by Ana 3/3']);
  expect(found([...skips, ...likes])).toEqual([]);
});

test('a genre may have its day', () => {
  const jazz = (day: number, hour: number) => entry('liked', day, hour, { genre: 'Jazz' });
  const sundays = [jazz(1, 9), jazz(1, 10), jazz(8, 9), jazz(8, 10)];
  // Four of five likes fall on a Sunday: 0.8, over the 0.75 needed. The evidence then counts the
  // Sundays alone.
  expect(found([...sundays, jazz(3, 9)])).toEqual(['Likes Jazz on Sundays 4/2']);
  // Four of six is about 0.67, so the weekday goes and all six likes count.
  expect(found([...sundays, jazz(3, 9), jazz(4, 9)])).toEqual(['Likes Jazz 6/4']);
});

test('the usual time and station', () => {
  const listen = (day: number, hour: number, name: string) =>
    entry('listened', day, hour, {
      stationId: name,
      text: `Listened to ${name} around ${hour} PM`,
    });
  // The station's name contains " around " itself, to check that it is not cut short there.
  const days = [2, 3, 4].map((day) => listen(day, 19, 'All around jazz'));
  expect(found(days)).toEqual(['Usually listens to All around jazz in the evening 3/3']);
  // Now the station has three of five listens, 0.6, too few to be named. The evening still has its
  // three days.
  expect(found([...days, listen(4, 18, 'News'), listen(4, 20, 'News')])).toEqual([
    'Usually listens in the evening 3/3',
  ]);
});
