/*
 * Checks provider requests against a local peer whose routes fail in different ways, and the
 * wording of `providerErrorText` by itself from a table of statuses and bodies. The tests compare
 * the messages themselves, so a change of wording in the code has to be made here as well.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Peer, startPeer } from '@/bench/peer';
import { joinUrl, providerGetJson, providerPostBlob } from './provider';
import { providerErrorText } from './providerError';

let peer: Peer;
beforeAll(async () => {
  // `/slow` never settles, so a timeout or a cancel has to end it. `/fine` and `/proxied` set no
  // status, and the tests expect an error from them all the same.
  peer = await startPeer({
    'GET /slow': () => new Promise(() => {}),
    'GET /text': () => ({ body: 'Welcome' }),
    'GET /page': () => ({ body: '<!DOCTYPE html><p>Sign in to the hotel</p>' }),
    'GET /fine': () => ({ json: { error: { message: 'Your credit is used up' } } }),
    'GET /key': ({ headers }) => ({
      status: 401,
      json: { error: { message: `Wrong key: ${String(headers.authorization).slice(7)}.` } },
    }),
    'GET /proxied': () => ({
      headers: { 'x-tb-proxy-error': '1' },
      json: { error: { message: 'No such host' } },
    }),
    'GET /busy': () => ({ status: 503, json: { detail: 'Model not loaded' } }),
    'POST /speech': () => ({ body: '' }),
  });
});
afterAll(() => peer.stop());

// A body of 300 letters comes out as 200 with no status after them, and an empty 500 is left with
// the status alone.
it.each([
  [401, '{"error":{"message":"Invalid key"}}', 'Invalid key (HTTP 401)'],
  [401, 'no', 'The provider refused the key (HTTP 401)'],
  [404, '', 'Not found: check the address and model (HTTP 404)'],
  [500, 'x'.repeat(300), 'x'.repeat(200)],
  [500, '', 'HTTP 500'],
  [400, '[{"error":{"code":400,"message":"No such model"}}]', 'No such model (HTTP 400)'],
  [422, '{"detail":[{"loc":["body"],"msg":"Field required"}]}', 'Field required (HTTP 422)'],
  [500, '{"error":"{\\"message\\":\\"Out of memory\\"}"}', 'Out of memory (HTTP 500)'],
  [502, '<html><title>502</title></html>', 'The provider answered with a web page (HTTP 502)'],
  [500, '{"trace":[1]}', 'The provider gave an answer Tembrel cannot read (HTTP 500)'],
])('%i %s reads as a sentence', (status, body, text) => {
  expect(providerErrorText(status, body)).toBe(text);
});

it('says what went wrong with a provider', async () => {
  // The slashes at the end of the base and the one before the path are for `joinUrl` to trim.
  const get = (path: string, timeoutMs?: number) =>
    providerGetJson(joinUrl(`${peer.url}//`, path), {}, { timeoutMs });
  await expect(get('/slow', 50)).rejects.toThrow('The provider took too long to answer');
  await expect(get('/text')).rejects.toThrow('The provider gave an answer Tembrel cannot read');
  await expect(get('/page')).rejects.toThrow('The provider answered with a web page (HTTP 200)');
  await expect(get('/fine')).rejects.toThrow('Your credit is used up');
  // The peer's `slice(7)` drops `Bearer ` and echoes the bare key, which must be gone from both
  // the message and the stored body.
  await expect(
    providerGetJson(`${peer.url}/key`, { Authorization: 'Bearer bench-secret' }),
  ).rejects.toMatchObject({
    message: 'Wrong key: …. (HTTP 401)',
    body: expect.not.stringContaining('secret'),
  });
  await expect(get('/proxied')).rejects.toThrow('No such host');
  await expect(get('/busy')).rejects.toMatchObject({
    name: 'ProviderError',
    status: 503,
    message: 'Model not loaded (HTTP 503)',
  });
  await expect(providerPostBlob(`${peer.url}/speech`, {})).rejects.toThrow(
    'The voice came back empty',
  );
  // This is the browser's wording: with neither desktop nor phone running, CORS is among the
  // checks and the device's network is not.
  await expect(providerGetJson('http://localhost:1/models')).rejects.toThrow(
    'Could not reach localhost:1. Check the address, that it is running, and that it allows this app (CORS).',
  );
  // Without a scheme, `localhost:` is read as one and the host is empty, so the whole address is
  // named.
  await expect(providerGetJson('localhost:1/models')).rejects.toThrow(
    'Could not reach localhost:1/models. Check the address',
  );
});

it('gives a cancel back as it came', async () => {
  const reason = new Error('Out of time');
  const signal = AbortSignal.abort(reason);
  // `toBe` asks for the very same object, so the cancel must not be wrapped in a `ProviderError`.
  await expect(providerGetJson(`${peer.url}/slow`, {}, { signal })).rejects.toBe(reason);
});
