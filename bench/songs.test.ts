/*
 * Reads the generated and the fixed song files back with music-metadata, so that their tags and
 * lengths are judged by a parser that shares no code with the builders.
 */
import { parseBuffer } from 'music-metadata';
import { expect, test } from 'vitest';
import { flac, mp3, taggedTone, wav } from './songs';

/**
 * Nobody decodes the picture here, it is only compared byte by byte, so eight bytes are enough.
 */
const cover = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10);
const tags = { title: 'Été', artist: 'Ada', album: 'One', albumArtist: 'Various', year: 2001 };
const more = { genre: 'Folk', trackNo: 4, discNo: 2, cover };

test.each([
  ['mp3', mp3({ ...tags, ...more }, 3), 3],
  ['wav', wav({ seconds: 2 }, { ...tags, ...more }), 2],
  ['flac', flac({ ...tags, ...more }), 0.5],
])('a %s file carries the tags it was made with', async (_, file, seconds) => {
  const { common, format } = await parseBuffer(file, undefined, { duration: true });
  expect(common).toMatchObject({
    title: 'Été',
    artist: 'Ada',
    album: 'One',
    albumartist: 'Various',
    year: 2001,
    genre: ['Folk'],
    track: { no: 4 },
    disk: { no: 2 },
  });
  expect(common.picture?.[0]?.data).toEqual(cover);
  // With 0 digits the length may be off by less than half a second: 3 accepts 2.6 but not 2.5.
  expect(format.duration).toBeCloseTo(seconds, 0);
});

test.each(['m4a', 'ogg', 'opus'] as const)('the %s fixture has its fixed tags', async (format) => {
  const { common } = await parseBuffer(taggedTone(format));
  expect(common).toMatchObject({ title: 'Tone', artist: 'Bench', track: { no: 3 }, year: 1999 });
});
