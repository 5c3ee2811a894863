/*
 * Drives the YouTube adapter against a hand-made player, and checks title splitting and the import
 * summary on their own. Embedded takes the place of the API class: it reports ready as soon as it
 * is constructed, writes down commands it gets, and lets a test send states and errors itself.
 * Time is faked, so tests advance the clock to reach the adapter's waits. started gives a test a
 * loaded song, the first player and the list of events heard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Track } from '@/core/db';
import { ServiceAwayError } from '@/core/player';
import { YouTubeAdapter } from './adapter';
import type { EmbeddedOptions, EmbeddedPlayer } from './embedded';
import { youTubeImportSummary } from './imports';
import { splitVideoTitle } from './titles';

// A dash splits artist from song only with space on both sides, so 'AC-DC Live' stays whole and,
// with no channel, gets 'YouTube'. Brackets go only when they hold a known tag: '[4K]' is removed,
// '(live at the pier)' is kept.
test.each([
  ['Dusk - Harbor Lights (Official Music Video)', 'Any', 'Dusk', 'Harbor Lights'],
  ['Dusk – “Low Tide” [4K] | Best of 2020', 'Any', 'Dusk', 'Low Tide'],
  ['Foghorn [Lyrics] | Best of 2020', 'DuskVEVO', 'Dusk', 'Foghorn'],
  ['Foghorn (Remastered 2011)', 'Dusk - Topic', 'Dusk', 'Foghorn'],
  ['Foghorn (live at the pier)', 'Dusk', 'Dusk', 'Foghorn (live at the pier)'],
  ['AC-DC Live', '', 'YouTube', 'AC-DC Live'],
])('%s is a song by its artist', (title, channel, artist, song) => {
  expect(splitVideoTitle(title, channel)).toEqual({ artist, title: song });
});

test('what an import left out is told with its reasons', () => {
  const left = { private: 2, deleted: 0, unavailable: 1, overLimit: 200 };
  expect(youTubeImportSummary({ left, blocked: 1 })).toBe(
    '203 left out: 2 private, 1 unavailable, 200 over the 5,000 limit. 1 cannot play outside YouTube (skipped on air).',
  );
});

/** YouTube's player, moved by hand. */
class Embedded implements Partial<EmbeddedPlayer> {
  static all: Embedded[] = [];
  calls: string[] = [];
  time = 0;

  constructor(
    _: HTMLElement,
    readonly options: EmbeddedOptions,
  ) {
    Embedded.all.push(this);
    // The fields below are already set when this runs, since field initialisers come before the
    // constructor body.
    options.events.onReady({ target: this as unknown as EmbeddedPlayer });
  }
  cueVideoById = (id: string) => void this.calls.push(`cue ${id}`);
  loadVideoById = (id: string, at = 0) => void this.calls.push(`load ${id} ${at}`);
  playVideo = () => void this.calls.push('play');
  pauseVideo = () => void this.calls.push('pause');
  stopVideo = () => void this.calls.push('stop');
  seekTo = (at: number) => void this.calls.push(`seek ${at}`);
  unMute = () => {};
  setVolume = () => {};
  getDuration = () => 200;
  getCurrentTime = () => this.time;
  getIframe = () => ({ style: {} }) as HTMLElement;
  state = (data: number) => this.options.events.onStateChange?.({ data });
  fail = (data: number) => this.options.events.onError({ data });
}

const song = (ref: string) => ({ id: ref, source: 'youtube', ref, durationMs: 200_000 }) as Track;

const adapterWith = (loadApi: () => Promise<never>) =>
  new YouTubeAdapter({
    mount: () => ({}) as HTMLElement,
    scoutMount: () => ({}) as HTMLElement,
    setActive: () => {},
    controls: false,
    loadApi,
  });

