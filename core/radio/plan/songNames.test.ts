import { expect, test } from 'vitest';
import { song } from '../fixture';
import { hereIs } from './songNames';

test.each([
  ['Hello!', 'AC/DC', 'Hello by AC/DC.'],
  ['...And Then You Left', 'Little Feat', 'And Then You Left by Little Feat.'],
  ['Night Bus - Live at Home', 'Nia Oak feat. Dusk', 'Night Bus by Nia Oak.'],
  ['Live Wire (Where We Live) [2011 Remaster]', 'Dusk', 'Live Wire (Where We Live) by Dusk.'],
  ['?', '', '?'],
  ['Y.M.C.A.', 'M.I.A.', 'Y.M.C.A. by M.I.A.'],
])('"%s" by "%s" out loud', (title, artist, said) => {
  expect(hereIs(song(title, artist))).toBe(`Here's ${said}`);
});
