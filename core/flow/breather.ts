import { nextTask } from './waiting';

/** Longer steps hold up what the listener does meanwhile. */
const stepMs = 8;

/** For loops over a large library: await it in each turn, and the page answers every few of them. */
export function breather(): () => Promise<void> | undefined {
  let since = performance.now();
  return () => {
    if (performance.now() - since < stepMs) return undefined;
    return nextTask().then(() => {
      since = performance.now();
    });
  };
}
