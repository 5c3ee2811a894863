/** What a listener heard: mono samples on one timeline, silence included. */
export interface Sound {
  rate: number;
  samples: Float32Array;
}

const slice = ({ rate, samples }: Sound, from: number, to: number): Float32Array =>
  samples.subarray(Math.round(from * rate), Math.round(to * rate));

/** The loudness between two moments in seconds: 0 is silence, a full sine 0.707. */
export function level(sound: Sound, from = 0, to = Number.POSITIVE_INFINITY): number {
  const part = slice(sound, from, Math.min(to, duration(sound)));
  if (!part.length) return 0;
  return Math.sqrt(part.reduce((sum, v) => sum + v * v, 0) / part.length);
}

export const duration = ({ rate, samples }: Sound): number => samples.length / rate;

/** How loud one tone sounds between two moments, as the height of its sine (Goertzel's filter). */
export function tone(sound: Sound, hz: number, from: number, to: number): number {
  const part = slice(sound, from, to);
  if (!part.length) return 0;
  const turn = (2 * Math.PI * hz) / sound.rate;
  const twice = 2 * Math.cos(turn);
  let last = 0;
  let beforeLast = 0;
  for (const sample of part) {
    const now = sample + twice * last - beforeLast;
    beforeLast = last;
    last = now;
  }
  const power = last * last + beforeLast * beforeLast - twice * last * beforeLast;
  return (2 * Math.sqrt(Math.max(0, power))) / part.length;
}

/** The height of one tone over time, a value every `step` seconds. */
export function toneCurve(sound: Sound, hz: number, step = 0.05): number[] {
  const steps = Math.floor(duration(sound) / step);
  return Array.from({ length: steps }, (_, i) => tone(sound, hz, i * step, (i + 1) * step));
}

/**
 * How loud one tone usually is between two moments. Measured in pieces: where a busy computer drops
 * a moment of sound, only one of them is spoiled.
 */
export function usualTone(sound: Sound, hz: number, from: number, to: number): number {
  const step = 0.1;
  const heights = toneCurve(sound, hz, step).slice(Math.ceil(from / step), Math.floor(to / step));
  return heights.sort((a, b) => a - b)[Math.floor(heights.length / 2)] ?? 0;
}

/** Stretches quieter than `floor` that last at least `seconds`. */
export function silences(
  sound: Sound,
  seconds = 0.05,
  floor = 0.003,
): { from: number; to: number }[] {
  const step = 0.01;
  const found: { from: number; to: number }[] = [];
  let from: number | undefined;
  const end = duration(sound);
  for (let at = 0; at < end; at += step) {
    const quiet = level(sound, at, at + step) < floor;
    if (quiet) from ??= at;
    const last = at + step >= end;
    if (from !== undefined && (!quiet || last)) {
      const to = quiet ? end : at;
      if (to - from >= seconds) found.push({ from, to });
      from = undefined;
    }
  }
  return found;
}
