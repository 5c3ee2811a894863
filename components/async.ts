import { type DependencyList, useCallback, useEffect, useRef, useState } from 'react';

export interface AsyncState<T> {
  data?: T;
  error?: unknown;
  loading: boolean;
}

/** Loads when the component shows and when a dependency changes; the data on screen stays until the next arrives. */
export function useAsync<T>(
  load: () => Promise<T>,
  deps: DependencyList,
): AsyncState<T> & { reload(): void } {
  const [state, setState] = useState<AsyncState<T>>({ loading: true });
  const run = useRef(0);

  const reload = useCallback(
    () => {
      const mine = ++run.current;
      const settle = (next: AsyncState<T>) => {
        if (mine === run.current) setState(next);
      };
      setState(({ data }) => ({ data, loading: true }));
      load().then(
        (data) => settle({ data, loading: false }),
        (error: unknown) => settle({ error, loading: false }),
      );
    },
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller names what the load depends on
    deps,
  );

  useEffect(() => {
    reload();
    return () => {
      run.current++;
    };
  }, [reload]);

  return { ...state, reload };
}
