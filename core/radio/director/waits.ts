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
