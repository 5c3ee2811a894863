/*
 * Checks the small text beside a memory and the content of both lists. The clock is fixed, and
 * each entry's time and day are derived from it by its age in hours.
 */
import { expect, test } from 'vitest';
import type { ShowMemoryEntry } from '@/core/radio';
import { dayKey } from '@/core/text';
import { memoriesOf, memoryDetails, memoryPartner } from './memoryTexts';

/**
 * Months count from 0, so this is 12 May at 20:00 local time. Entries a few hours old stay on that
 * day, and 24 hours back is the 11th.
 */
const now = new Date(2026, 4, 12, 20).getTime();
const hour = 3_600_000;
const entry = (more: Partial<ShowMemoryEntry>, hoursAgo = 1): ShowMemoryEntry => {
  const at = now - hoursAgo * hour;
  const said = { text: '', quote: '', speaker: 'm', name: 'Maya', audience: [], show: 's' };
  return { id: String(at), at, day: dayKey(at), kind: 'line', ...said, ...more };
};

// Partner text may be empty, which leaves the leading space. A promise or a detail names nobody,
// even with a name given.
test.each<[string, ShowMemoryEntry]>([
  [' → Jules 2026-05-12 · Open question', entry({ kind: 'question', toName: 'Jules' })],
  [' 2026-05-12 · Expired promise', entry({ kind: 'promise', toName: 'Maya' }, 5)],
  [' 2026-05-12 · Closed', entry({ kind: 'question', answeredBy: 'x' })],
  [
    ' with Jules 2026-05-12 · Shared occasion · 1 show day together',
    entry({ kind: 'occasion', partnerName: 'Jules', sharedDays: 1 }),
  ],
  [
    ' 2026-05-12 · Host detail · 3 show days together',
    entry({ kind: 'detail', partnerName: 'Jules', sharedDays: 3 }),
  ],
])('"%s"', (text, memory) => {
  expect(`${memoryPartner(memory)} ${memoryDetails(memory, now)}`).toBe(text);
});

test('yesterday’s lines are gone unless they last', () => {
  const old = entry({}, 24);
  const kept = entry({ kept: true }, 25);
  const detail = entry({ kind: 'detail' }, 1);
  const line = entry({}, 2);
  const all = [old, kept, line, detail];
  const today = dayKey(now);
  expect(memoriesOf('today', all, today)).toEqual([detail, line]);
  expect(memoriesOf('lasting', all, today)).toEqual([detail, kept]);
});
