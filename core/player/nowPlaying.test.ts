/*
 * Checks what NowPlaying hands to the browser's media session and to the platform's notification,
 * and what comes back from media keys. The session is a plain object shared by the tests, while
 * the notification's two calls are spied on. Artwork comes through playerPorts, which a test may
 * replace and the clean-up puts back to having none.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nowPlayingNotification } from '@/core/platform';
import { NowPlaying } from './nowPlaying';
import { song } from './player.fixture';
import { playerPorts } from './ports';

const session = {
  metadata: null as { title: string; artwork: unknown[] } | null,
  playbackState: 'none',
  keys: new Map<string, (details: object) => void>(),
  setActionHandler(key: string, press: (details: object) => void) {
    // Behaves like a browser that doesn't know this key; bind must not let the error escape, or
    // the player would get no keys at all.
    if (key === 'seekto') throw new TypeError('Unknown key');
    this.keys.set(key, press);
  },
};
const notification = vi.spyOn(nowPlayingNotification, 'update');
const cleared = vi.spyOn(nowPlayingNotification, 'clear');

beforeEach(() => {
  vi.stubGlobal('navigator', { mediaSession: session });
  vi.stubGlobal(
    'MediaMetadata',
    class {
      constructor(fields: object) {
        Object.assign(this, fields);
      }
    },
  );
  notification.mockClear();
  cleared.mockClear();
});
afterEach(() => {
  vi.unstubAllGlobals();
  playerPorts.artworkUrl = async () => undefined;
});

test('of two quick songs only the later one is shown, however late its picture comes', async () => {
  // The first song's picture takes 20 ms and the second's 1 ms, so the first publish finishes its
  // wait last and has to notice that it is outdated.
  playerPorts.artworkUrl = async (id) => {
    await new Promise((resolve) => setTimeout(resolve, id === 'slow' ? 20 : 1));
    return `/${id}`;
  };
  const display = new NowPlaying();
  await Promise.all([
    display.publish(song('a', { artworkId: 'slow' }), true),
    display.publish(song('b', { artworkId: 'quick' }), true),
  ]);
  expect(session.metadata).toMatchObject({ title: 'b', artwork: [{ src: '/quick' }] });
  expect(notification.mock.calls.map(([{ title }]) => title)).toEqual(['b']);
});

test('the notification shows a note for the album, and of a live stream no time', async () => {
  const display = new NowPlaying();
  await display.publish(song('a', { album: 'Album' }), false, {
    note: 'Waiting',
    positionMs: -3.4,
  });
  await display.publish(song('s', { source: 'stream' }), true, { positionMs: 3000 });
  const [[waiting, , at], [stream, , live]] = notification.mock.calls as [
    Parameters<typeof nowPlayingNotification.update>,
    Parameters<typeof nowPlayingNotification.update>,
  ];
  // The note takes the album's place, and a position slightly below zero is shown as 0.
  expect([waiting.album, waiting.durationMs, at?.positionMs]).toEqual(['Waiting', 200_000, 0]);
  // A stream gets neither length nor position, although a position of 3000 ms was passed in.
  expect([stream.durationMs, live?.positionMs]).toEqual([undefined, undefined]);
});

test('a notification that was taken away comes back with the next music', async () => {
  const display = new NowPlaying();
  await display.publish(song('a'), true);
  await display.publish(song('a'), false, { dismiss: true });
  await display.publish(song('b'), false);
  // The paused song b adds no update after the dismissal: the one counted here is from song a, and
  // it takes playing music to bring the second.
  expect([notification.mock.calls.length, cleared.mock.calls.length]).toEqual([1, 1]);
  await display.publish(song('b'), true);
  expect(notification).toHaveBeenCalledTimes(2);
});

test('media keys reach the player, where the platform knows them', () => {
  const pressed: unknown[] = [];
  // Records the milliseconds where a key passes some, else the key's name, so one list shows both
  // which action ran and with what.
  const press = (name: string) => (ms?: number) => pressed.push(ms === undefined ? name : ms);
  new NowPlaying().bind({
    play: press('play'),
    pause: press('pause'),
    stop: press('stop'),
    next: press('next'),
    prev: press('prev'),
    seek: press('seek'),
    seekBy: press('seekBy'),
  });
  session.keys.get('nexttrack')?.({});
  session.keys.get('seekbackward')?.({});
  session.keys.get('seekforward')?.({ seekOffset: 30 });
  // Without an offset from the browser a seek key moves 10 s; a given one is in seconds, so 30
  // becomes 30,000 ms, and backward turns the sign.
  expect(pressed).toEqual(['next', -10_000, 30_000]);
});
