/** How many songs go to the listener's other devices now; heavy work waits until none does. */
let count = 0;
let endedAt: number | undefined;
let waiting: (() => void)[] = [];

export function setServingCount(value: number, now = Date.now()): void {
  const next = Number.isInteger(value) ? Math.max(0, value) : 0;
  if (count > 0 && next === 0) {
    endedAt = now;
    const woken = waiting;
    waiting = [];
    for (const wake of woken) wake();
  }
  count = next;
}

export const isServing = (): boolean => count > 0;

export function msSinceServing(now = Date.now()): number {
  if (count > 0) return 0;
  return endedAt === undefined ? Number.POSITIVE_INFINITY : now - endedAt;
}

/** Resolves early when the signal fires. */
export function whenNotServing(signal?: AbortSignal): Promise<void> {
  if (count === 0 || signal?.aborted) return Promise.resolve();
  return new Promise((resolve) => {
    waiting.push(resolve);
    signal?.addEventListener('abort', () => resolve(), { once: true });
  });
}
