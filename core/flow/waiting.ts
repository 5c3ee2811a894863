/** The promise's value, or the other one when it takes too long; its late end is then ignored. */
export function withFallback<Value, Other>(
  promise: Promise<Value>,
  delayMs: number,
  fallback: Other,
): Promise<Value | Other> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(fallback), delayMs);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** Ends early, without an error, when the signal fires. */
export function sleep(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const done = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', done);
      resolve();
    };
    const timer = setTimeout(done, ms);
    signal?.addEventListener('abort', done);
    if (signal?.aborted) done();
  });
}

/** What a promise has settled with by now. */
export const readyNow = <Value>(promise: Promise<Value>): Promise<Value | undefined> =>
  Promise.race([promise, Promise.resolve(undefined)]);

/** Lets the page do what waits for it. A timer would take a second each time in a hidden tab. */
export const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });

/**
 * Work that may hang on someone who is away. Once it takes long, `check` finds out: where that
 * fails, nobody waits for the work any more. Otherwise only the work counts.
 */
export async function withDoubt<T>(
  work: Promise<T>,
  afterMs: number,
  check: () => Promise<unknown>,
): Promise<T> {
  const over = new AbortController();
  const doubt = async () => {
    await sleep(afterMs, over.signal);
    if (!over.signal.aborted) await check();
    return new Promise<never>(() => {});
  };
  try {
    return await Promise.race([work, doubt()]);
  } finally {
    over.abort();
  }
}
