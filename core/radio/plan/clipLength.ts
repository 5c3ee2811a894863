import { clamp } from '@/core/text';
import type { Clip } from '@/core/voice';

const wordsPerSecond = 2.6;

export function estimateSpeechMs(text: string, speed?: number): number {
  const words = text.match(/\S+/g)?.length ?? 0;
  const rate = clamp(speed || 1, 0.5, 2);
  return Math.round((words / wordsPerSecond / rate) * 1000 + 250);
}

const headBytes = 8192;
const frameBytes = 4096;

const ascii = (view: DataView, at: number, length: number) =>
  Array.from({ length: Math.min(length, view.byteLength - at) }, (_, i) =>
    String.fromCharCode(view.getUint8(at + i)),
  ).join('');

function wavMs(view: DataView, fileSize: number): number | undefined {
  const bytesPerSecond = view.getUint32(28, true);
  if (!bytesPerSecond) return undefined;
  let bytes = fileSize - 44;
  for (let at = 12; at + 8 <= view.byteLength; ) {
    const size = view.getUint32(at + 4, true);
    if (ascii(view, at, 4) === 'data') {
      // A streamed file declares more than it holds.
      bytes = Math.min(size, fileSize - at - 8);
      break;
    }
    at += 8 + size + (size % 2);
  }
  return Math.round((bytes / bytesPerSecond) * 1000);
}

/** Kilobits per second by bitrate index, and hertz by rate index, of MPEG audio Layer III. */
const bitrates = {
  mpeg1: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  mpeg2: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
};
const sampleRates: Record<number, number[]> = {
  3: [44_100, 48_000, 32_000],
  2: [22_050, 24_000, 16_000],
  0: [11_025, 12_000, 8000],
};

function mp3Ms(frame: DataView, audioBytes: number): number | undefined {
  const isLayer3 =
    frame.getUint8(0) === 0xff &&
    (frame.getUint8(1) & 0xe0) === 0xe0 &&
    (frame.getUint8(1) & 6) === 2;
  if (!isLayer3) return undefined;
  const version = (frame.getUint8(1) >> 3) & 3;
  const mpeg1 = version === 3;
  const kilobits = bitrates[mpeg1 ? 'mpeg1' : 'mpeg2'][frame.getUint8(2) >> 4];
  const rate = sampleRates[version]?.[(frame.getUint8(2) >> 2) & 3];
  if (!kilobits || !rate) return undefined;

  // With a variable bitrate only the count of frames tells the length.
  const tag = /Xing|Info/.exec(ascii(frame, 0, 200))?.index;
  if (tag && tag + 12 <= frame.byteLength && frame.getUint8(tag + 7) & 1) {
    const frames = frame.getUint32(tag + 8);
    if (frames) return Math.round((frames * (mpeg1 ? 1152 : 576) * 1000) / rate);
  }
  return Math.round((audioBytes * 8) / kilobits);
}

/** How long a voice clip plays, read from the head of a WAV or MP3 file. */
export async function clipDurationMs(blob: Blob): Promise<number | undefined> {
  const read = async (from: number, length: number) =>
    new DataView(await blob.slice(from, from + length).arrayBuffer());
  try {
    const head = await read(0, headBytes);
    if (head.byteLength < 12) return undefined;
    if (ascii(head, 0, 4) === 'RIFF' && ascii(head, 8, 4) === 'WAVE') return wavMs(head, blob.size);
    const tagBytes =
      ascii(head, 0, 3) === 'ID3'
        ? [6, 7, 8, 9].reduce((size, at) => size * 128 + (head.getUint8(at) & 127), 0) + 10
        : 0;
    return mp3Ms(await read(tagBytes, frameBytes), blob.size - tagBytes);
  } catch {
    return undefined;
  }
}

export async function clipLengthMs(clip: Clip, text: string, speed?: number): Promise<number> {
  if (clip.kind === 'device') return estimateSpeechMs(text, clip.rate || speed);
  return (await clipDurationMs(clip.blob)) ?? estimateSpeechMs(text, speed);
}
