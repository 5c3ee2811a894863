/*
 * Builds small song files in memory, with tags chosen by the caller. `wav` computes its samples,
 * while `mp3` and `flac` put new tags around audio from fixture files. One table of tag names
 * feeds both the ID3 tag, used by `mp3` and `wav`, and the comments in `flac`. The formats differ
 * in byte order and in how they write sizes, and most of the helpers exist for that.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export interface SongTags {
  title?: string;
  artist?: string;
  album?: string;
  albumArtist?: string;
  genre?: string;
  year?: number;
  trackNo?: number;
  discNo?: number;
  /** A PNG to carry as the front cover. */
  cover?: Uint8Array;
}

export interface Tone {
  hz?: number;
  seconds?: number;
  /** The sine's height, up to 1. */
  loud?: number;
}

const fixture = (name: string): Buffer =>
  readFileSync(fileURLToPath(new URL(`./songs/${name}`, import.meta.url)));

const size32 = (value: number): Buffer => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
};

/**
 * `reverse` turns the buffer round in place, which is fine because `size32` has just made it.
 */
const littleSize32 = (value: number): Buffer => size32(value).reverse();

/**
 * Both users of the table drop only undefined values, so a 0 or an empty title is still written.
 */
const textTags = (tags: SongTags): [id3: string, vorbis: string, value: unknown][] => [
  ['TIT2', 'TITLE', tags.title],
  ['TPE1', 'ARTIST', tags.artist],
  ['TALB', 'ALBUM', tags.album],
  ['TPE2', 'ALBUMARTIST', tags.albumArtist],
  ['TCON', 'GENRE', tags.genre],
  ['TYER', 'DATE', tags.year],
  ['TRCK', 'TRACKNUMBER', tags.trackNo],
  ['TPOS', 'DISCNUMBER', tags.discNo],
];

function id3(tags: SongTags): Buffer {
  const frame = (id: string, ...parts: (string | Uint8Array)[]) => {
    const body = Buffer.concat(parts.map((part) => Buffer.from(part as Uint8Array)));
    // An ID3v2.3 frame is its name, a plain big-endian size that leaves out these ten header
    // bytes, two flag bytes and the body.
    return Buffer.concat([Buffer.from(id), size32(body.length), Buffer.alloc(2), body]);
  };
  const frames = textTags(tags)
    .filter(([, , value]) => value !== undefined)
    .map(([id, , value]) =>
      frame(id, Uint8Array.of(1, 0xff, 0xfe), Buffer.from(String(value), 'utf16le')),
    );
  // The text holds the encoding, the MIME type, picture type 3 for the front cover and an empty
  // description, each string closed by a zero.
  if (tags.cover) frames.push(frame('APIC', '\0image/png\0\x03\0', tags.cover));
  // Seven bits go into each size byte: a body of 300 bytes is written as 0, 0, 2, 44, since 2 ×
  // 128 + 44 = 300.
  const body = Buffer.concat(frames);
  // The tag's size leaves the highest bit of every byte empty.
  const size = [21, 14, 7, 0].map((shift) => (body.length >> shift) & 127);
  return Buffer.concat([Buffer.from('ID3\x03\0\0', 'latin1'), Buffer.from(size), body]);
}

/** A song of any length and pitch, so that a recording tells it from the next one. */
export function wav(tone: Tone = {}, tags: SongTags = {}): Buffer {
  const { hz = 440, seconds = 1, loud = 0.5 } = tone;
  const rate = 8000;
  const samples = Buffer.alloc(Math.round(seconds * rate) * 2);
  for (let i = 0; i < samples.length / 2; i++) {
    // A `loud` above 1 can push a peak past 16 bits, where `writeInt16LE` throws.
    samples.writeInt16LE(
      Math.round(Math.sin((2 * Math.PI * hz * i) / rate) * loud * 32_767),
      i * 2,
    );
  }
  // RIFF chunks start at even offsets. A body of 5 bytes gets one byte of padding, but its size
  // still says 5.
  const chunk = (name: string, body: Buffer) =>
    Buffer.concat([
      Buffer.from(name),
      littleSize32(body.length),
      body,
      Buffer.alloc(body.length % 2),
    ]);
  // Plain PCM, one channel, 8000 samples and 16,000 bytes a second, 2 bytes for each sample, 16
  // bits.
  const format = Buffer.alloc(16);
  format.writeUInt16LE(1, 0);
  format.writeUInt16LE(1, 2);
  format.writeUInt32LE(rate, 4);
  format.writeUInt32LE(rate * 2, 8);
  format.writeUInt16LE(2, 12);
  format.writeUInt16LE(16, 14);
  const tagged = Object.keys(tags).length ? [chunk('id3 ', id3(tags))] : [];
  const parts = [Buffer.from('WAVE'), chunk('fmt ', format), chunk('data', samples), ...tagged];
  return chunk('RIFF', Buffer.concat(parts));
}

/** Whole seconds of a 440 Hz tone with an ID3v2.3 tag in front. */
export function mp3(tags: SongTags = {}, seconds = 1): Buffer {
  // MP3 frames can simply follow one another, so repeating the fixture makes the song longer. A
  // fraction of a second makes `Array` throw.
  return Buffer.concat([id3(tags), ...Array<Buffer>(seconds).fill(fixture('tone.mp3'))]);
}

/** Half a second of a 440 Hz tone. */
export function flac(tags: SongTags = {}): Buffer {
  const tone = fixture('tone.flac');
  // Past the 4-byte marker and a 4-byte block header lie the 34 bytes of STREAMINFO, which FLAC
  // demands as the first block.
  const streamInfo = tone.subarray(8, 42);
  let audio = 4;
  // Hops from one metadata block to the next by its 3-byte length: from 4, the first hop leads to
  // 4 + 4 + 34 = 42. It also steps over the last block, so `audio` ends at the first frame.
  for (let last = false; !last; audio += 4 + tone.readUIntBE(audio + 1, 3)) {
    last = tone.readUInt8(audio) > 127;
  }
  const text = (value: string) => {
    const bytes = Buffer.from(value);
    return Buffer.concat([littleSize32(bytes.length), bytes]);
  };
  const comments = textTags(tags)
    .filter(([, , value]) => value !== undefined)
    .map(([, name, value]) => text(`${name}=${value}`));
  const blocks: [type: number, body: Buffer][] = [
    [0, streamInfo],
    [4, Buffer.concat([text('Tembrel bench'), littleSize32(comments.length), ...comments])],
  ];
  if (tags.cover) {
    const mime = Buffer.from('image/png');
    // The 20 empty bytes are five numbers left at zero: description length, width, height, colour
    // depth and palette size.
    const picture = [size32(3), size32(mime.length), mime, Buffer.alloc(20)];
    blocks.push([6, Buffer.concat([...picture, size32(tags.cover.length), tags.cover])]);
  }
  const written = blocks.map(([type, body], at) => {
    const head = size32(body.length);
    // The type replaces the top byte of the length, which is zero for bodies under 16 MiB. The
    // last block adds 128: a closing cover has 134, closing comments 132.
    head.writeUInt8(type + (at === blocks.length - 1 ? 128 : 0));
    return Buffer.concat([head, body]);
  });
  return Buffer.concat([Buffer.from('fLaC'), ...written, tone.subarray(audio)]);
}

/**
 * A second of 440 Hz in a format whose tags stand fixed in the file: "Tone" by "Bench" on
 * "Fixtures", track 3, of 1999, genre "Test".
 */
export const taggedTone = (format: 'm4a' | 'ogg' | 'opus'): Buffer => fixture(`tone.${format}`);
