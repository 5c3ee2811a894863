import { useState } from 'react';
import type { Stamped } from '@/core/db';

type Patch<T> = Partial<T> | ((draft: T) => Partial<T>);

export interface DraftHandle<T> {
  /** Undefined until there is a record to start from. */
  draft: T | undefined;
  /** The record that the draft was made from; a save compares with it. */
  from: T | undefined;
  /** Whether a field was touched since the last save. */
  dirty: boolean;
  change(patch: Patch<T>): void;
  /** Takes over what the store now holds, unless the listener went on typing since `from`. */
  settle(stored: T, from?: T): void;
}

const start = <T>(record: T | undefined) => ({ draft: record, from: record, dirty: false });

/** The working copy of an editor. It is taken once: later changes of the record do not reach it. */
export function useDraft<T extends object>(seed: () => T | undefined): DraftHandle<T> {
  const [state, setState] = useState(() => start(seed()));
  if (!state.draft) {
    const draft = seed();
    if (draft) setState(start(draft));
  }
  return {
    ...state,
    change: (patch) =>
      setState((now) => {
        if (!now.draft) return now;
        const changes = typeof patch === 'function' ? patch(now.draft) : patch;
        return { ...now, draft: { ...now.draft, ...changes }, dirty: true };
      }),
    settle: (stored, from) =>
      setState((now) => (from && now.draft !== from ? { ...now, from: stored } : start(stored))),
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
