import { fnv1a } from '@/core/text';
import { encodeWav } from './wav';

const sampleRate = 44_100;
const chimeSeconds = 1.7;
const fadeSeconds = 0.25;
const attackSeconds = 0.006;
const peak = 0.5;
/** C5. */
const baseHz = 523.25;
/** Semitones above the base note that sound well together, whichever are picked. */
const intervals = [0, 2, 4, 7, 9, 12, 14, 16] as const;
/** Multiples of the note, and their phase: a bell's overtones are not quite in tune. */
const partials = [
  { height: 1, of: 1, by: 0 },
  { height: 0.28, of: 2, by: 0.3 },
  { height: 0.08, of: 3.01, by: 0 },
  { height: 0.05, of: 4.2, by: 0 },
];

interface Tone {
  /** When it starts, in seconds. */
  at: number;
  freq: number;
  decay: number;
  gain: number;
}

export function chimeTones(key: string): Tone[] {
  const hash = fnv1a(key);
  const semitones = (count: number) => 2 ** (count / 12);
  const base = baseHz * semitones((hash % 5) - 2);
  const tone = (at: number, interval: number, decay: number, gain: number): Tone => ({
    at,
    freq: base * semitones(intervals[interval] ?? 0),
    decay,
    gain,
  });
  return [
    tone(0, hash % 3, 0.9, 0.5),
    tone(0.17, 3 + ((hash >>> 3) % 2), 0.9, 0.48),
    tone(0.34, 5 + ((hash >>> 5) % 3), 1.3, 0.55),
  ];
}

function renderChime(tones: readonly Tone[]): Float32Array {
  const samples = new Float32Array(Math.round(chimeSeconds * sampleRate));
  for (const { at, freq, decay, gain } of tones) {
    const start = Math.round(at * sampleRate);
    for (let i = start; i < samples.length; i++) {
      const t = (i - start) / sampleRate;
      const level = Math.min(1, t / attackSeconds) * Math.exp(-t / (decay * 0.42));
      if (t > 0.05 && level < 0.0001) break;
      const turn = 2 * Math.PI * freq * t;
      let wave = 0;
      for (const { height, of, by } of partials) wave += height * Math.sin(of * turn + by);
      samples[i] = (samples[i] ?? 0) + wave * level * gain;
    }
  }
  let loudest = 0;
  for (const [i, sample] of samples.entries()) {
    const faded = sample * Math.min(1, (samples.length - i) / (fadeSeconds * sampleRate));
    samples[i] = faded;
    loudest = Math.max(loudest, Math.abs(faded));
  }
  return loudest ? samples.map((sample) => (sample * peak) / loudest) : samples;
}

const chimes = new Map<string, Blob>();

/** The station's own three notes, always the same ones: `key` is its id, a colon and its frequency. */
export function stationChime(key: string): Blob {
  const chime = chimes.get(key) ?? encodeWav(renderChime(chimeTones(key)), sampleRate);
  chimes.set(key, chime);
  return chime;
}