async function started() {
  const adapter = adapterWith(async () => Embedded as never);
  const heard: string[] = [];
  for (const event of ['play', 'pause', 'ended', 'error'] as const) {
    adapter.on(event, () => void heard.push(event));
  }
  await adapter.load(song('a'));
  const player = Embedded.all[0] as Embedded;
  return { adapter, player, heard };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('location', { origin: 'http://localhost' });
  // Tests find players by index, so those of an earlier test must go.
  Embedded.all = [];
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a start that stalls is tried once more where it was to begin, and then given up', async () => {
  const { adapter, player } = await started();
  // The 30,000 ms given to seek come back as 30 in both load calls, because the player counts in
  // seconds. Both calls are made within 4 seconds, and the start has failed by 11.
  adapter.seek(30_000);
  const failed = adapter.play().catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(4000);
  expect(player.calls).toEqual(['load a 30', 'load a 30']);
  await vi.advanceTimersByTimeAsync(7000);
  expect(await failed).toBe('YouTube did not start playing. Check your connection and try again.');
});

test('where the network has gone, the other videos are not waited for', async () => {
  const { adapter } = await started();
  vi.stubGlobal('navigator', { onLine: false });
  const failed = adapter.play().catch((error: Error) => error);
  await vi.advanceTimersByTimeAsync(11_000);
  expect(await failed).toBeInstanceOf(ServiceAwayError);
});

test('an error from before the start fails one start; one while it plays fails none', async () => {
  const { adapter, player, heard } = await started();
  // Sent before play, error 150 rejects the first start and is used up by it, so the second start
  // succeeds. Error 5 arrives while playing and is only heard as an event; the load and start
  // after it go through.
  player.fail(150);
  await expect(adapter.play()).rejects.toMatchObject({ kind: 'unplayable', code: 150 });
  const plays = adapter.play();
  await vi.advanceTimersByTimeAsync(50);
  player.state(1);
  await plays;
  player.fail(5);
  expect(heard).toEqual(['play', 'error']);
  await adapter.load(song('a'));
  const again = adapter.play();
  await vi.advanceTimersByTimeAsync(50);
  player.state(3);
  player.state(1);
  await again;
});

// The song lasts 200 seconds. At 199 only 1 second is left, within the 1.5 that EndWatch takes for
// the end; a jump from 199 to 1 exceeds its 4 seconds back; 100 to 101 is neither.
test.each([
  ['stands still at its end', [199, 199], ['play', 'ended']],
  ['begins again', [199, 1], ['play', 'ended']],
  ['plays on', [100, 101], ['play']],
])('a video that %s', async (_, [before = 0, after = 0], events) => {
  const { adapter, player, heard } = await started();
  const plays = adapter.play();
  await vi.advanceTimersByTimeAsync(50);
  player.state(1);
  await plays;
  player.time = before;
  await vi.advanceTimersByTimeAsync(500);
  player.time = after;
  await vi.advanceTimersByTimeAsync(4000);
  expect(heard).toEqual(events);
});

test('a video that will not play here is known before its turn', async () => {
  const { adapter } = await started();
  const probed = adapter.probe(song('b')).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(10);
  // The second player built is the scout's, as the first belongs to the loaded song.
  Embedded.all[1]?.fail(101);
  const text = 'The owner of this video does not allow playback outside YouTube.';
  expect(await probed).toBe(text);
  await expect(adapter.load(song('b'))).rejects.toThrow(text);
  const unanswered = adapter.probe(song('c'));
  // The scout's 8-second limit passes with no answer, and the probe resolves, since an unknown
  // video may still play.
  await vi.advanceTimersByTimeAsync(8000);
  await unanswered;
});

test('without YouTube none of its songs is waited for, and the next time it is tried again', async () => {
  const loadApi = vi.fn(async () => Embedded as never);
  // Only the first call fails; the second reaches the working loader, which shows that the failure
  // was not kept.
  loadApi.mockRejectedValueOnce(new Error('Could not load www.youtube.com (offline or blocked)'));
  const adapter = adapterWith(loadApi);
  await expect(adapter.load(song('a'))).rejects.toThrow(ServiceAwayError);
  await adapter.load(song('a'));
});
