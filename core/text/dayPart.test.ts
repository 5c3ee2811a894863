/*
 * Pins fitsTimeOfDay from both sides: coffee is refused at night and the moon in the morning,
 * while each passes in its own hours.
 */
import { expect, test } from 'vitest';
import { fitsTimeOfDay } from './dayPart';

test('a line that speaks of another time of day does not fit', () => {
  expect(fitsTimeOfDay('Grab a coffee', 'night')).toBe(false);
  expect(fitsTimeOfDay('What a moon', 'morning')).toBe(false);
  expect(fitsTimeOfDay('Grab a coffee', 'early-morning')).toBe(true);
  expect(fitsTimeOfDay('What a moon', 'late-night')).toBe(true);
});
