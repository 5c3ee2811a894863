/*
 * Checks the platform layer against fake shells: speech, clips, requests, the notification, deep
 * links and the desktop's helper. The layer reads the shell's object while its modules load, so a
 * test sets the global first, clears the module cache and only then imports. Timers are fake, so
 * retries and waits pass only when a test advances them.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PhonePlugins } from './phone';

/** The platform layer as it loads inside a shell. */
async function inPhone(plugins: { [Name in keyof PhonePlugins]?: object }) {
  globalThis.tembrelPhone = {
    platform: 'android',
    // The cast lets a test give only the methods it needs. A plug-in it doesn't name comes out as
    // undefined, as on a phone that lacks it.
    plugin: (name) => plugins[name] as never,
  };
  // Module state such as counters and cached voices would otherwise carry over from the test
  // before.
  vi.resetModules();
  return import('./index');
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('location', new URL('http://localhost/'));
  vi.stubGlobal('window', new EventTarget());
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  globalThis.tembrelPhone = undefined;
  globalThis.tembrelDesktop = undefined;
});

describe('speaking with the phone’s own voice', () => {
  it('speaks the latest line only, once the engine is up', async () => {
    const voices = [{ voiceURI: 'en-gb-x-gba-local', name: '', lang: 'en-GB', localService: true }];
    const speak = vi
      .fn()
      .mockRejectedValueOnce(new Error('Not yet initialized'))
      .mockResolvedValue(undefined);
    const getSupportedVoices = vi.fn(async () => ({ voices }));
    const { nativeSpeech } = await inPhone({ TextToSpeech: { speak, getSupportedVoices } });
    const done: string[] = [];
    const say = (text: string, voiceId?: string) =>
      nativeSpeech.speak({ text, voiceId, rate: 9, onCompleted: () => done.push(text) });

    // Line one finds its voice but sees that line two has raised the counter, so it ends before it
    // reaches the engine. Line two finds no voice called gone, even after a refresh, and falls
    // back to -1.
    const both = Promise.all([say('one', 'en-gb-x-gba-local'), say('two', 'gone')]);
    // The engine refuses the first call, and the retry comes after exactly this pause.
    await vi.advanceTimersByTimeAsync(250);
    await both;
    expect(done).toEqual(['two']);
    // Both calls are line two: the refused one and its retry. With no known voice and no language
    // given it falls back to en-US, and the rate of 9 is cut to 2.
    expect(speak.mock.calls.map(([request]) => request.text)).toEqual(['two', 'two']);
    expect(speak).toHaveBeenLastCalledWith(
      expect.objectContaining({ voice: -1, lang: 'en-US', rate: 2 }),
    );
    // The voice has no name of its own, so its label is built from en-GB and from the gba after
    // `-x-` in its URI.
    expect(await nativeSpeech.voices({ language: 'en' })).toMatchObject([
      { name: 'British English · GBA', local: true },
    ]);
  });

  it('calls a line spoken only if no newer one was asked for', async () => {
    const speak = vi.fn().mockRejectedValue(new Error('Not yet initialized'));
    // The voices never arrive, so line two raises the counter but gets no further. Line one must
    // notice by itself, on its retry, that it is no longer the latest.
    const getSupportedVoices = () => new Promise(() => {});
    const { nativeSpeech } = await inPhone({ TextToSpeech: { speak, getSupportedVoices } });
    const onCompleted = vi.fn();
    const line = nativeSpeech.speak({ text: 'one', onCompleted });
    // Lets line one reach the engine and be refused before line two is asked for.
    await vi.advanceTimersByTimeAsync(0);
    void nativeSpeech.speak({ text: 'two', voiceId: 'ada' });
    await vi.advanceTimersByTimeAsync(250);
    await line;
    expect(onCompleted).not.toHaveBeenCalled();
  });

  it('ends a line that is stopped without calling it spoken', async () => {
    // The engine never answers, so only `stop` can end the line.
    const speak = vi.fn(() => new Promise(() => {}));
    const { nativeSpeech } = await inPhone({ TextToSpeech: { speak, stop: async () => {} } });
    const onCompleted = vi.fn();
    const line = nativeSpeech.speak({ text: 'one', onCompleted });
    await vi.advanceTimersByTimeAsync(0);
    await nativeSpeech.stop();
    await line;
    expect(onCompleted).not.toHaveBeenCalled();
  });
});

it('plays only the newest clip to its end', async () => {
  const playClip = vi.fn(async () => {});
  const { audioFocus, base64Decode } = await inPhone({ TembrelAudio: { playClip } });
  // The values wrap after 255, so every byte value occurs. The length leaves 2 over when divided
  // by 3, so the base64 needs padding too.
  const bytes = Uint8Array.from({ length: 70_001 }, (_, at) => at);
  const clip = new Blob([bytes], { type: 'audio/OGG; codecs=opus' });
  const ended: string[] = [];
  const play = (name: string) => audioFocus.playClip(clip, { onCompleted: () => ended.push(name) });
  // The replaced clip also answers true; only its `onCompleted` stays silent.
  expect(await Promise.all([play('first'), play('second')])).toEqual([true, true]);
  expect(ended).toEqual(['second']);
  const [sent] = playClip.mock.lastCall as unknown as [{ base64: string; ext: string }];
  expect(sent.ext).toBe('ogg');
  expect(base64Decode(sent.base64)).toEqual(bytes);
});

