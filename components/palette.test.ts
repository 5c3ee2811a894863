/*
 * Pins the initials and colours that stand in for a host's photo by calling the palette functions
 * directly.
 */
import { expect, test } from 'vitest';
import { avatarColors, avatarPalette, defaultAvatarColor, initials } from './palette';

test.each([
  ['ada lovelace', 'AL'],
  ['  maya ', 'M'],
  ['élodie de la mer', 'ÉD'],
  ['   ', '?'],
])('the initials of "%s" are %s', (name, letters) => {
  expect(initials(name)).toBe(letters);
});

test('a palette name, a hex colour and anything else give a pair', () => {
  expect(avatarColors('amber')).toEqual(['#ffe08a', '#f29b0c']);
  // The colour keeps 55% and white adds 45%: aa is 170, so 93.5 + 114.75 gives 208, or d0.
  expect(avatarColors('#abc')).toEqual(['#d0dae3', '#abc']);
  expect(avatarColors('teal')).toEqual(avatarPalette.slate);
});

// Stored hosts keep their look only while these stay as they are.
test.each([
  ['Maya', 'amber'],
  ['Maximiliane von Sternberg', 'graphite'],
  ['🎧 Jo', 'coral'],
])('the colour of "%s" is %s', (name, color) => {
  // "Maya" hashes to 2390972; its remainder by the ten names is 2, the place of amber.
  expect(defaultAvatarColor(name)).toBe(color);
});
