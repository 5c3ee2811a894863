/*
 * Reloads the app with no service worker and no cache, and finds how much was fetched, and how
 * long it took, until its frame and its first heading stood. An observer put in before the app's
 * code sets the time marks, a listener outside the page weighs the responses, and the two are
 * joined by address at the end.
 */
import { gzipSync } from 'node:zlib';
import { type OpenOptions, openApp } from '../../bench/open';
import { median, ms, print } from './print';

interface FirstLoad {
  /** Of all that was asked for until the screen stood, compressed. */
  bytes: number;
  /** Of those files. */
  urls: string[];
  frameMs: number;
  screenMs: number;
}

/** Opens the app with nothing kept of its files. */
export async function firstLoad(options: OpenOptions, slowdown = 1): Promise<FirstLoad> {
  const { page, context, close } = await openApp({
    ...options,
    // A service worker could answer the reload from what it kept, and those files would not be
    // weighed as fetched.
    before: (_, context) => context.route('**/sw.js', (route) => route.abort()),
  });
  const browser = await context.newCDPSession(page);
  await browser.send('Network.setCacheDisabled', { cacheDisabled: true });
  await browser.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  await page.addInitScript(() => {
    // Where Home's code is slow, the page has idle moments before it: what they fetch is for later.
    window.requestIdleCallback = () => 0;
    const parts = { frame: '.qn-app', screen: 'main h1' };
    new MutationObserver(() => {
      for (const [name, part] of Object.entries(parts)) {
        if (performance.getEntriesByName(`${name} made`).length || !document.querySelector(part))
          continue;
        performance.mark(`${name} made`);
        // The element is there but not yet drawn: the timeout runs after the frame that this
        // callback belongs to, so this mark comes later than the `made` one.
        requestAnimationFrame(() => setTimeout(() => performance.mark(name)));
      }
    }).observe(document, { childList: true, subtree: true });
  });
  const sizes = new Map<string, Promise<number>>();
  page.on('response', (response) => {
    const packed = /\.(woff2|png)$/.test(response.url());
    const size = response.body().then((body) => (packed ? body : gzipSync(body)).length);
    // The promise goes in at once, so that the sum below can wait for it; a body that cannot be
    // read counts as 0.
    sizes.set(
      response.url(),
      size.catch(() => 0),
    );
  });
  await page.reload();
  await page.waitForFunction(() => performance.getEntriesByName('screen').length);
  const { frameMs, screenMs, early } = await page.evaluate(() => {
    const at = (name: string) => performance.getEntriesByName(name)[0]?.startTime ?? 0;
    const files = performance.getEntriesByType('resource');
    const early = files.filter(({ startTime }) => startTime < at('screen made'));
    // The page itself is no resource entry, so its address is added, without the hash, to match
    // its key in `sizes`.
    return {
      frameMs: at('frame'),
      screenMs: at('screen'),
      early: [location.href.replace(/#.*/, ''), ...early.map(({ name }) => name)],
    };
  });
  let bytes = 0;
  for (const url of early) bytes += (await sizes.get(url)) ?? 0;
  await close();
  return { bytes, urls: early, frameMs, screenMs };
}

export async function measureFirstLoad(origin: string): Promise<void> {
  const loads: FirstLoad[] = [];
  for (let i = 0; i < 5; i++) loads.push(await firstLoad({ origin }, 4));
  // Each key has its own median, so the three figures may come from different loads.
  const of = (key: 'bytes' | 'frameMs' | 'screenMs') => median(loads.map((load) => load[key]));
  print('fetched before Home shows, compressed', `${(of('bytes') / 1000).toFixed(0)} KB`, '250 KB');
  print('until the frame shows, four times slowed', ms(of('frameMs')), '1,000 ms');
  print('until Home shows', ms(of('screenMs')));
}
