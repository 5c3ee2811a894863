import { type ComponentType, use } from 'react';

/** What a screen gets of the address that shows it. */
export interface ScreenProps {
  params: Record<string, string>;
  query: Record<string, string>;
}

export interface LazyScreen<Props> {
  screen: ComponentType<Props>;
  /** Fetches the code ahead of its turn. */
  preload?: () => Promise<unknown>;
}

/** What React keeps on a promise that it has seen, and reads without waiting. */
type Settled<Value> = Promise<Value> & { status?: 'fulfilled'; value?: Value };

/** How long a failure stands: React asks several times before it shows it. */
const failureMs = 1000;

/** Browsers keep such a failure until the page is loaded again. */
export class MissingCode extends Error {
  constructor(cause: unknown) {
    super('Its code did not arrive. Check your connection, then try again.', { cause });
  }
}

let ahead = 0;

/** Whether something is being fetched that nobody has asked for yet. */
export const isFetchingAhead = (): boolean => ahead > 0;

/** A screen whose code arrives when it is first shown: `lazyScreen(() => import('…'), 'Home')`. */
export function lazyScreen<Name extends string, Props extends object = object>(
  load: () => Promise<{ [key in Name]: ComponentType<Props> } | undefined>,
  name: Name,
): LazyScreen<Props> {
  let loading: Settled<ComponentType<Props>> | undefined;

  function preload(): Promise<ComponentType<Props>> {
    if (loading) return loading;
    const code: Settled<ComponentType<Props>> = load().then(
      // Nothing comes where the page is about to reload for a new version: its placeholder stays.
      (module) => module?.[name] ?? new Promise<never>(() => {}),
      (error) => {
        throw new MissingCode(error);
      },
    );
    loading = code;
    code.then(
      // Else a screen that was fetched ahead would flash its placeholder.
      (value) => Object.assign(code, { status: 'fulfilled', value }),
      // The next one who asks may reload the page for it.
      () => setTimeout(() => (loading = undefined), isFetchingAhead() ? 0 : failureMs),
    );
    return code;
  }

  return {
    preload,
    screen(props) {
      const Content = use(preload());
      return <Content {...props} />;
    },
  };
}

/** Fetches screens one after the other while the page has nothing else to do. */
export function preloadWhenIdle(screens: readonly { preload?: () => Promise<unknown> }[]): void {
  const [next, ...rest] = screens;
  if (!next) return;
  // Safari has no idle callback.
  const whenIdle = window.requestIdleCallback ?? ((run: () => void) => setTimeout(run, 200));
  whenIdle(async () => {
    ahead++;
    await next.preload?.().catch(() => {});
    ahead--;
    preloadWhenIdle(rest);
  });
}
