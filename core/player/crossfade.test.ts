/*
 * Checks the fade from one song into the next: when it starts, what prevents or cancels it, and
 * when the old deck is let go. `nearTheEnd` plays the first song with an 8 s crossfade and returns
 * `fade`, which reports a position close enough to the end to set it off. The cases then move a
 * fake clock and look at the current track, the events and the decks that sound. Events and deck
 * faults come from the fixture, so that loading and starting can fail separately.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { FakeOutput, song, songs, testPlayer } from './player.fixture';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

async function nearTheEnd(tracks = songs('abc')) {
  const test = testPlayer();
  test.player.setCrossfade(8000);
  await test.player.playQueue(tracks);
  test.heard.length = 0;
  const { player, decks } = test;
  const visit = player.playbackVisit;
  // Reports 7900 ms left, just inside the 8000 ms crossfade.
  return { ...test, visit, fade: () => decks[0].at(player.state.durationMs - 7900) };
}

test('the next song starts while the old one fades, and the old one is let go after it', async () => {
  const { player, decks, heard, visit, fade, sounding } = await nearTheEnd();
  fade();
  // The fade lasts the 7900 ms that were left, and the old deck is released 50 ms later, at 7950.
  // Both still sound at 7940, and at 7960 only the new one does.
  await wait(7940);
  expect(heard).toEqual(['nearend a', 'trackend a', 'trackstart b']);
  expect(player.state).toMatchObject({ status: 'playing', index: 1, track: { id: 'b' } });
  expect(player.playbackVisit).toBe(visit + 1);
  expect(sounding()).toHaveLength(2);
  await wait(20);
  expect(sounding()).toEqual([decks[1]]);
  expect(decks[0].track).toBeUndefined();
});

test('internet radio is live from the crossfade on', async () => {
  const { player, fade } = await nearTheEnd([song('a'), song('b', { source: 'stream' })]);
  fade();
  await wait(100);
  expect(player.state).toMatchObject({ track: { id: 'b' }, live: true, durationMs: 0 });
});

describe('the song plays to its end', () => {
  type Test = Awaited<ReturnType<typeof nearTheEnd>>;
  // Repeat, a pending break and a song for another adapter leave `fadeTarget` without a song. A
  // failed load is noticed later, before `trackend` is emitted, so song a stays current.
  test.each<[why: string, arrange: (test: Test) => void, tracks?: ReturnType<typeof songs>]>([
    ['when it is short', () => {}, songs('ab', { durationMs: 16_000 })],
    ['on repeat', ({ player }) => player.setRepeat('one')],
    ['for a break', ({ player }) => player.holdAfterCurrent(async () => {})],
    [
      'when a service plays the next',
      ({ player }) => player.registerAdapter(new FakeOutput('youtube', ['youtube'])),
      [song('a'), song('b', { source: 'youtube' })],
    ],
    ['when the next does not load', ({ decks }) => decks[1].faults.set('b', new Error('no'))],
  ])('%s', async (_, arrange, tracks) => {
    const test = await nearTheEnd(tracks);
    arrange(test);
    test.fade();
    await wait(100);
    // The same position again: a load that failed once must not be repeated with every time report
    // of this visit.
    test.fade();
    await wait(100);
    expect(test.player.state.track?.id).toBe('a');
    expect(test.sounding()).toEqual([test.decks[0]]);
    expect(test.decks[1].loads.length).toBeLessThan(3);
  });

  // `crossfadeToNext` checks again after loading. A break leaves no target, the move puts c where
  // b was, and the seek leaves more than 8 s to play.
  test.each<[what: string, change: (test: Test) => void]>([
    ['a break is asked for', ({ player }) => player.holdAfterCurrent(async () => {})],
    ['another song moves up', ({ player }) => player.moveInQueue(2, 1)],
    ['the listener goes back', ({ player }) => player.seek(1000)],
  ])('when %s while the next one loads', async (_, change) => {
    const test = await nearTheEnd();
    let loaded = () => {};
    // Holds the load of b open until `loaded` is called, so the change falls between the start of
    // the fade and its second check.
    test.decks[1].gates.set('b', new Promise((resolve) => (loaded = resolve)));
    test.fade();
    change(test);
    loaded();
    await wait(100);
    expect(test.player.state.track?.id).toBe('a');
    expect(test.sounding()).toEqual([test.decks[0]]);
    expect(test.decks[1].track).toBeUndefined();
  });
});

test('a next song that refuses to start is passed over', async () => {
  const { decks, heard, fade, sounding } = await nearTheEnd();
  // The song loads but its `play` rejects. By then a has been announced as ended, so the player
  // can't return to it and goes on to c.
  decks[1].playFaults.set('b', new Error('Refused'));
  fade();
  await wait(1000);
  expect(heard.slice(1)).toEqual(['trackend a', 'error: Refused', 'trackstart c']);
  expect(sounding().map((deck) => deck.track?.id)).toEqual(['c']);
});

test('a pause silences both songs, and "play" goes on with the new one', async () => {
  const { player, decks, fade, sounding } = await nearTheEnd();
  fade();
  await wait(500);
  expect(sounding()).toHaveLength(2);
  player.pause();
  expect(sounding()).toEqual([]);
  await player.play();
  // About 7400 ms of the fade were left at the pause, yet the old song must not come back with
  // "play".
  await wait(200);
  expect(sounding()).toEqual([decks[1]]);
  expect(decks[1].level).toBeCloseTo(0.85);
});

test('a fade goes by the library’s length where the browser guesses a shorter one', async () => {
  const { player, decks } = testPlayer();
  player.setCrossfade(4000);
  await player.playQueue(songs('ab', { durationMs: 60_000 }));
  // The guessed length leaves 2 s, which would start a 4 s fade. The library's 60 s is longer and
  // wins, so 40 s are left.
  decks[0].at(20_000, 22_000);
  await wait(100);
  expect(player.state.track?.id).toBe('a');
  // Now 3500 ms are left by the library's length. The old deck is released after 3550 ms, within
  // the 3600 ms waited in all.
  decks[0].at(56_500, 57_000);
  await wait(100);
  expect(player.state.track?.id).toBe('b');
  await wait(3500);
  expect(decks[0].playing).toBe(false);
});
