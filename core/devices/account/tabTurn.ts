/** Which of the browser's tabs acts for all of them. */
export interface TabTurn {
  /** This tab does, in place of the one that did. */
  take(): void;
}

/**
 * The turn stays with the tab that took it last. When that one ends, however it does, `next` is
 * called in one of the others, which has the turn from then on.
 */
export function tabTurn(name: string, next: () => void): TabTurn | undefined {
  const locks = globalThis.navigator?.locks as LockManager | undefined;
  if (!locks) return undefined;
  let mine = false;
  let waiting = new AbortController();
  const hold = () => {
    mine = true;
    return new Promise<never>(() => {});
  };
  const wait = () => {
    mine = false;
    waiting = new AbortController();
    const { signal } = waiting;
    const turn = locks.request(name, { signal }, () => {
      next();
      return hold();
    });
    turn.catch(() => signal.aborted || wait());
  };
  return {
    take() {
      if (mine) return;
      waiting.abort();
      locks.request(name, { steal: true }, hold).catch(wait);
    },
  };
}
