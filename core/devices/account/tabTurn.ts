/** Which of the browser's tabs acts for all of them. */
export interface TabTurn {
  /** This tab does, in place of the one that did. */
  take(): void;
  /** Another one does, and is about to take the turn. */
  give(): void;
}

/** A tab that was closed before it took the turn never will. */
const handOverMs = 2000;

/**
 * The turn stays with the tab that took it last. When that one ends, however it does, `next` is
 * called in one of the others, which has the turn from then on.
 */
export function tabTurn(name: string, next: () => void): TabTurn | undefined {
  const locks = globalThis.navigator?.locks as LockManager | undefined;
  if (!locks) return undefined;
  let letGo: (() => void) | undefined;
  let giving: ReturnType<typeof setTimeout> | undefined;
  let waiting = new AbortController();
  const hold = () =>
    new Promise<void>((resolve) => {
      letGo = resolve;
    });
  const wait = () => {
    letGo = undefined;
    waiting = new AbortController();
    const { signal } = waiting;
    follow(
      locks.request(name, { signal }, () => {
        const held = hold();
        next();
        return held;
      }),
      signal,
    );
  };
  /** The turn was given away or taken. Any other end means that this browser has none to give. */
  const follow = (turn: Promise<unknown>, signal?: AbortSignal) =>
    turn.then(wait, (error: Error) => {
      if (error.name === 'AbortError' && !signal?.aborted) wait();
    });
  return {
    take() {
      clearTimeout(giving);
      if (letGo) return;
      waiting.abort();
      follow(locks.request(name, { steal: true }, hold));
    },
    give() {
      clearTimeout(giving);
      giving = setTimeout(() => letGo?.(), handOverMs);
    },
  };
}
