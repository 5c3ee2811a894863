/*
 * Checks `addTags` on a list that holds "Rock": duplicates in another case, blank pieces and the
 * limit.
 */
import { expect, test } from 'vitest';
import { addTags } from './tagInput';

test.each([
  ['rock, blues,', 12, ['jazz', 'Rock', 'blues']],
  ['rock, blues,', 2, ['jazz', 'Rock']],
  ['soul, Soul, ,', 12, ['jazz', 'Rock', 'soul']],
])('adding "%s" with room for %i', (text, max, tags) => {
  expect(addTags(['jazz', 'Rock'], text, max)).toEqual(tags);
});
