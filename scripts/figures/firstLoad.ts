import { gzipSync } from 'node:zlib';
import { launch } from '../../bench/open';
import { median, ms, print } from './print';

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

export async function measureFirstLoad(origin: string): Promise<void> {
  const loads: FirstLoad[] = [];
  for (let i = 0; i < 5; i++) loads.push(await firstLoad(origin));
  const of = (key: keyof FirstLoad) => median(loads.map((load) => load[key]));
  console.log('\nThe first visit');
  print('fetched before Home shows, compressed', `${(of('bytes') / 1000).toFixed(0)} KB`, '250 KB');
  print('until the frame shows, four times slowed', ms(of('frameMs')), '1,000 ms');
  print('until Home shows', ms(of('homeMs')));
}
