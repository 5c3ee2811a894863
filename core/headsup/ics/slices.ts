/** Leaves room in a frame of 50 ms for what else the page has to do. */
const sliceMs = 10;

/** Long work done in slices: await it between two steps and the page never stands still. */
export function createSlices(): () => Promise<void> | undefined {
  let until = performance.now() + sliceMs;
  return () => {
    if (performance.now() < until) return undefined;
    return new Promise((resolve) => {
      setTimeout(() => {
        until = performance.now() + sliceMs;
        resolve();
      });
    });
  };
}
