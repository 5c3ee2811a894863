/*
 * Checks how one lookup is worded, and that doubles collapse into one row.
 */
import { expect, test } from 'vitest';
import { aboutLookup, distinctLookups } from './lookupTexts';

/**
 * A fixed clock, passed to `aboutLookup`, keeps "5 min ago" true whenever the tests run.
 */
const now = Date.UTC(2026, 0, 5, 12);
const lookup = { tool: 'weather', what: 'Weather', ok: true, ms: 1, at: now - 5 * 60_000 };

// The fifth row is cut off before its closing bracket: the title must still lose the failure note.
test.each([
  [
    { host: 'Maya', purpose: 'call-in' },
    'Weather',
    undefined,
    'Maya, answering your call-in · 5 min ago',
  ],
  [{}, 'Weather', undefined, '5 min ago'],
  [{ purpose: 'research' }, 'Weather', undefined, 'Getting ready for your day · 5 min ago'],
  [{ ok: false, what: 'weather (did not work: timeout)' }, 'Weather', 'timeout', '5 min ago'],
  [{ ok: false, what: 'Weather (did not work' }, 'Weather', undefined, '5 min ago'],
  [{ ok: false, what: 'my list (daily limit)' }, 'My list (daily limit)', undefined, '5 min ago'],
])('tells %o', (given, title, reason, sub) => {
  const about = aboutLookup({ ...lookup, ...given }, now);
  // The age is built with non-breaking spaces, which would fail against the plain ones above.
  expect({ ...about, sub: about.sub.replaceAll('\u00a0', ' ') }).toEqual({ title, reason, sub });
});

// The two that differ by 200 ms round to the same second. The newer one is met first and stays.
test('shows a lookup once that the account and the device have kept', () => {
  const at = now - 10_000;
  const other = { ...lookup, at: at + 5_000 };
  expect(distinctLookups([{ ...lookup, at }, other, { ...lookup, at: at + 200 }])).toEqual([
    other,
    { ...lookup, at: at + 200 },
  ]);
});
