/*
 * Works out how many milliseconds a host's voice clip plays. A device clip is estimated from its
 * word count; for others a few kilobytes of the blob are sliced out and read as WAV or MP3, and
 * the same estimate steps in when that gives no length.
 */
import { id3Bytes, mp3FrameLength } from '@/core/music';
import { clamp } from '@/core/text';
import type { Clip } from '@/core/voice';

const wordsPerSecond = 2.6;

export function estimateSpeechMs(text: string, speed?: number): number {
  const words = text.match(/\S+/g)?.length ?? 0;
  const rate = clamp(speed || 1, 0.5, 2);
  // The fixed 250 ms count even for an empty text: 26 words take 10,250 ms at speed 1 and 5,250 ms
  // at speed 2.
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
    // RIFF pads chunks to an even length: a size of 5 moves on by 8 + 5 + 1 = 14 bytes, or the
    // next chunk name would be read one byte off.
    at += 8 + size + (size % 2);
  }
  return Math.round((bytes / bytesPerSecond) * 1000);
}

/** How long a voice clip plays, read from the head of a WAV or MP3 file. */
export async function clipDurationMs(blob: Blob): Promise<number | undefined> {
  const read = async (from: number, length: number) =>
    new DataView(await blob.slice(from, from + length).arrayBuffer());
  // A read past the end of a cut-off header throws, and that too ends as undefined.
  try {
    const head = await read(0, headBytes);
    if (head.byteLength < 12) return undefined;
    if (ascii(head, 0, 4) === 'RIFF' && ascii(head, 8, 4) === 'WAVE') return wavMs(head, blob.size);
    const tagBytes = id3Bytes(head);
    return mp3FrameLength(await read(tagBytes, frameBytes), blob.size - tagBytes);
  } catch {
    return undefined;
  }
}

export async function clipLengthMs(clip: Clip, text: string, speed?: number): Promise<number> {
  if (clip.kind === 'device') return estimateSpeechMs(text, clip.rate || speed);
  return (await clipDurationMs(clip.blob)) ?? estimateSpeechMs(text, speed);
}
