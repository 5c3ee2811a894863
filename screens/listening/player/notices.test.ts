/*
 * Checks when tellNotices speaks and when it keeps quiet. A local emitter plays the part of the
 * player, and a mocked toast records what would have been shown.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '@/components';
import type { Track } from '@/core/db';
import { createEmitter } from '@/core/flow';
import type { PlayerEvents, PlayerState } from '@/core/player';
import { tellNotices } from './notices';

// Each toast call returns a new mock, so a test can tell which notice was closed. The mock is
// built inside the factory because vitest hoists vi.mock above the file's own constants.
vi.mock('@/components', async (original) => {
  const toast = Object.assign(
    vi.fn(() => vi.fn()),
    { error: vi.fn() },
  );
  return { ...(await original<object>()), toast };
});

const player = createEmitter<PlayerEvents>();
let stop: () => void;
// Fake timers also drive Date.now, which the error check reads.
beforeEach(() => {
  vi.useFakeTimers();
  stop = tellNotices(player);
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const titles = () =>
  vi.mocked(toast).mock.calls.map(([input]) => (input as { title: string }).title);

test('a failure that repeats itself is told once', () => {
  const fail = () => player.emit('error', new Error('No sound'));
  fail();
  vi.advanceTimersByTime(2000);
  fail();
  expect(toast.error).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(4000);
  fail();
  expect(toast.error).toHaveBeenCalledTimes(2);
});

test('why a song waits is told once for each song, and again after it went on', () => {
  const wait = (waiting: PlayerState['waiting'], id = 'a') =>
    player.emit('state', { waiting, track: { id, title: id } as Track } as PlayerState);
  const video = 'Paused while the video is hidden';
  const resume = 'YouTube paused while Tembrel was closed';
  for (const _ of [1, 2]) wait('video');
  expect(titles()).toEqual([video]);
  // Another song is told anew, but the notice stays open until the waiting ends.
  wait('video', 'b');
  const closed = vi.mocked(toast).mock.results.at(-1)?.value;
  expect(closed).not.toHaveBeenCalled();
  wait(undefined, 'b');
  expect(closed).toHaveBeenCalled();
  wait('video', 'b');
  expect(titles()).toEqual([video, video, video]);
  // A different reason in between does not make the same song's notice new; only a state without
  // waiting does.
  wait('resume');
  wait('screen');
  wait('resume');
  wait(undefined);
  wait('resume');
  expect(titles().slice(3)).toEqual([resume, resume]);
});
