/*
 * Pins the wording at the edges where rounding moves a value into the next unit.
 */
import { expect, test } from 'vitest';
import { formatBytes, timeAgo } from './format';

/**
 * Built in local time, as `timeAgo` prints the local date: 23 h 40 min before noon on March 6
 * rounds to 24 h and falls on March 5.
 */
const now = new Date(2024, 2, 6, 12).getTime();

test.each([
  [44, 'just now'],
  [-60, 'just now'],
  [44.6, '1 min ago'],
  [59 * 60 + 40, '1 h ago'],
  [23 * 3600 + 40 * 60, 'Mar 5'],
])('%d s back is %s', (seconds, text) => {
  expect(timeAgo(now - seconds * 1000, now)).toBe(text);
});

test.each([
  [Number.NaN, '0 MB'],
  [1, '1 KB'],
  [5_242_880, '5.0 MB'],
  [10_485_760, '10 MB'],
  [1024 ** 3, '1.0 GB'],
])('%d bytes are %s', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});
