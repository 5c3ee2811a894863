/*
 * Builds the app into a temporary folder, serves it and runs the measurements one after another,
 * each with a browser of its own. Names on the command line pick some of them; without names all
 * run, followed by a second build of a bench page for the library alone. Both builds share the one
 * folder, which is removed at the end even when a measurement fails.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Figures } from '../bench/libraryPage';
import { closeBrowser, launch } from '../bench/open';
import { buildInto } from './build';
import { measureBigLibrary } from './figures/bigLibrary';
import { measureCall, measureCallWithSongs } from './figures/call';
import { measureDevices } from './figures/devices';
import { measureFirstLoad } from './figures/firstLoad';
import { measureFolders } from './figures/folders';
import { measureHands } from './figures/hands';
import { ms, print } from './figures/print';
import { measureSongPace } from './figures/songPace';
import { measureSound } from './figures/sound';
import { measureSync } from './figures/sync';
import { serveSite } from './site';

// Prints how large and how quick Tembrel is. Figures depend on the machine and on what else it does.
const dir = mkdtempSync(join(tmpdir(), 'tembrel-measure-'));

/**
 * Port 0 lets the system choose a free one, and `measure` learns it from the address. Whatever
 * reads `dir` must run inside `measure`, while the build it needs lies there.
 */
async function onSite(page: string, measure: (origin: string) => Promise<void>): Promise<void> {
  await buildInto(dir, page);
  const site = await serveSite(dir, 0);
  await measure(site.url);
  await site.close();
}

declare const figures: Figures;

/** The library's own part of it, without what a screen draws. */
async function measureLibrary(origin: string): Promise<void> {
  const page = await (await launch()).newPage();
  await page.goto(`${origin}/bench/library.html`);
  await page.evaluate(() => figures.seed(50_000));
  // The songs are stored but also in the page's memory; after the reload `read` has to start from
  // the store, as an app does.
  await page.reload();
  const read = await page.evaluate(() => figures.read());
  print('read at the start', ms(read.ms));
  print('  the page blocked for', ms(read.blockedMs), '50 ms');
  const change = await page.evaluate(() => figures.change());
  print('one song changes: the page blocked for', ms(change.blockedMs), '50 ms');
  print('  the library’s followers told', `${change.told} times`, 'once');
  const packet = await page.evaluate(() => figures.packet());
  print('a break’s facts: the page blocked for', ms(packet.blockedMs), '50 ms');
  const search = await page.evaluate(() => figures.search());
  print('a host looks for a song: the page blocked for', ms(search.blockedMs), '50 ms');
  await page.close();
}

/** By the names that `npm run measure` takes, for those who want one of them only. */
const parts: Record<string, { title: string; run: (origin: string) => Promise<unknown> }> = {
  start: { title: 'The first load', run: measureFirstLoad },
  sound: { title: 'Sound', run: measureSound },
  call: { title: 'A call with the hosts', run: measureCall },
  hands: {
    title: 'What hosts do when they are asked',
    // Needs the folder besides the address, because it reads the built files and starts a server
    // of its own on them.
    run: (origin) => measureHands(dir, origin),
  },
  library: { title: 'A library of 50,000 songs', run: measureBigLibrary },
  callWithSongs: { title: 'A call beside 50,000 songs', run: measureCallWithSongs },
  folders: { title: 'A music folder of 50,000 files', run: measureFolders },
  sync: { title: '50,000 streams on two devices of an account', run: () => measureSync(dir) },
  devices: { title: '50,000 songs of one device on another', run: () => measureDevices(dir) },
  pace: { title: 'A large song of one device on another', run: () => measureSongPace(dir) },
};

/**
 * The first argument behind the script's path is passed over, and the names begin with the one
 * after it.
 */
const asked = process.argv.slice(3);
const unknown = asked.filter((name) => !(name in parts));
// Stops at a misspelt name before anything is built, where it would otherwise match no part and
// print nothing.
if (unknown.length) throw new Error(`No ${unknown}: there are ${Object.keys(parts).join(', ')}`);

try {
  await onSite('index.html', async (origin) => {
    // The order is that of `parts`, not of the arguments: `pace start` runs `start` first.
    for (const [name, { title, run }] of Object.entries(parts)) {
      if (asked.length && !asked.includes(name)) continue;
      console.log(`\n${title}`);
      await run(origin);
      // It still tidies up after this one, which would slow the next.
      await closeBrowser();
    }
  });
  // Has no name in `parts`, so it runs only when all are wanted. It comes last because its build
  // goes into the same folder.
  if (!asked.length) await onSite(resolve('bench/library.html'), measureLibrary);
} finally {
  // A part that throws skips the closing in the loop, and an open browser could keep the script
  // from ending.
  await closeBrowser();
  rmSync(dir, { recursive: true, force: true });
}
