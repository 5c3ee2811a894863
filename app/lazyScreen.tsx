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
  let code: ReturnType<typeof load> | undefined;
  const preload = () => {
    if (!code) {
      code = load();
      // React's own lazy would keep a failure for good.
      code.catch(() => {
        code = undefined;
      });
    }
    return code;
  };
  return {
    preload,
    screen(props) {
      const Content: ComponentType<Props> = use(preload())[name];
      return <Content {...props} />;
    },
  };
}
