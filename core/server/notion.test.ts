/*
 * Runs the returning end of a Notion connect against a local account server, with a listener that
 * collects the `change` events. The tests plant a PKCE record with `begin`, pass in a link, and
 * compare the events and the finish calls the server got. The store and `changes` are emptied
 * before each test, while the server is shared by all of them.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type AccountServer, refusal, startAccountServer } from '@/bench/account';
import { db, getKv, putKv } from '@/core/db';
import { serverClient } from './account';
import { finishNotionLink, notionCacheKey, notionClient } from './notion';
import type { NotionChange } from './notionEvents';

let server: AccountServer;
let changes: NotionChange[];
notionClient.on('change', (change) => changes.push(change));
beforeAll(async () => {
  server = await startAccountServer({
    routes: {
      'POST /api/notion/finish': () => ({ status: 204 }),
      'DELETE /api/notion': () => ({ status: 204 }),
    },
  });
  serverClient.configure({ baseUrl: server.url, session: { user: { id: 'u' } } });
});
afterAll(() => server.stop());
beforeEach(async () => {
  changes = [];
  await db.kv.clear();
});
afterEach(() => vi.useRealTimers());

/**
 * Writes the record that `storePkce` would leave, dated back: 11 minutes are 660,000 ms, past the
 * 600,000 ms for which `takePkce` accepts it.
 */
const begin = (minutesAgo = 0) =>
  putKv('notion:pkce', { verifier: 'v', at: Date.now() - minutesAgo * 60_000 });
const finishes = () => server.callsTo('POST /api/notion/finish').map(({ json }) => json);

it('ends a connect with the link that comes back, once', async () => {
  await begin();
  expect(await finishNotionLink('tembrel://notion?code=c')).toBe(true);
  // Still true, as the link is Notion's, but the first call took the verifier out, so this one
  // ends in `code_invalid`.
  expect(await finishNotionLink('tembrel://notion?code=c')).toBe(true);
  expect(await finishNotionLink('tembrel://auth?code=c')).toBe(false);
  expect(finishes()).toEqual([{ code: 'c', verifier: 'v' }]);
  expect(changes).toMatchObject([
    { connected: true, link: true },
    { error: 'That connect link expired. Try again.', code: 'code_invalid' },
  ]);
});

// `<b>Hi!` does not have the form of a code, so the text shows `error` in its place.
it.each([
  ['code=c', 11, 'That connect link expired. Try again.'],
  ['error=access_denied', 0, 'You cancelled on Notion. Nothing was connected.'],
  ['error=<b>Hi!', 0, 'Notion could not connect (error).'],
  ['', 0, 'That connect link expired. Try again.'],
])('says why a link with "%s" after %i minutes does not connect', async (query, minutes, error) => {
  // The server is shared, so the count is compared with the one before rather than with zero.
  const before = finishes().length;
  await begin(minutes);
  await finishNotionLink(`tembrel://notion?${query}`);
  expect(changes).toMatchObject([{ error, link: true }]);
  expect(finishes()).toHaveLength(before);
});

it('tells what the server said, and forgets the notes on leaving', async () => {
  server.order('POST /api/notion/finish', {
    reply: refusal(400, 'token_exchange_failed', 'No'),
    times: 1,
  });
  await begin();
  await finishNotionLink('tembrel://notion?code=c');
  await putKv(notionCacheKey, [{ title: 'Plans', text: 'Private' }]);
  await notionClient.disconnect();
  expect(changes).toMatchObject([
    { error: 'Notion did not finish the connection. Try again.' },
    { connected: false },
  ]);
  expect(await getKv(notionCacheKey)).toBeUndefined();
});
