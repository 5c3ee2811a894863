/*
 * Checks which rows are drawn, given those drawn before, those in sight and the length of the
 * list. Each pair is a first row and an end that is not included.
 */
import { expect, test } from 'vitest';
import { rowsInReach } from './rowsInReach';

// In "rows far above go", 150 to 166 in sight asks for 110 to 210. Joined with 0 to 200 that makes
// 210 rows, over the limit of 200, so the first ten go.
test.each([
  ['a short way down draws nothing new', [0, 120], [10, 26], 5000, [0, 120]],
  ['near the last drawn row more follow', [0, 120], [95, 111], 5000, [0, 160]],
  ['the end is drawn whole', [0, 120], [100, 116], 121, [0, 121]],
  ['rows far above go', [0, 200], [150, 166], 5000, [10, 210]],
  ['rows far below go', [300, 500], [320, 336], 5000, [280, 480]],
  ['a leap leaves everything behind', [0, 120], [3000, 3016], 5000, [2994, 3022]],
  ['a list that lost its end shows what is left', [400, 600], [80, 96], 100, [74, 100]],
] as const)('%s', (_, drawn, inSight, count, expected) => {
  expect(rowsInReach(drawn, inSight, count)).toEqual(expected);
});
