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
