/*
 * Runs the journal's writers against the database and reads back what was stored. Both tables are
 * emptied before each test, because entries and saved switches would otherwise carry over into the
 * next one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { db, saveSettings, type Track } from '@/core/db';
import {
  journalBreakEntry,
  journalGotIt,
  journalHeadsUp,
  journalLiked,
  journalSaid,
  journalSkipped,
  recentJournal,
} from './journal';

const song = { id: 't1', title: 'Blue', artist: 'Ana', genre: 'Jazz' } as Track;

beforeEach(async () => {
  await Promise.all([db.journal.clear(), db.settings.clear()]);
});

/**
 * Sorted by name, so that entries written in the same millisecond can't change the result.
 */
const kinds = async () => (await recentJournal()).map(({ kind }) => kind).sort();

test('the listener decides what the journal learns from', async () => {
  const writeAll = async () => {
    await journalSaid('hello there');
    await journalLiked(song);
    await journalHeadsUp('A meeting starts');
    await journalGotIt('ok');
  };
  // Only one switch is saved here; the absent fromWords counts as on. That is why the heads-up
  // survives while the like and the "got it" don't.
  await saveSettings({ connections: { memory: { fromListening: false } } });
  await writeAll();
  expect(await kinds()).toEqual(['headsup', 'said']);
  await db.journal.clear();
  await saveSettings({ connections: { memory: { fromListening: false, fromWords: false } } });
  await writeAll();
  expect(await kinds()).toEqual([]);
});

test('a song liked twice a day is one entry', async () => {
  const monday = new Date(2026, 2, 2, 9).getTime();
  await journalLiked(song, monday);
  // An hour later is the same day and so the same id, and the second put overwrites the first. The
  // third like falls on March 3 and makes the second entry.
  await journalLiked(song, monday + 3_600_000);
  await journalLiked(song, monday + 86_400_000);
  expect(await db.journal.toArray()).toMatchObject([
    { text: 'Blue by Ana', day: '2026-03-02' },
    { artist: 'Ana', genre: 'Jazz', day: '2026-03-03' },
  ]);
});

// A known length of 240,000 ms puts the limit at 80,000; a length of 0 puts it at 60,000. The
// limit itself no longer counts as unwelcome.
test.each([
  [60_000, 240_000, true],
  [90_000, 240_000, false],
  [59_000, 0, true],
  [60_000, 0, false],
])('a song left at %i of %i was unwelcome: %s', async (position, duration, noted) => {
  expect(!!(await journalSkipped(song, position, duration))).toBe(noted);
});

test('a break is noted by its segments', async () => {
  await journalBreakEntry(['songs', 'time', 'songs'], '', true, 's1');
  // Neither skipped nor given a text, this break leaves no entry.
  await journalBreakEntry(['news'], '', false, 's1');
  expect(await recentJournal()).toMatchObject([
    { text: 'Skipped the hosts (songs)', segments: ['songs'], stationId: 's1' },
  ]);
});

test('a diary that cannot be written stops nothing', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(db.journal, 'put').mockRejectedValueOnce(new Error('full'));
  expect(await journalSaid('hello')).toBeUndefined();
  expect(warn.mock.calls[0]?.[0]).toBe('[tembrel] journal');
});

test('entries go after two weeks', async () => {
  // The time of the last pruning lives in the module, and earlier tests have already set it. A
  // fresh import starts at 0, so the first write prunes at once.
  vi.resetModules();
  const { writeJournal } = await import('./journal');
  const { db } = await import('@/core/db');
  const day = 86_400_000;
  await db.journal.bulkPut(
    [13, 15].map((age) => ({
      id: `j${age}`,
      at: Date.now() - age * day,
      day: '',
      kind: 'said',
      text: '',
    })),
  );
  await writeJournal('said', 'x'.repeat(300));
  const left = await db.journal.orderBy('at').toArray();
  expect(left).toMatchObject([{ id: 'j13' }, { text: 'x'.repeat(240) }]);
});
