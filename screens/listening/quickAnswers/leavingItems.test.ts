/*
 * Checks how withLeaving merges an earlier list with the current one, keeping items that are on
 * their way out.
 */
import { expect, it } from 'vitest';
import { type LeavingItem, withLeaving } from './leavingItems';

const before = [...'abc'].map((key): LeavingItem<string> => ({ key, item: key, leaving: false }));

// Columns are the name, the current keys, the keys that have finished leaving, and the expected
// list with leaving items in brackets.
it.each([
  ['what leaves keeps its place', 'ac', '', 'a(b)c'],
  ['until it has left', 'ac', 'b', 'ac'],
  ['what is new stands where it belongs', 'axc', '', 'a(b)xc'],
  ['a new order is followed', 'cab', '', 'cab'],
  ['all may leave', '', 'a', '(b)(c)'],
])('%s', (_, now, gone, shown) => {
  const list = withLeaving(before, [...now], (key) => key, new Set(gone));
  expect(list.map(({ key, leaving }) => (leaving ? `(${key})` : key)).join('')).toBe(shown);
});
