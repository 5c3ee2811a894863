import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Peer, startPeer } from '@/bench/peer';
import { joinUrl, providerGetJson, providerPostBlob } from './provider';
import { providerErrorText } from './providerError';

let peer: Peer;
beforeAll(async () => {
  peer = await startPeer({
    'GET /slow': () => new Promise(() => {}),
    'GET /text': () => ({ body: 'Welcome' }),
    'GET /proxied': () => ({
      headers: { 'x-tb-proxy-error': '1' },
      json: { error: { message: 'No such host' } },
    }),
    'GET /busy': () => ({ status: 503, json: { detail: 'Model not loaded' } }),
    'POST /speech': () => ({ body: '' }),
  });
});
afterAll(() => peer.stop());

it.each([
  [401, '{"error":{"message":"Invalid key"}}', 'Invalid key (HTTP 401)'],
  [401, 'no', 'The provider refused the key (HTTP 401)'],
  [404, '', 'Not found: check the address and model (HTTP 404)'],
  [500, 'x'.repeat(300), 'x'.repeat(200)],
  [500, '', 'HTTP 500'],
])('%i %s reads as a sentence', (status, body, text) => {
  expect(providerErrorText(status, body)).toBe(text);
});

it('says what went wrong with a provider', async () => {
  const get = (path: string, timeoutMs?: number) =>
    providerGetJson(joinUrl(`${peer.url}//`, path), {}, { timeoutMs });
  await expect(get('/slow', 50)).rejects.toThrow('The provider took too long to answer');
  await expect(get('/text')).rejects.toThrow('The provider gave an answer Tembrel cannot read');
  await expect(get('/proxied')).rejects.toThrow('No such host');
  await expect(get('/busy')).rejects.toMatchObject({
    name: 'ProviderError',
    status: 503,
    message: 'Model not loaded (HTTP 503)',
  });
  await expect(providerPostBlob(`${peer.url}/speech`, {})).rejects.toThrow(
    'The voice came back empty',
  );
  await expect(providerGetJson('http://localhost:1/models')).rejects.toThrow(
    'Could not reach localhost:1. Check the address, that it is running, and that it allows this app (CORS).',
  );
  await expect(providerGetJson('localhost:1/models')).rejects.toThrow(
    'Could not reach localhost:1/models. Check the address',
  );
});

it('gives a cancel back as it came', async () => {
  const reason = new Error('Out of time');
  const signal = AbortSignal.abort(reason);
  await expect(providerGetJson(`${peer.url}/slow`, {}, { signal })).rejects.toBe(reason);
});
