import { clamp } from '@/core/text';

/** What speech models are made for. */
export const speechRate = 16_000;

export function resampleTo16k(samples: Float32Array, rate: number): Float32Array {
  if (rate === speechRate || samples.length === 0) return samples;
  const ratio = rate / speechRate;
  const result = new Float32Array(Math.max(1, Math.floor(samples.length / ratio)));
  const sampleAt = ratio > 1 ? average : between;
  for (let k = 0; k < result.length; k++) result[k] = sampleAt(samples, k * ratio, ratio);
  return result;
}

/** Leaving samples out instead would turn what is too high for the new rate into noise. */
function average(samples: Float32Array, at: number, ratio: number): number {
  const from = Math.floor(at);
  const to = clamp(Math.floor(at + ratio), from + 1, samples.length);
  let sum = 0;
  for (let i = from; i < to; i++) sum += samples[i] ?? 0;
  return sum / (to - from);
}

function between(samples: Float32Array, at: number): number {
  const from = Math.floor(at);
  const before = samples[from] ?? 0;
  const after = samples[from + 1] ?? before;
  return before + (after - before) * (at - from);
}
