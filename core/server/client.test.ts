/*
 * Checks how ServerClient sends requests, turns failures into errors and looks for a server that
 * is away. The request tests talk to one local account server that runs for the whole file, while
 * the probe tests replace fetch and the clock, so that minutes of waiting pass at once. Each test
 * makes its own client, so no session or retry count carries over.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { type AccountServer, refusal, startAccountServer } from '@/bench/account';
import { ApiError } from './apiError';
import { ServerClient } from './client';

let server: AccountServer;
beforeAll(async () => {
  server = await startAccountServer({
    routes: {
      'GET /api/me': () => refusal(401, 'not_signed_in', 'Sign in first'),
      'POST /api/echo': ({ json, headers }) => ({ json: { json, headers } }),
      'GET /api/slow': () => new Promise(() => {}),
      'GET /api/broken': () => ({ status: 500, body: 'no JSON' }),
      'GET /api/page': () => ({ body: '<html></html>' }),
    },
  });
});
afterAll(() => server.stop());
// The request tests need the real clock and the real fetch, so whatever a test replaced is put
// back.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function connect(session?: ServerClient['session']): ServerClient {
  const client = new ServerClient();
  // The slash and the space are there on purpose: `configure` must trim first and then drop the
  // slash, or the address would not equal `server.url`.
  client.configure({ baseUrl: `${server.url}/ `, session });
  return client;
}

describe('requests', () => {
  it('sends writes with their mark, an empty object and the token', async () => {
    const client = connect({ user: { id: 'u' }, token: 'secret' });
    expect(client.baseUrl).toBe(server.url);
    const answer = await client.request<{ json: object; headers: object }>('POST', '/api/echo');
    expect(answer).toMatchObject({
      json: {},
      headers: { 'x-tembrel': '1', authorization: 'Bearer secret' },
    });
  });

  // Without a JSON body the code is built from the status, as in http_500, and the message is the
  // status text. The page answers 200, but reading it as JSON fails, which counts as offline with
  // status 0.
  it.each([
    ['/api/broken', { status: 500, code: 'http_500', message: 'Internal Server Error' }],
    ['/api/none', { status: 404, code: 'not_found', message: 'No such path' }],
    [
      '/api/slow',
      { status: 0, code: 'timeout', message: 'The Tembrel server took too long to answer' },
    ],
    // Some other site answers at the address.
    ['/api/page', { status: 0, code: 'offline', message: 'Could not reach the Tembrel server' }],
  ])('%s fails with a sentence', async (path, expected) => {
    // Undefined leaves the client's default limit in place; only the route that never answers
    // needs a short one.
    const timeoutMs = path === '/api/slow' ? 50 : undefined;
    const failed = connect().request('GET', path, undefined, { timeoutMs });
    await expect(failed).rejects.toBeInstanceOf(ApiError);
    await expect(failed).rejects.toMatchObject(expected);
  });

  it('gives a cancel back as it came', async () => {
    const cancel = new AbortController();
    const reason = new Error('not wanted');
    const asked = connect().request('GET', '/api/slow', undefined, { signal: cancel.signal });
    // The caller's own reason must come back as the same object, not wrapped in an ApiError.
    cancel.abort(reason);
    await expect(asked).rejects.toBe(reason);
  });

  it('tells of a lost session, but not for a session that came meanwhile', async () => {
    const client = connect({ user: { id: 'u' } });
    const lost = vi.fn();
    client.on('unauthorized', lost);
    await expect(client.request('GET', '/api/me')).rejects.toMatchObject({ status: 401 });
    expect(lost).toHaveBeenCalledTimes(1);

    // The request notes its session before it first waits, so the session set on the next line is
    // already another one when the 401 arrives. The user is the same in both: the session object
    // is compared, not the id.
    const late = client.request('GET', '/api/me');
    client.configure({ session: { user: { id: 'u' }, token: 'new' } });
    await expect(late).rejects.toMatchObject({ status: 401 });
    // With no session there is none to lose, so this 401 must not raise the count either.
    client.configure({ session: undefined });
    await expect(client.request('GET', '/api/me')).rejects.toMatchObject({ status: 401 });
    expect(lost).toHaveBeenCalledTimes(1);
  });
});

describe('a server that goes away', () => {
  it('is asked again ever more slowly until it is back', async () => {
    vi.useFakeTimers();
    const start = Date.now();
    const probes: number[] = [];
    let isUp = false;
    vi.stubGlobal('fetch', async () => {
      probes.push((Date.now() - start) / 1000);
      if (!isUp) throw new TypeError('Failed to fetch');
      return Response.json({ version: '1' });
    });
    const client = new ServerClient();
    expect(await client.probe()).toBeUndefined();
    // The pauses are 5, 15, 30 and 60 seconds, and the last one repeats: 0, 5, 20, 50, 110, 170.
    await vi.advanceTimersByTimeAsync(170_000);
    expect(probes).toEqual([0, 5, 20, 50, 110, 170]);

    isUp = true;
    // The seventh probe comes at 230 seconds and succeeds, which ends the retries: ten more
    // minutes add none.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(client).toMatchObject({ available: true, config: { version: '1' } });
    await vi.advanceTimersByTimeAsync(600_000);
    expect(probes).toHaveLength(7);

    // Success also reset the pauses. The eighth probe fails at once and the ninth follows after 5
    // seconds, not 60.
    isUp = false;
    await client.probe();
    await vi.advanceTimersByTimeAsync(5_000);
    expect(probes).toHaveLength(9);
  });

  it('is asked at once when the browser is online again', async () => {
    vi.useFakeTimers();
    const page = new EventTarget();
    vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
    const fetch = vi.fn().mockRejectedValue(new TypeError('Failed to fetch'));
    vi.stubGlobal('fetch', fetch);
    const client = new ServerClient();
    // The first probe is what registers the listener for 'online', so it has to run before the
    // event is sent.
    await client.probe();
    fetch.mockImplementation(async () => Response.json({}));
    page.dispatchEvent(new Event('online'));
    // Moves no time forward, only lets the waiting promises settle, so the 5-second retry can't be
    // what found the server.
    await vi.advanceTimersByTimeAsync(0);
    expect(client.available).toBe(true);
    // An available server is not asked again on waking, and the pending retry was cancelled, so
    // the count stays at two.
    page.dispatchEvent(new Event('online'));
    await vi.advanceTimersByTimeAsync(60_000);
    expect(fetch).toHaveBeenCalledTimes(2);
  });
});
