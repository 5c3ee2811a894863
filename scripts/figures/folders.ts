/*
 * Drives the app through a folder of 50,000 songs: looking through it, adding it, stopping
 * halfway, adding the rest and looking again. The files exist only as a list and one small song,
 * from which a replaced `fetch` in the page makes each answer. The steps build on each other in
 * one page that must not reload, since the count of files read lives in its window and starts at 0
 * with each load.
 */
import { type OpenApp, openApp } from '../../bench/open';
import { onDesktop } from '../../bench/shells';
import { mp3 } from '../../bench/songs';
import { during, installClock } from './clock';
import { ms, print } from './print';

const songs = 50_000;
const songsOfAlbum = 12;
const folder = { id: 'music', path: '/home/ada/Music' };
const digits = 6;
/**
 * Fixed width, so 25 becomes `000025` and fits exactly over the six signs that hold its place in
 * the tags.
 */
const number = (value: number) => `${value}`.padStart(digits, '0');

declare const filesRead: number;

/**
 * The desktop shell's files, answered inside the page: thousands of requests through a real server
 * would measure that one. Each file is the same song with its own numbers in its tags.
 */
function serveSongs({ song, digits }: { song: string; digits: number }): void {
  const bytes = Uint8Array.from(atob(song), (letter) => letter.charCodeAt(0));
  const text = new TextDecoder('latin1').decode(bytes.subarray(0, 1000));
  // In the tags each sign is followed by a zero byte, so the search includes it. Latin1 gives one
  // character for each byte, which makes the index found a byte offset.
  const places = ['#', '@'].map((sign) => text.indexOf(`${sign}\0`.repeat(digits)));
  const outside = window.fetch;
  Object.assign(window, { filesRead: 0 });
  window.fetch = async (input, init) => {
    const [, album = '', title = ''] = /_device\/music\/(\d+)\/(\d+)/.exec(`${input}`) ?? [];
    if (!title) return outside(input, init);
    const from = Number(/(\d+)-/.exec(new Headers(init?.headers).get('Range') ?? '')?.[1]);
    // Fewer bytes than asked for: copying them all is the shell's work, not the page's.
    const part = bytes.slice(from, from + 4000);
    // Only a request from byte 0 gets numbers and is counted; a later part of the same file is not
    // a second file read.
    if (from) return new Response(part, { status: 206 });
    Object.assign(window, { filesRead: filesRead + 1 });
    for (const [i, value] of [title, album].entries())
      for (let digit = 0; digit < digits; digit++)
        part[(places[i] ?? 0) + 2 * digit] = value.charCodeAt(digit);
    return new Response(part, { status: 206 });
  };
}

const heapMb = async ({ context, page }: OpenApp): Promise<number> => {
  const browser = await context.newCDPSession(page);
  // Without this, garbage that happens to lie about would count as memory of the songs.
  await browser.send('HeapProfiler.collectGarbage');
  return (await browser.send('Runtime.getHeapUsage')).usedSize / 1e6;
};

/** A large music folder of the computer comes into the library, and is looked through again. */
export async function measureFolders(origin: string): Promise<void> {
  const song = mp3({ title: '#'.repeat(digits), album: '@'.repeat(digits), artist: 'Dusk' }, 40);
  // Song 25 lies at `000002/000025.mp3`, since 25 / 12 rounds down to 2. The same size and time
  // for all is fine here, as the paths differ.
  const files = Array.from({ length: songs }, (_, i) => ({
    folder: folder.id,
    rel: `${number(Math.floor(i / songsOfAlbum))}/${number(i)}.mp3`,
    size: song.length,
    modifiedAt: 1_700_000_000_000,
  }));
  const app = await openApp({
    origin,
    path: '/#/library',
    before: async (page, context) => {
      await page.addInitScript(installClock);
      await page.addInitScript(serveSongs, { song: song.toString('base64'), digits });
      await onDesktop(context, { folders: [folder], files });
    },
  });
  const { page } = app;
  // Matches only a button that can be pressed, so a click or a wait holds until the app enables
  // it.
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: true, disabled: false });
  const open = async () => {
    await button('Add music').click();
    await page.getByRole('menuitem', { name: 'Add a music folder' }).click();
  };
  // The work prints its own time first, and this indented line then stands below it.
  const blocked = async (work: () => Promise<unknown>) =>
    print('  the page blocked for', ms((await during(page, work)).blockedMs), '100 ms');

  // The first press on a page starts its sound, which is no part of this.
  await page.mouse.click(2, 2);
  await page.waitForTimeout(1000);
  const before = await heapMb(app);
  await blocked(async () => {
    const from = Date.now();
    await open();
    await button(/^Add 50,000 songs$/).waitFor({ timeout: 60_000 });
    print('looked through', ms(Date.now() - from));
  });
  await button(/^Add 50,000 songs$/).click();
  // Lets the adding get under way, so that “Stop” meets it in the middle and a rest remains for
  // the next step.
  await page.waitForTimeout(3000);
  await blocked(async () => {
    const from = Date.now();
    await button('Stop').click();
    await page.getByText(/^Stopped\./).waitFor();
    print('“Stop” while they are added', ms(Date.now() - from), '1 s');
  });
  await blocked(async () => {
    const from = Date.now();
    await button(/^Add the other/).click();
    await page.getByText(/^Added [\d,]+ songs$/).waitFor({ timeout: 300_000 });
    print('the rest is added', ms(Date.now() - from));
  });
  // Taken once everything is added; what the count gains from here on is due to the second look
  // alone.
  const read = await page.evaluate(() => filesRead);
  await blocked(async () => {
    const from = Date.now();
    await open();
    await button('Done').waitFor({ timeout: 60_000 });
    print('looked through again', ms(Date.now() - from));
  });
  print('  files read', `${(await page.evaluate(() => filesRead)) - read}`, '0');
  print('memory that the songs take', `${Math.round((await heapMb(app)) - before)} MB`);
  await app.close();
}
