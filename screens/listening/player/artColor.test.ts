/*
 * Feeds small covers, written as hex pixels, to dominantColour and compares the CSS colour it
 * returns.
 */
import { expect, test } from 'vitest';
import { dominantColour } from './artColor';

// In the last row each grey weighs 0.15 and the red 3.15, so red comes to (2 × 128 × 0.15 + 200 ×
// 3.15) / 3.45, about 194.
test.each([
  ['black and white', ['#000000', '#ffffff', '#0a0a0a'], undefined],
  ['a grey, made bright enough', ['#404040'], 'rgb(90 90 90)'],
  ['a light grey, made dark enough', ['#e0e0e0'], 'rgb(200 200 200)'],
  ['one colour among black', ['#000000', '#6432c8'], 'rgb(100 50 200)'],
  ['a colour over much grey', ['#808080', '#808080', '#c80000'], 'rgb(194 11 11)'],
])('a cover of %s', (_, pixels, colour) => {
  // Turns '#6432c8' into 100, 50, 200 and adds 255 for alpha, since dominantColour steps through
  // four values per pixel.
  const data = pixels.flatMap((hex) => [...Buffer.from(hex.slice(1), 'hex'), 255]);
  expect(dominantColour(data)).toBe(colour);
});
