/*
 * Measures two things about the hosts' tools: how soon a turn's words reach the brain when the
 * account server keeps its status answers back, and how many bytes of the tools a listener fetches
 * before Home shows. The first runs the app against two local servers and times three turns, the
 * second searches the built files for known words and compares them with the list from
 * `firstLoad`.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { startAccountServer } from '../../bench/account';
import { brainAt } from '../../bench/brains';
import { startModelServer } from '../../bench/models';
import { openApp } from '../../bench/open';
import type { TurnTrial } from '../../core/agent';
import { firstLoad } from './firstLoad';
import { median, ms, print } from './print';

const login = { email: 'ada@example.com', password: 'a long password' };
const statuses = ['GET /api/agent/status', 'GET /api/actions/status', 'GET /api/actions'];
/** Stand in the prompt of each turn, and in its tools. */
const ownWords = ['WHAT YOU CAN DO RIGHT NOW', 'One thing at a time: ask about the rest'];

declare const __tembrel: { agent: { turn: (trial: TurnTrial) => Promise<unknown> } };

/** From the listener's words to the first request to the brain, while the account server says nothing. */
async function firstRequest(appDir: string): Promise<number> {
  const [server, models] = await Promise.all([startAccountServer({ appDir }), startModelServer()]);
  // The login in `before` needs this user to be there already.
  server.users.add({ name: 'Ada', ...login });
  const { page, close } = await openApp({
    origin: server.url,
    records: {
      brains: [brainAt(models.url)],
      hosts: [{ id: 'seed-host-maya', brainId: 'brain-bench' }],
    },
    before: (_, { request }) =>
      request.post(`${server.url}/api/auth/local/login`, {
        data: login,
        headers: { 'X-Tembrel': '1' },
      }),
  });
  await page.waitForFunction(() => '__tembrel' in window && 'agent' in __tembrel);
  await page.waitForTimeout(1000);
  // Ordered only after the app has started, so the start is not held up. A turn that waited for
  // one of these would take a minute, far over the limit of 2,000 ms.
  for (const path of statuses) server.order(path, { delayMs: 60_000 });
  const waits: number[] = [];
  for (let i = 0; i < 3; i++) {
    // Stays infinite when a turn ends without asking the brain, so such a turn sorts as the
    // slowest and not as the quickest.
    let askedAt = Number.POSITIVE_INFINITY;
    models.next(() => {
      // Read in this process, as `saidAt` is, so both times come from one clock.
      askedAt = performance.now();
      return 'Hello!';
    });
    const saidAt = performance.now();
    await page.evaluate(() => __tembrel.agent.turn({ turn: 'call', said: 'hello' }));
    waits.push(askedAt - saidAt);
  }
  await close();
  await Promise.all([server.stop(), models.stop()]);
  return median(waits);
}

/** The files with the hosts' tools that are fetched before Home shows, compressed. */
async function earlyTools(appDir: string, origin: string): Promise<number> {
  const folder = join(appDir, 'assets');
  const files = readdirSync(folder).filter((name) => name.endsWith('.js'));
  const tools = files.filter((name) => {
    const code = readFileSync(join(folder, name), 'utf8');
    return ownWords.some((words) => code.includes(words));
  });
  // If the words in `ownWords` change in the app, nothing is found, and the sum of 0 bytes would
  // look like a perfect figure.
  if (tools.length === 0) throw new Error('The build holds no tools');
  const { urls } = await firstLoad({ origin });
  // The addresses are whole and the names are not, hence the comparison of their ends.
  const early = tools.filter((name) => urls.some((url) => url.endsWith(name)));
  // A file counts with its full size, even if the tools are only a part of it.
  return early.reduce((sum, name) => sum + gzipSync(readFileSync(join(folder, name))).length, 0);
}

/** What hosts do when they are asked, and what it costs those who only listen. */
export async function measureHands(appDir: string, origin: string): Promise<void> {
  print(
    'the words reach the brain past a silent server',
    ms(await firstRequest(appDir)),
    '2,000 ms',
  );
  const bytes = await earlyTools(appDir, origin);
  print('of the tools, fetched before Home shows', `${(bytes / 1000).toFixed(1)} KB`, '2 KB');
}
