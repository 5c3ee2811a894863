import { expect, it } from 'vitest';
import { mergeMembers } from './members';

it.each([
  // known last, here, there, merged
  ['abc', 'abcd', 'abce', 'abced'],
  ['abc', 'ac', 'abcd', 'acd'],
  ['abc', 'abc', 'ac', 'ac'],
  // A new order here, a new song there.
  ['abc', 'cba', 'abxc', 'cbxa'],
  // A new order there, a new song here.
  ['abc', 'abxc', 'cba', 'cbxa'],
  ['abc', 'cba', 'bac', 'bac'],
  ['abc', 'xabc', 'yabc', 'yxabc'],
  [undefined, 'xay', 'ab', 'xayb'],
  ['', 'ab', '', 'ab'],
])('%s: here %s, there %s', (last, local, incoming, merged) => {
  const letters = (text: string) => [...text];
  const found = mergeMembers(
    last === undefined ? last : letters(last),
    letters(local),
    letters(incoming),
  );
  expect(found.join('')).toBe(merged);
});
