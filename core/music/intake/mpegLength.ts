/** What the tag reader found in the file's head. */
interface HeadFacts {
  container?: string;
  /** Bits per second. */
  bitrate?: number;
}

interface Frame {
  at: number;
  sampleRate: number;
  samples: number;
  /** Bits per second; 0 for other layers than that of MP3. */
  bitrate: number;
  /** Where the encoder may have left the number of frames. */
  infoAt: number;
}

const searchedBytes = 65_536;
/** MPEG-1; MPEG-2 halves them, MPEG-2.5 quarters them. */
const sampleRates = [44_100, 48_000, 32_000];
/** Kilobits per second of Layer III, of MPEG-1 and of the later ones. */
const bitrates = {
  first: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  later: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
};

/** The length of an MP3 whose head alone was read; nothing when the head does not tell. */
export function mpegLength(
  bytes: Uint8Array,
  { container = '', bitrate = 0 }: HeadFacts,
  fileSize: number,
): number | undefined {
  if (!/mpeg/i.test(container) || fileSize <= bytes.length) return undefined;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const frame = firstFrame(view, id3Bytes(view));
  return frame && lengthFrom(view, { ...frame, bitrate }, fileSize);
}

/** The length of MP3 audio from its first frame on; nothing when there is none. */
export function mp3FrameLength(view: DataView, audioBytes: number): number | undefined {
  const frame = view.byteLength >= 4 ? readFrame(view.getUint32(0), 0) : undefined;
  return frame && lengthFrom(view, frame, audioBytes);
}

/** With a variable bitrate only the count of frames tells the length. */
function lengthFrom(view: DataView, frame: Frame, fileSize: number): number | undefined {
  const { at, bitrate, samples, sampleRate } = frame;
  const frames = frameCount(view, frame);
  if (frames > 0) return Math.round((frames * samples * 1000) / sampleRate);
  return bitrate > 0 ? Math.round(((fileSize - at) * 8 * 1000) / bitrate) : undefined;
}

const textAt = (view: DataView, at: number, length: number): string =>
  at + length > view.byteLength
    ? ''
    : String.fromCharCode(...new Uint8Array(view.buffer, view.byteOffset + at, length));

/** The bytes of the ID3v2 tag in front of the sound. Its size is written in bytes of seven bits. */
export function id3Bytes(view: DataView): number {
  if (view.byteLength < 10 || textAt(view, 0, 3) !== 'ID3') return 0;
  const size = [6, 7, 8, 9].reduce((sum, at) => sum * 128 + (view.getUint8(at) & 0x7f), 0);
  const footer = view.getUint8(5) & 0x10 ? 10 : 0;
  return 10 + size + footer;
}

function firstFrame(view: DataView, from: number): Frame | undefined {
  const end = Math.min(from + searchedBytes, view.byteLength - 3);
  for (let at = from; at < end; at++) {
    const frame = view.getUint8(at) === 0xff ? readFrame(view.getUint32(at), at) : undefined;
    if (frame) return frame;
  }
  return undefined;
}

/** Eleven set bits, then version, layer, bitrate, sample rate and channels. */
function readFrame(header: number, at: number): Frame | undefined {
  const bits = (shift: number, count: number) => (header >>> shift) & ((1 << count) - 1);
  const version = bits(19, 2);
  const layer = 4 - bits(17, 2);
  const bitrate = bits(12, 4);
  const rate = sampleRates[bits(10, 2)];
  const isFrame =
    bits(21, 11) === 0x7ff && version !== 1 && layer !== 4 && bitrate > 0 && bitrate < 15;
  if (!isFrame || !rate) return undefined;

  const isMpeg1 = version === 3;
  const isMono = bits(6, 2) === 3;
  const sideBytes = isMpeg1 ? (isMono ? 17 : 32) : isMono ? 9 : 17;
  return {
    at,
    sampleRate: rate / (isMpeg1 ? 1 : version === 2 ? 2 : 4),
    bitrate: layer === 3 ? (bitrates[isMpeg1 ? 'first' : 'later'][bitrate] ?? 0) * 1000 : 0,
    samples: layer === 1 ? 384 : layer === 3 && !isMpeg1 ? 576 : 1152,
    infoAt: at + 4 + sideBytes,
  };
}

function frameCount(view: DataView, { at, infoAt }: Frame): number {
  const number = (offset: number) => (offset + 4 <= view.byteLength ? view.getUint32(offset) : 0);
  if (/^(Xing|Info)$/.test(textAt(view, infoAt, 4)) && number(infoAt + 4) & 1)
    return number(infoAt + 8);
  return textAt(view, at + 36, 4) === 'VBRI' ? number(at + 36 + 14) : 0;
}
