/*
 * Times the sync of 50,000 streams through an account, first from one device up and then down to a
 * second, while a song plays and the page should stay responsive. Each device is filled or opened
 * signed out, and `measureFirst` signs it in, so its first sync falls inside the measurement.
 * Afterwards both devices settle, and the cost of an idle run and of a single like is read from
 * the calls that the server recorded.
 */
import type { Page } from 'playwright-core';
import { type AccountServer, startAccountServer } from '../../bench/account';
import { addSongs } from '../../bench/addSongs';
import { type OpenApp, openApp } from '../../bench/open';
import { readRecords, writeRecords } from '../../bench/records';
import { wav } from '../../bench/songs';
import { silences } from '../../bench/sound';
import type { AccountSync } from '../../core/account';
import type { Track } from '../../core/db';
import type { PlayerEngine } from '../../core/player';
import { during, installClock } from './clock';
import { ms, print } from './print';

const songs = 50_000;
const login = { email: 'ada@example.com', password: 'a long password' };
/** So long the account keeps its first answer: the app has started by then, and plays. */
const startMs = 8000;

declare const __tembrel: { account: { sync: AccountSync }; player: PlayerEngine };

/**
 * `to` is left out: `streams(0, 10_000)` ends with `stream-9999`, and the next batch starts at
 * `stream-10000`, so no id comes twice.
 */
const streams = (from: number, to: number): object[] =>
  Array.from({ length: to - from }, (_, i) => ({
    id: `stream-${from + i}`,
    source: 'stream',
    ref: `https://radio.example/${from + i}`,
    title: `Song ${from + i}`,
    artist: `Artist ${(from + i) % 500}`,
    album: '',
    durationMs: 0,
    playCount: 0,
    addedAt: from + i + 1,
    createdAt: 1,
    updatedAt: 1,
  }));

async function open(server: AccountServer): Promise<OpenApp & { tune: Track }> {
  const app = await openApp({
    origin: server.url,
    path: '/#/library',
    before: (page) => page.addInitScript(installClock),
  });
  const [tune] = await addSongs(app.page, { tune: wav({ seconds: 90 }) });
  if (!tune) throw new Error('There is no song to play');
  return { ...app, tune };
}

/** The first sync of a device whose listener is in the library and hears a song. */
async function measureFirst(
  what: string,
  { page, context, tune, mark, heard }: Awaited<ReturnType<typeof open>>,
  server: AccountServer,
  meanwhile?: () => Promise<unknown>,
): Promise<void> {
  const headers = { 'X-Tembrel': '1' };
  await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
  server.order('GET /api/sync', { delayMs: startMs, times: 1 });
  // Listens before the reload, or a quick request could pass unseen.
  const asked = page.waitForRequest(/\/api\/sync$/);
  await page.reload();
  await asked;
  const answerAt = Date.now() + startMs;
  await page.evaluate((tune) => __tembrel.player.playQueue([tune]), tune);
  // Sleeps until 200 ms before the answer is due. If starting the song took 1,500 ms, that leaves
  // 6,300 of the 8,000 ms, and neither the app's start nor the song's falls into the measurement.
  await page.waitForTimeout(answerAt - Date.now() - 200);

  const since = await mark();
  const from = Date.now();
  let tookMs = 0;
  const { blockedMs } = await during(page, async () => {
    // Not awaited yet, so that `meanwhile` can act while the sync is still going on.
    const done = page.waitForFunction(
      () => __tembrel.account.sync.state.lastSyncedAt,
      undefined,
      // Looking at every frame would be work of its own.
      { timeout: 300_000, polling: 250 },
    );
    await meanwhile?.();
    await done;
    tookMs = Date.now() - from;
  });
  const pauses = silences(await heard(since), 0.1).map(({ from, to }) => (to - from) * 1000);
  print(what, ms(tookMs), '60 s');
  print('  the page blocked for', ms(blockedMs), '50 ms');
  // The 0 stands for a song without a pause; a maximum of nothing would be minus infinity.
  print('  the music silent for', ms(Math.max(0, ...pauses)), '0 ms');
}

async function run(page: Page): Promise<number> {
  return page.evaluate(async () => {
    // Timed inside the page, so the way between this script and the browser is not in it.
    const from = performance.now();
    await __tembrel.account.sync.syncNow();
    return performance.now() - from;
  });
}

const likeOne = (page: Page) =>
  page
    .getByRole('button', { name: /^Like Song/ })
    .first()
    .click();

/** A large library of streams on its way from one device to the other. */
export async function measureSync(appDir: string): Promise<void> {
  const server = await startAccountServer({ appDir });
  server.users.add({ name: 'Ada', ...login });
  const a = await open(server);
  // Five batches of 10,000, so that no single call has to carry all the records into the page.
  for (let at = 0; at < songs; at += 10_000)
    await writeRecords(a.page, { tracks: streams(at, at + 10_000) });
  await measureFirst('the first device sends them', a, server);
  const b = await open(server);
  await measureFirst('a second one fetches them', b, server, () => likeOne(b.page));

  await b.page.waitForTimeout(3000);
  // The order matters: the second device sends its like to the account first, and only then can
  // the first one fetch it.
  await run(b.page);
  await run(a.page);
  const liked = (await readRecords(a.page, 'tracks')).filter(({ liked }) => liked);
  print('  songs liked meanwhile that the first has', `${liked.length}`, '1');

  const sent = () => server.callsTo('POST /api/sync/items').map(({ json }) => json);
  // Marks the end of the calls so far; what comes behind this index belongs to the steps below.
  const before = sent().length;
  print('a run when nothing has changed', ms(await run(b.page)), '100 ms');
  print('  it writes', `${sent().length - before} times`, '0');
  await likeOne(b.page);
  // Nobody calls `syncNow` here: the app has this time to send the like by itself.
  await b.page.waitForTimeout(3000);
  // One like may be spread over several calls, so the items of all of them are counted together.
  const items = sent()
    .slice(before)
    .flatMap((json) => (json as { items: unknown[] }).items);
  print('one like sends', `${items.length} songs`, '1');
  await a.close();
  await b.close();
  await server.stop();
}
