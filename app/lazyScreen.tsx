import { type ComponentType, use } from 'react';

export interface LazyScreen<Props> {
  screen: ComponentType<Props>;
  /** Fetches the code ahead of its turn. */
  preload?: () => Promise<unknown>;
}

/** A screen whose code arrives when it is first shown: `lazyScreen(() => import('…'), 'Home')`. */
export function lazyScreen<Name extends string, Props extends object = object>(
  load: () => Promise<{ [key in Name]: ComponentType<Props> }>,
  name: Name,
): LazyScreen<Props> {
  let loading: Promise<ComponentType<Props>> | undefined;
  let loaded: ComponentType<Props> | undefined;

  async function fetchCode(): Promise<ComponentType<Props>> {
    try {
      loaded = (await load())[name];
      return loaded;
    } catch (error) {
      // React's own lazy would keep a failure for good.
      loading = undefined;
      throw error;
    }
  }
  const preload = () => {
    loading ??= fetchCode();
    return loading;
  };

  return {
    preload,
    screen(props) {
      // Code that is there is shown at once: even a settled promise would flash the placeholder.
      const Content = loaded ?? use(preload());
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
  whenIdle(() => {
    const done = next.preload?.().catch(() => {}) ?? Promise.resolve();
    void done.then(() => preloadWhenIdle(rest));
  });
}
