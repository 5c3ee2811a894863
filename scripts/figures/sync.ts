import type { Page } from 'playwright-core';
import { type AccountServer, startAccountServer } from '../../bench/account';
import { type OpenApp, openApp } from '../../bench/open';
import { writeRecords } from '../../bench/records';
import type { AccountSync } from '../../core/account';
import { type Clock, during, installClock } from './clock';
import { ms, print } from './print';

const songs = 50_000;
const login = { email: 'ada@example.com', password: 'a long password' };

declare const __tembrel: { account: { sync: AccountSync } };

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

async function open(server: AccountServer): Promise<OpenApp> {
  return openApp({ origin: server.url, before: (page) => page.addInitScript(installClock) });
}

/** Signs in, and gives the time until all is synced. */
async function firstSync({ page, context }: OpenApp, server: AccountServer): Promise<number> {
  const headers = { 'X-Tembrel': '1' };
  await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
  await page.reload();
  await page.waitForFunction(() => '__tembrel' in window);
  const from = Date.now();
  await page.waitForFunction(() => __tembrel.account.sync.state.lastSyncedAt, undefined, {
    timeout: 300_000,
  });
  return Date.now() - from;
}

async function run(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const from = performance.now();
    await __tembrel.account.sync.syncNow();
    return performance.now() - from;
  });
}

/** A large library of streams on its way from one device to the other. */
export async function measureSync(appDir: string): Promise<void> {
  const server = await startAccountServer({ appDir });
  server.users.add({ name: 'Ada', ...login });
  const a = await open(server);
  for (let at = 0; at < songs; at += 10_000)
    await writeRecords(a.page, { tracks: streams(at, at + 10_000) });
  const took = async (what: string, work: () => Promise<number>, app: OpenApp) => {
    let figure = 0;
    const clock: Clock = await during(app.page, async () => {
      figure = await work();
    });
    print(what, ms(figure), '60 s');
    print('  the page blocked for', ms(clock.blockedMs), '50 ms');
  };
  await took('the first device sends them', () => firstSync(a, server), a);
  const b = await open(server);
  await took('a second one fetches them', () => firstSync(b, server), b);

  await b.page.waitForTimeout(3000);
  await run(b.page);
  const sent = () => server.callsTo('POST /api/sync/items').length;
  const before = sent();
  print('a run when nothing has changed', ms(await run(b.page)), '100 ms');
  print('  it writes', `${sent() - before} times`, '0');
  await a.close();
  await b.close();
  await server.stop();
}
