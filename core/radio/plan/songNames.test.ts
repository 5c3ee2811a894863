/*
 * Checks how song names are spoken, recognised in a text and taken out of it, through hereIs,
 * namesSong and withoutAnnouncement.
 */
import { expect, test } from 'vitest';
import { song } from '../fixture';
import { hereIs, namesSong, withoutAnnouncement } from './songNames';

// Rows hold title, artist and the words after "Here's". "M.I.A." brings its own point, so no
// second one follows. For "?" nothing would be left after stripping, so the title stays as it is,
// and the empty artist leaves out "by".
test.each([
  ['Hello!', 'AC/DC', 'Hello by AC/DC.'],
  ['...And Then You Left', 'Little Feat', 'And Then You Left by Little Feat.'],
  ['Night Bus - Live at Home', 'Nia Oak feat. Dusk', 'Night Bus by Nia Oak.'],
  ['Live Wire (Where We Live) [2011 Remaster]', 'Dusk', 'Live Wire (Where We Live) by Dusk.'],
  ['?', '', '?'],
  [
    'Symphony No. 5 in C minor, Op. 67: I. Allegro con brio',
    'Harbour Choir',
    'Symphony No. 5 in C minor by Harbour Choir.',
  ],
  ['Mission: Low Tide', 'Dusk', 'Mission: Low Tide by Dusk.'],
  ['Y.M.C.A.', 'M.I.A.', 'Y.M.C.A. by M.I.A.'],
  ['Here Comes the Sun - Remastered 2009', 'The Beatles', 'Here Comes the Sun by The Beatles.'],
  ['Nia Oak - Low Tide (Official Video) [HD]', 'Nia Oak', 'Low Tide by Nia Oak.'],
  ['03 - low tide [320kbps]', 'Various Artists', 'low tide.'],
  ['07_low_tide.mp3', 'Unknown artist', 'low tide.'],
  ['7 Rings', 'Lanterns, The', '7 Rings by The Lanterns.'],
  ['99 Problems | Official Lyric Video', 'DuskVEVO', '99 Problems by Dusk.'],
  ['1979', 'Dusk', '1979 by Dusk.'],
  ['Video Killed the Radio Star', 'Dusk', 'Video Killed the Radio Star by Dusk.'],
])('"%s" by "%s" out loud', (title, artist, said) => {
  expect(hereIs(song(title, artist))).toBe(`Here's ${said}`);
});

// The bare word "lovely" must not count as "Love". An empty title passes with any text, as there
// is no name to miss.
test.each([
  ['What a lovely morning.', 'Love', false],
  ['This is Love.', 'Love', true],
  ['Enough said: vale and rook!', 'Vale & Rook', true],
  ['Here comes Live Wire.', 'Live Wire (Where We Live)', true],
  ['Anything.', '', true],
])('"%s" announces "%s": %s', (text, title, expected) => {
  expect(namesSong(text, song(title))).toBe(expected);
});

// The second row mentions the song without announcing it. In the third, the announcement is the
// whole line, and removing it would leave nothing to say.
test.each([
  ['Ha! Coming up, Low Tide. But first the weather.', 'Ha! But first the weather.'],
  ['Low Tide was my first record.', 'Low Tide was my first record.'],
  ['Here’s Low Tide.', 'Here’s Low Tide.'],
])('before the last line, "%s" is "%s"', (text, rest) => {
  expect(withoutAnnouncement(text, song('Low Tide'))).toBe(rest);
});
