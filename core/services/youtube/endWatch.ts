/**
 * Judges from successive position readings whether a video is over, by comparing each with the one
 * before and timing how long it stands still near the end.
 */
const nearEndMs = 2500;
const backMs = 4000;
const lastPartMs = 1500;
const stillMs = 3000;

/** Notices the end of a video whose player says nothing of it: it stalls there, or begins again. */
export class EndWatch {
  private last = -1;
  private still: { positionMs: number; at: number } | undefined;

  reset(): void {
    this.last = -1;
    this.still = undefined;
  }

  see(
    positionMs: number,
    durationMs: number,
    isRunning: boolean,
    now = Date.now(),
  ): 'ended' | 'began again' | undefined {
    const before = this.last;
    this.last = positionMs;
    // With a duration of 200,000 ms, a reading of 199,000 followed by 1,000 is 'began again'; one
    // that stays at 199,000 for 3,000 ms while running is 'ended'.
    const wasNearEnd = durationMs > 0 && before >= durationMs - nearEndMs;
    if (wasNearEnd && positionMs < before - backMs) return 'began again';
    if (!isRunning) return undefined;
    if (!durationMs || durationMs - positionMs > lastPartMs) {
      this.still = undefined;
    } else if (this.still?.positionMs !== positionMs) {
      this.still = { positionMs, at: now };
    } else if (now - this.still.at >= stillMs) {
      return 'ended';
    }
    return undefined;
  }
}
