import { readFile } from 'node:fs/promises';
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import { lazyScreen } from '@/components';
import { reloadOnChunkError } from './offline';

test('an update on the server reloads the page once a minute at most', async () => {
  const page = new EventTarget();
  const kept = new Map<string, string>();
  let reloads = 0;
  // The test moves this clock itself. The first reload is at 1,000,000; 30 seconds later a failure
  // is let through, and at 70 seconds the page reloads again.
  let now = 1_000_000;
  const navigator = { onLine: true, serviceWorker: { controller: {} as object | null } };
  const fetch = vi.fn(async () => new Response());
  Object.assign(page, {
    fetch,
    navigator,
    location: { reload: () => reloads++ },
    sessionStorage: {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: (key: string, value: string) => kept.set(key, value),
    },
  });
  reloadOnChunkError(page as Window & typeof globalThis, () => now);
  /** True when the failure goes on to the screen. */
  const fail = () => page.dispatchEvent(new Event('vite:preloadError', { cancelable: true }));

  expect([fail(), reloads]).toEqual([false, 1]);
  now += 30_000;
  expect([fail(), reloads]).toEqual([true, 1]);
  now += 40_000;
  expect([fail(), reloads]).toEqual([false, 2]);

  // `getItem` calls `kept.get`, so reading now throws. The clock has not moved since the last
  // reload, yet the page reloads: unreadable storage does not hold it back.
  kept.get = () => {
    throw new DOMException('Storage is off');
  };
  expect([fail(), reloads]).toEqual([false, 3]);
  navigator.onLine = false;
  expect([fail(), reloads]).toEqual([true, 3]);

  // Without the worker the browser would show an error page in place of the music.
  navigator.onLine = true;
  // With no controlling worker the answer depends on a fetch, so `fail()` is true at once and a
  // reload can only follow later. The rejected fetch brings none; the next one succeeds and does.
  navigator.serviceWorker.controller = null;
  fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(fail()).toBe(true);
  await new Promise((resolve) => setTimeout(resolve));
  expect(reloads).toBe(3);
  expect(fail()).toBe(true);
  await expect.poll(() => reloads).toBe(4);
});

test('a screen keeps its placeholder while the page reloads for it', async () => {
  const settled = vi.fn();
  // So it comes out of a failure that was dealt with.
  const { preload } = lazyScreen(async () => undefined, 'Home');
  // The same spy takes success and failure, so the promise must do neither.
  preload?.().then(settled, settled);
  await new Promise((resolve) => setTimeout(resolve));
  expect(settled).not.toHaveBeenCalled();
});

test('what the network gives arrives, also where there is no room to keep it', async () => {
  const worker = Object.assign(new EventTarget(), {
    location: { origin: 'https://tembrel.example' },
  });
  // Every `put` rejects as on a full disk, and `match` finds nothing, so 'new' can only come from
  // the network.
  const full = async () => {
    throw new DOMException('The disk is full', 'QuotaExceededError');
  };
  const caches = { match: async () => undefined, open: async () => ({ put: full }) };
  const fetch = async () => new Response('new', { headers: { 'Content-Type': 'text/html' } });
  const code = await readFile('public/sw.js', 'utf8');
  // The script sees only these globals. Its listeners land on `worker`, because that is its
  // `self`.
  runInNewContext(code, { self: worker, importScripts() {}, URL, Response, caches, fetch });

  for (const [path, mode] of [
    ['/', 'navigate'],
    ['/assets/home-1.js', 'cors'],
  ]) {
    const request = { method: 'GET', url: `https://tembrel.example${path}`, mode };
    let answer: Promise<Response> | undefined;
    const respondWith = (given: Promise<Response>) => (answer = given);
    worker.dispatchEvent(Object.assign(new Event('fetch'), { request, respondWith }));
    expect(await (await answer)?.text()).toBe('new');
  }
});

test('the worker stays awake until a song of another device is read', async () => {
  const worker = new EventTarget();
  // `findClient` reads this at each call, so setting it to null later takes the page away.
  let page: object | null = { id: 'page' };
  let settle = () => {};
  Object.assign(worker, {
    location: { origin: 'https://tembrel.example' },
    tbRemote: {
      PREFIX: '/_tb_remote/',
      findClient: async () => page,
      respond: async (_: Request, from: object, { onSettled }: { onSettled(): void }) => {
        settle = onSettled;
        // Handing back the client as the answer lets the test see which one was passed in.
        return from;
      },
      failResponse: (status: number) => status,
    },
  });
  const code = await readFile('public/sw.js', 'utf8');
  runInNewContext(code, { self: worker, importScripts() {}, URL });

  const ask = () => {
    const asked = { answer: undefined as unknown, awake: true };
    const event = Object.assign(new Event('fetch'), {
      request: { method: 'GET', url: 'https://tembrel.example/_tb_remote/desk/song' },
      respondWith: (answer: unknown) => (asked.answer = answer),
      // `awake` turns false only when the promise given to `waitUntil` resolves.
      waitUntil: (over: Promise<void>) => over.then(() => (asked.awake = false)),
    });
    worker.dispatchEvent(event);
    return asked;
  };
  const playing = ask();
  expect(await playing.answer).toBe(page);
  // The answer is already there, but the song is not read to its end until `settle` is called.
  expect(playing.awake).toBe(true);
  settle();
  await expect.poll(() => playing.awake).toBe(false);

  // With no page to ask, the answer is a 503 and the worker is released without any `settle`.
  page = null;
  const alone = ask();
  expect(await alone.answer).toBe(503);
  await expect.poll(() => alone.awake).toBe(false);
});
