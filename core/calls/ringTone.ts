/*
 * Computes the sound of a ringing telephone sample by sample and plays it through the player. The
 * encoded sound is made at the first ring and kept for later ones.
 */
import { sleep } from '@/core/flow';
import { player } from '@/core/player';
import { encodeWav } from '@/core/voice';

const ringRate = 22_050;
const ringSeconds = 1.05;
const bursts = [
  { from: 0, to: 0.36 },
  { from: 0.46, to: 0.82 },
];
const knockAt = 0.95;
const longestRingMs = 1400;

/** A telephone that rings twice, shortly, and is picked up. */
function ringTone(rate = ringRate): Float32Array {
  const wave = (hz: number, seconds: number) => Math.sin(2 * Math.PI * hz * seconds);
  return Float32Array.from({ length: Math.round(rate * ringSeconds) }, (_, at) => {
    const t = at / rate;
    const burst = bursts.find(({ from, to }) => t >= from && t < to);
    if (burst) {
      // Rises over 20 ms and falls over 40 ms, since a hard edge would click.
      const level = Math.min(1, (t - burst.from) / 0.02, (burst.to - t) / 0.04);
      return level * 0.16 * (wave(440, t) + wave(480, t));
    }
    const since = t - knockAt;
    return since < 0 ? 0 : Math.exp(-90 * since) * 0.35 * wave(180, since);
  });
}

let recording: Blob | undefined;

/** Resolves when it has rung, or when the signal ends it. */
export async function playRing(signal: AbortSignal): Promise<void> {
  // A signal that has already aborted fires no event, so the listener below would never run.
  if (signal.aborted) return;
  recording ??= encodeWav(ringTone(), ringRate);
  const stop = () => player.stopVoice();
  signal.addEventListener('abort', stop, { once: true });
  const rung = player.playSting(recording).catch(() => {});
  await Promise.race([rung, sleep(longestRingMs, signal)]);
  // Otherwise a later abort of the same signal would silence whatever voice is playing by then.
  signal.removeEventListener('abort', stop);
}
