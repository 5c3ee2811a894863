/*
 * Checks what happens to songs that may play only while seen, once the app leaves the screen or
 * the video is hidden. `watching` starts a queue on a real player with silent outputs and the rule
 * that YouTube songs need the screen. Fake timers then stand in for the minutes away, and the
 * tests read the player's state and the output.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeOutput, song, testPlayer } from './player.fixture';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const minutes = 60_000;
const video = (id: string) => song(id, { source: 'youtube' });

/**
 * The output and the rule are in place before the queue starts, so a video that comes first
 * already plays through `youTube`.
 */
async function watching(...tracks: ReturnType<typeof song>[]) {
  const test = testPlayer();
  const youTube = new FakeOutput('youtube', ['youtube']);
  test.player.registerAdapter(youTube);
  test.player.setScreenOnly(({ source }) => source === 'youtube');
  await test.player.playQueue(tracks);
  return { ...test, youTube };
}

// The two cases lie on either side of the limit of 600000 ms: 9 minutes are 540000, 11 are 660000.
test.each([
  { away: 9, waiting: undefined, status: 'playing' },
  { away: 11, waiting: 'resume', status: 'paused' },
])('after $away minutes off screen a video is $status', async ({ away, waiting, status }) => {
  const { player, youTube } = await watching(video('v'));
  player.setOnScreen(false);
  expect(player.state).toMatchObject({ status: 'paused', waiting: 'screen' });
  await vi.advanceTimersByTimeAsync(away * minutes);
  player.setOnScreen(true);
  // Moves the clock by nothing, but lets the promises of a start run to their end.
  await vi.advanceTimersByTimeAsync(0);
  expect([player.state.status, player.state.waiting]).toEqual([status, waiting]);
  expect(youTube.playing).toBe(status === 'playing');
});

test('hiding the video goes on with a song that can play, and keeps the video for later', async () => {
  const { player, youTube } = await watching(video('v'), video('w'), song('a'));
  player.setVideoHidden(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(player.state).toMatchObject({ status: 'playing', track: { id: 'a' } });
  expect(player.state.queue.map(({ id }) => id)).toEqual(['a', 'v', 'w']);
  expect(youTube.playing).toBe(false);
});

test('with only videos left, hiding waits and showing plays on', async () => {
  const { player } = await watching(video('v'), video('w'));
  player.setVideoHidden(true);
  expect(player.state).toMatchObject({ status: 'paused', waiting: 'video', track: { id: 'v' } });
  player.setVideoHidden(false);
  await vi.advanceTimersByTimeAsync(0);
  expect(player.state).toMatchObject({ status: 'playing', waiting: undefined });
});

test('songs come before videos while the app is off screen', async () => {
  const { player, decks } = await watching(song('a'), video('v'), song('b'));
  player.setOnScreen(false);
  // Ends song a on the first deck. The video is next in the order given, yet b has to follow.
  decks[0].end();
  await vi.advanceTimersByTimeAsync(0);
  expect(player.state).toMatchObject({ status: 'playing', track: { id: 'b' } });
});
