import { expect, test } from 'vitest';
import { reloadOnChunkError } from './offline';

test('an update on the server reloads the page once a minute at most', () => {
  const page = new EventTarget();
  const kept = new Map<string, string>();
  let reloads = 0;
  let now = 1_000_000;
  Object.assign(page, {
    location: { reload: () => reloads++ },
    sessionStorage: {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: (key: string, value: string) => kept.set(key, value),
    },
  });
  reloadOnChunkError(page as Window, () => now);
  /** True when the failure goes on to the screen. */
  const fail = () => page.dispatchEvent(new Event('vite:preloadError', { cancelable: true }));

  expect([fail(), reloads]).toEqual([false, 1]);
  now += 30_000;
  expect([fail(), reloads]).toEqual([true, 1]);
  now += 40_000;
  expect([fail(), reloads]).toEqual([false, 2]);

  kept.get = () => {
    throw new DOMException('Storage is off');
  };
  expect([fail(), reloads]).toEqual([false, 3]);
});
