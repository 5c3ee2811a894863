const loads = new Map<string, Promise<void>>();
const stepMs = 50;

/**
 * Adds a service's script to the page, once for all who ask. With `readyCallback` it is there when
 * it calls the global function of that name. After a failure the next call tries again.
 */
export function loadScript(
  address: string,
  timeoutMs = 15_000,
  readyCallback?: string,
): Promise<void> {
  const known = loads.get(address);
  if (known) return known;
  const load = addScript(address, timeoutMs, readyCallback);
  loads.set(address, load);
  load.catch(() => loads.delete(address));
  return load;
}

async function addScript(address: string, timeoutMs: number, readyCallback?: string) {
  if (typeof document === 'undefined') throw new Error('No document');
  const { host } = new URL(address);
  const script = document.createElement('script');
  script.async = true;
  script.src = address;
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      timer = setTimeout(() => reject(new Error(`Timed out loading ${host}`)), timeoutMs);
      script.onerror = () => reject(new Error(`Could not load ${host} (offline or blocked)`));
      if (readyCallback) callFirst(readyCallback, resolve);
      else script.onload = () => resolve();
      document.head.append(script);
    });
  } catch (error) {
    script.remove();
    throw error;
  } finally {
    clearTimeout(timer);
  }
}

/** Joins whoever else waits for the same global call. */
function callFirst(name: string, then: () => void): void {
  const page = globalThis as unknown as Record<string, (() => void) | undefined>;
  const before = page[name];
  page[name] = () => {
    before?.();
    then();
  };
}

/** Moves a level in steps along a soft curve; returns the function that ends it where it stands. */
export function rampValue(
  from: number,
  to: number,
  ms: number,
  set: (value: number) => void,
  steps = Math.max(1, Math.round(ms / stepMs)),
): () => void {
  if (ms <= 0 || steps <= 1 || from === to) {
    set(to);
    return () => {};
  }
  let step = 0;
  const timer = setInterval(() => {
    const part = ++step / steps;
    if (step >= steps) clearInterval(timer);
    const eased = part < 0.5 ? 2 * part ** 2 : 1 - (2 - 2 * part) ** 2 / 2;
    set(step >= steps ? to : from + (to - from) * eased);
  }, ms / steps);
  return () => clearInterval(timer);
}
