const abortReason = (signal: AbortSignal): unknown =>
  signal.reason ?? new DOMException('The operation was aborted.', 'AbortError');

/** Ends the wait as soon as the signal fires, also where the work itself can't be cancelled. */
export function abortable<Value>(promise: Promise<Value>, signal?: AbortSignal | null) {
  if (!signal) return promise;
  return new Promise<Value>((resolve, reject) => {
    const stop = () => reject(abortReason(signal));
    if (signal.aborted) stop();
    signal.addEventListener('abort', stop, { once: true });
    promise.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop));
  });
}

/** Fires with whichever of the two fires first. */
export function eitherSignal(first: AbortSignal, second: AbortSignal): AbortSignal {
  if (AbortSignal.any) return AbortSignal.any([first, second]);
  const either = new AbortController();
  for (const signal of [first, second]) {
    if (signal.aborted) either.abort(signal.reason);
    signal.addEventListener('abort', () => either.abort(signal.reason), { once: true });
  }
  return either.signal;
}

/** One signal for the caller's cancel and the time limit; a limit of 0 or less is none. */
export function signalWithTimeout(options: {
  signal?: AbortSignal | null;
  timeoutMs?: number;
}): AbortSignal | undefined {
  const { signal, timeoutMs = 0 } = options;
  const limit = timeoutMs > 0 ? AbortSignal.timeout(timeoutMs) : undefined;
  return signal && limit ? eitherSignal(signal, limit) : (signal ?? limit);
}
