/** Longer steps hold up what the listener does meanwhile. */
const stepMs = 12;

/** For loops over a large library: await it in each turn, and the page answers every few of them. */
export function breather(): () => Promise<void> {
  let since = performance.now();
  return async () => {
    if (performance.now() - since < stepMs) return;
    await new Promise((resolve) => setTimeout(resolve));
    since = performance.now();
  };
}
