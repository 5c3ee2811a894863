/*
 * Checks that songs get usable tags even from files that have none, and that the head of an MP3
 * tells its length. The first two tests run the whole tag readers, while the last lays out headers
 * byte by byte and calls `mpegLength` directly.
 */
import { expect, it, vi } from 'vitest';
import { flac, mp3 } from '@/bench/songs';
import { mpegLength } from './mpegLength';
import { readTagsFromBytes, readTagsFromFile } from './tags';

const readFile = (name: string, bytes: Uint8Array) =>
  readTagsFromFile(new File([bytes as BlobPart], name));

it('names a song after its file where it has no tags, and never fails', async () => {
  // The reader's failures are caught and logged, and the log is kept quiet here.
  vi.spyOn(console, 'warn').mockReturnValue();
  const unknown = { artist: 'Unknown artist', album: 'Unknown album' };
  expect(await readFile('03 - Low_Tide.flac', flac())).toMatchObject({
    title: 'Low Tide',
    ...unknown,
    durationMs: 500,
  });
  // A length of 0 means that none was found and is let through. Only an undefined one would make
  // the reader throw.
  expect(await readFile('notes.mp3', Buffer.from('no music'))).toMatchObject({
    title: 'notes',
    ...unknown,
    durationMs: 0,
  });
  expect(
    await readFile('a.mp3', mp3({ title: ' A ', albumArtist: 'Vale', cover: Uint8Array.of(1, 2) })),
  ).toMatchObject({
    title: 'A',
    artist: 'Vale',
    picture: { mime: 'image/png', data: Uint8Array.of(1, 2) },
  });
});

it('finds the length of an MP3 from its first bytes', async () => {
  const song = mp3({ title: 'Long' }, 40);
  const file = { name: 'long.mp3', mime: 'audio/mpeg', size: song.length };
  const { durationMs, title } = await readTagsFromBytes(song.subarray(0, 20_000), file, '');
  expect(title).toBe('Long');
  // Rounded to tens of seconds, so anything from 35 to just under 45 seconds passes.
  expect(Math.round(durationMs / 10_000)).toBe(4);
});

/**
 * Lays the parts over 400 zero bytes, each at its own offset. Text becomes one byte per character.
 */
const head = (header: number[], more: [at: number, bytes: string | number[]][] = []) => {
  const bytes = Buffer.alloc(400);
  for (const [at, part] of [[0, header], ...more] as const)
    Buffer.from(part as string, 'latin1').copy(bytes, at);
  return bytes;
};
/** MPEG-1 layer III, 128 kbit/s, 44.1 kHz, stereo. */
const frame = [0xff, 0xfb, 0x90, 0x00];
/**
 * 0x2710 is 10,000. At 1152 samples each and 44,100 samples per second that many frames last
 * 261,224 ms.
 */
const frames10000 = [0, 0, 0x27, 0x10];

it.each([
  [
    'an Xing header',
    head(frame, [
      [36, 'Xing'],
      [40, [0, 0, 0, 1, ...frames10000]],
    ]),
    261_224,
  ],
  [
    'a VBRI header',
    head(frame, [
      [36, 'VBRI'],
      [50, frames10000],
    ]),
    261_224,
  ],
  [
    'an Xing header without a count',
    head(frame, [
      [36, 'Xing'],
      [40, [0, 0, 0, 2, ...frames10000]],
    ]),
    240_000,
  ],
  [
    'half the samples of MPEG-2, mono',
    head(
      [0xff, 0xf3, 0x90, 0xc0],
      [
        [13, 'Info'],
        [17, [0, 0, 0, 1, ...frames10000]],
      ],
    ),
    261_224,
  ],
  [
    'the bitrate, behind bytes that look like a frame',
    head([0xff, 0xff, 0xff], [[3, frame]]),
    239_999.8,
  ],
  [
    'nothing: the tag is longer than what was read',
    head([...Buffer.from('ID3'), 3, 0, 0, 0, 0, 9, 9]),
    undefined,
  ],
])('from %s', (_, bytes, expected) => {
  // By bitrate alone 3,840,000 bytes last 240,000 ms, so the result shows whether the count of
  // frames was used.
  const length = mpegLength(bytes, { container: 'MPEG', bitrate: 128_000 }, 3_840_000);
  expect(length).toBe(expected && Math.round(expected));
});
