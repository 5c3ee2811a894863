import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Figure, Figures } from '../bench/libraryPage';
import { closeBrowser, launch } from '../bench/open';
import { buildInto } from './build';
import { serveSite } from './site';

// Prints how large and how quick Tembrel is. Figures depend on the machine and on what else it does.
const songs = 50_000;
const dir = mkdtempSync(join(tmpdir(), 'tembrel-measure-'));
const print = (what: string, figure: string, limit = '') =>
  console.log(`  ${what.padEnd(44)}${figure.padStart(10)}${limit && `   (at most ${limit})`}`);
const ms = (value: number) => `${Math.round(value)} ms`;

interface FirstLoad {
  /** Of all that was asked for until Home stood, compressed. */
  bytes: number;
  frameMs: number;
  homeMs: number;
}

/** A first visit on a computer a quarter as fast as this one. */
async function firstLoad(origin: string): Promise<FirstLoad> {
  const context = await (await launch()).newContext({ viewport: { width: 1440, height: 900 } });
  const page = await context.newPage();
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.addInitScript(() => {
    const parts = { frame: '.qn-app', home: '.qn-main h1' };
    new MutationObserver(() => {
      for (const [name, part] of Object.entries(parts)) {
        if (performance.getEntriesByName(`${name} made`).length || !document.querySelector(part))
          continue;
        performance.mark(`${name} made`);
        requestAnimationFrame(() => setTimeout(() => performance.mark(name)));
      }
    }).observe(document, { childList: true, subtree: true });
  });
  const sizes = new Map<string, Promise<number>>();
  page.on('response', (response) => {
    const packed = /\.(woff2|png)$/.test(response.url());
    const size = response.body().then((body) => (packed ? body : gzipSync(body)).length);
    sizes.set(
      response.url(),
      size.catch(() => 0),
    );
  });
  await page.goto(origin);
  await page.waitForFunction(() => performance.getEntriesByName('home').length);
  const { frameMs, homeMs, early } = await page.evaluate(() => {
    const at = (name: string) => performance.getEntriesByName(name)[0]?.startTime ?? 0;
    const files = performance.getEntriesByType('resource');
    const early = files.filter(({ startTime }) => startTime < at('home')).map(({ name }) => name);
    return { frameMs: at('frame'), homeMs: at('home'), early: [`${location.origin}/`, ...early] };
  });
  let bytes = 0;
  for (const url of early) bytes += (await sizes.get(url)) ?? 0;
  await context.close();
  return { bytes, frameMs, homeMs };
}

const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

async function measureFirstLoad(): Promise<void> {
  await buildInto(dir);
  const site = await serveSite(dir, 0);
  const loads: FirstLoad[] = [];
  for (let i = 0; i < 5; i++) loads.push(await firstLoad(site.url));
  await site.close();
  console.log('\nThe first visit');
  const of = (key: keyof FirstLoad) => median(loads.map((load) => load[key]));
  print('fetched before Home shows, compressed', `${(of('bytes') / 1000).toFixed(0)} KB`, '250 KB');
  print('until the frame shows, four times slowed', ms(of('frameMs')), '1,000 ms');
  print('until Home shows', ms(of('homeMs')));
}

async function measureLibrary(): Promise<void> {
  await buildInto(dir, resolve('bench/library.html'));
  const site = await serveSite(dir, 0);
  const page = await (await launch()).newPage();
  await page.goto(`${site.url}/bench/library.html`);
  const run = (name: keyof Figures): Promise<Figure & { told?: number }> =>
    page.evaluate(
      (name) => (window as unknown as { figures: Record<string, () => never> }).figures[name]?.(),
      name,
    ) as unknown as Promise<Figure>;
  await page.evaluate(
    (count) => (window as unknown as { figures: Figures }).figures.seed(count),
    songs,
  );
  await page.reload();
  console.log(`\nA library of ${songs.toLocaleString('en-US')} songs`);
  const read = await run('read');
  print('read at the start', ms(read.ms));
  print('  the page blocked for', ms(read.blockedMs), '50 ms');
  const change = await run('change');
  print('one song changes: the page blocked for', ms(change.blockedMs), '50 ms');
  print('  the library’s followers told', `${change.told} times`, 'once');
  print('a search, first letter', ms((await run('search')).ms), '100 ms');
  print('a search, while typing on', ms((await run('search')).ms), '100 ms');
  print('albums grouped', ms((await run('albums')).ms), '300 ms');
  await page.close();
  await site.close();
}

try {
  await measureFirstLoad();
  await measureLibrary();
} finally {
  await closeBrowser();
  rmSync(dir, { recursive: true, force: true });
}