// Status 0 is none a `Response` accepts, so 502 is expected. Base64 is decoded even with a line
// break in it, an error's text stays as it is, and parsed JSON becomes text again.
it.each([
  [{ status: 204, data: '' }, 204, ''],
  [{ status: 0, data: 'b2s=' }, 502, 'ok'],
  [{ status: 200, data: 'b2\ns=' }, 200, 'ok'],
  [{ status: 500, data: 'fail' }, 500, 'fail'],
  [{ status: 200, data: { a: 1 } }, 200, '{"a":1}'],
])('a write from the phone answers %j', async (answer, status, text) => {
  const request = vi.fn(async () => answer);
  const { nativeFetch } = await inPhone({ Http: { request } });
  const response = await nativeFetch('https://api.example/v1', { method: 'POST', body: '{}' });
  expect([response.status, await response.text()]).toEqual([status, text]);
  expect(request).toHaveBeenCalledWith(
    expect.objectContaining({ headers: { 'content-type': 'text/plain;charset=UTF-8' } }),
  );
});

it('sends a long text from the phone as a text', async () => {
  const request = vi.fn(async () => ({ status: 204, data: '' }));
  const { nativeFetch } = await inPhone({ Http: { request } });
  const body = new Blob(['{"a":', '1}'], { type: 'application/json' });
  await nativeFetch('https://api.example/v1', { method: 'PUT', body });
  expect(request).toHaveBeenCalledWith(expect.objectContaining({ data: '{"a":1}' }));
});

it('sends a song’s picture to the notification once', async () => {
  const updateNowPlaying = vi.fn(async () => {});
  const { nowPlayingNotification } = await inPhone({
    TembrelAudio: {
      updateNowPlaying,
      clearNowPlaying: async () => {},
      addListener: async () => {},
    },
  });
  const artworkUrl = 'https://covers.example/1.png';
  // A duration of 0 counts as unknown and must not be sent, whereas the position of 0 in the
  // second update must be.
  const song = { title: 'Low Tide', artist: 'Dusk', durationMs: 0, artworkUrl };
  await nowPlayingNotification.update(song, true);
  await nowPlayingNotification.update(song, false, { positionMs: 0, canNext: false });
  await nowPlayingNotification.clear();
  await nowPlayingNotification.update(song, true);
  const artworkKey = expect.any(String);
  const sent = { title: 'Low Tide', artist: 'Dusk', canPrev: true, ownAudio: true, artworkKey };
  // The second update carries the key alone. `clear` forgets the picture, so the third sends the
  // address again.
  expect(updateNowPlaying.mock.calls).toEqual([
    [{ ...sent, playing: true, canNext: true, artworkUrl }],
    [{ ...sent, playing: false, canNext: false, positionMs: 0 }],
    [{ ...sent, playing: true, canNext: true, artworkUrl }],
  ]);
});

it('hands a link out once, also to a handler that comes late', async () => {
  let open = (_: { url: string }) => {};
  const { onDeepLink } = await inPhone({
    App: {
      addListener: async (_: string, handler: typeof open) => {
        open = handler;
        return { remove: async () => {} };
      },
      getLaunchUrl: async () => ({ url: 'tembrel://auth?code=1' }),
    },
  });
  // This subscriber is gone before a link arrives, so both links have to wait for the next one.
  const stop = onDeepLink(() => {});
  stop();
  await vi.advanceTimersByTimeAsync(0);
  // The same address also comes as the launch link, yet it may be handed out only once.
  open({ url: 'tembrel://auth?code=1' });
  open({ url: 'tembrel://notion' });
  const links: string[] = [];
  onDeepLink((link) => links.push(link));
  expect(links).toEqual(['tembrel://auth?code=1', 'tembrel://notion']);
  // After this long the same link counts as a new one, which makes it the third.
  vi.advanceTimersByTime(3_001);
  open({ url: 'tembrel://notion' });
  expect(links).toHaveLength(3);
});

it('sends other origins through the desktop’s helper', async () => {
  const fetch = vi.fn(async () => new Response());
  vi.stubGlobal('fetch', fetch);
  globalThis.tembrelDesktop = {
    helper: { url: 'http://127.0.0.1:9', token: 'secret' },
  } as typeof globalThis.tembrelDesktop;
  vi.resetModules();
  const { proxyFetch } = await import('./index');
  await proxyFetch('http://localhost/logo.svg');
  await proxyFetch('blob:http://localhost/1');
  // The address is encoded whole, so its own `?a=b` stays part of the `url` parameter. The page's
  // own address and the blob go out directly.
  await proxyFetch('https://api.example/v1?a=b');
  expect(fetch.mock.calls.map(([address]: unknown[]) => address)).toEqual([
    'http://localhost/logo.svg',
    'blob:http://localhost/1',
    'http://127.0.0.1:9/proxy?url=https%3A%2F%2Fapi.example%2Fv1%3Fa%3Db',
  ]);
  const [, request] = fetch.mock.lastCall as unknown as [string, RequestInit];
  expect(new Headers(request.headers).get('x-tb-helper')).toBe('secret');
});
