/*
 * Packs float samples into a WAV blob: a 44-byte header, then each sample as a little-endian
 * 16-bit integer.
 */
import { clamp } from '@/core/text';

const headerBytes = 44;

/** One channel of 16 bits. */
export function encodeWav(samples: Float32Array, rate: number): Blob {
  const view = new DataView(new ArrayBuffer(headerBytes + samples.length * 2));
  const text = (at: number, chars: string) => {
    for (const [i, char] of [...chars].entries()) view.setUint8(at + i, char.charCodeAt(0));
  };
  text(0, 'RIFF');
  // The size after these first 8 bytes: the other 36 of the header plus the samples.
  view.setUint32(4, 36 + samples.length * 2, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  text(36, 'data');
  view.setUint32(40, samples.length * 2, true);
  for (const [i, sample] of samples.entries()) {
    const level = clamp(sample, -1, 1);
    // The two sides differ by one, so -1 becomes -32768 and 1 becomes 32767 without wrapping.
    view.setInt16(headerBytes + i * 2, level * (level < 0 ? 32_768 : 32_767), true);
  }
  return new Blob([view.buffer], { type: 'audio/wav' });
}
