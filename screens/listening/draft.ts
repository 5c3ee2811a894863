import { useState } from 'react';
import type { Stamped } from '@/core/db';

type Patch<T> = Partial<T> | ((draft: T) => Partial<T>);

export interface DraftHandle<T> {
  /** Undefined until there is a record to start from. */
  draft: T | undefined;
  /** Whether a field was touched since the last save. */
  dirty: boolean;
  change(patch: Patch<T>): void;
  /** Takes over what the store now holds, unless the listener went on typing since `from`. */
  settle(stored: T, from?: T): void;
}

/** The working copy of an editor. It is taken once: later changes of the record do not reach it. */
export function useDraft<T extends object>(seed: () => T | undefined): DraftHandle<T> {
  const [state, setState] = useState<{ draft: T | undefined; dirty: boolean }>(() => ({
    draft: seed(),
    dirty: false,
  }));
  if (!state.draft) {
    const draft = seed();
    if (draft) setState({ draft, dirty: false });
  }
  return {
    ...state,
    change: (patch) =>
      setState((now) => {
        if (!now.draft) return now;
        const changes = typeof patch === 'function' ? patch(now.draft) : patch;
        return { draft: { ...now.draft, ...changes }, dirty: true };
      }),
    settle: (stored, from) =>
      setState((now) => (from && now.draft !== from ? now : { draft: stored, dirty: false })),
  };
}

interface Store<State> {
  getState(): State;
  subscribe(listener: (state: State) => void): () => void;
}

/** Waits for a saved record to come back from the database, so that its own screen finds it. */
export function arrived<State>(
  store: Store<State>,
  records: (state: State) => readonly Stamped[],
  id: string,
): Promise<void> {
  const has = (state: State) => records(state).some((record) => record.id === id);
  return new Promise((resolve) => {
    if (has(store.getState())) return resolve();
    const stop = store.subscribe((state) => {
      if (!has(state)) return;
      stop();
      resolve();
    });
  });
}
