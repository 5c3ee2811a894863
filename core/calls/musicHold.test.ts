/*
 * Checks when music that was silenced for a call comes back, and which song it is. A test player
 * with three queued songs runs on fake timers, so fades and time limits pass only when a test
 * moves the clock. That is why holds are started without waiting for them, and the clock is moved
 * before the sound is checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlayerEngine } from '@/core/player';
import { songs, testPlayer } from '@/core/player/player.fixture';
import { MusicHold } from './musicHold';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function playing() {
  const { player, decks, sounding } = testPlayer();
  await player.playQueue(songs('abc'));
  // Read through a closure at every call, so `offAir` changes what the hold sees between its start
  // and the resume.
  let stationId: string | undefined = 'station';
  const music = new MusicHold({ player, isAnyApp: () => false, stationId: () => stationId });
  const offAir = () => {
    stationId = undefined;
  };
  return { player, decks, sounding, music, offAir };
}

interface Meanwhile {
  player: PlayerEngine;
  offAir(): void;
}

// Each row gives the name, whether music plays afterwards, and what happens while the call lasts.
test.each<[string, boolean, (at: Meanwhile) => unknown]>([
  ['plays on after the call', true, () => {}],
  ['stays off once the station is off the air', false, ({ offAir }) => offAir()],
  ['stays off with an empty queue', false, ({ player }) => player.load([])],
  [
    'stays off when the listener chose another song',
    false,
    ({ player }) => player.load(songs('x')),
  ],
])('the music %s', async (_, playsOn, meanwhile) => {
  const { player, sounding, music, offAir } = await playing();
  void music.hold();
  // Covers the 280 ms fade and the 20 ms after it, when the player is paused.
  await wait(400);
  expect(sounding()).toEqual([]);
  await meanwhile({ player, offAir });
  // Awaited only after the clock has moved: the 1000 ms start limit runs on fake time too.
  const resumed = music.resume();
  await wait(1500);
  expect(await resumed).toBe(playsOn);
  expect(sounding()).toHaveLength(playsOn ? 1 : 0);
  expect(player.state.ducked).toBe(false);
});

test('a call between two songs keeps the next one silent, then lets it play', async () => {
  const { player, decks, sounding, music } = await playing();
  // This promise never settles, so the gap after the first song lasts until something else ends
  // it.
  player.holdAfterCurrent(() => new Promise(() => {}));
  decks[0].end();
  await wait(500);
  void music.hold();
  // As the radio does with every call.
  player.stopVoice();
  await wait(2000);
  expect(sounding()).toEqual([]);
  void music.resume();
  await wait(1500);
  expect(player.state).toMatchObject({ status: 'playing', track: { id: 'b' } });
});

// 100 ms falls inside the fade, before the pause; at 300 ms the wait of 280 + 20 ms has just run
// out.
test.each([100, 300])(
  'a song that ends %i ms into the call gives way to the next after it',
  async (ms) => {
    const { player, decks, sounding, music } = await playing();
    void music.hold();
    await wait(ms);
    decks[0].end();
    await wait(2000);
    expect(sounding()).toEqual([]);
    void music.resume();
    await wait(1500);
    expect(player.state).toMatchObject({ status: 'playing', track: { id: 'b' } });
  },
);

test('nothing plays after a call that began in silence', async () => {
  const { player, sounding, music } = await playing();
  player.pause();
  void music.hold();
  await wait(400);
  // The hold found nothing playing and noted nothing to bring back, so this resolves without
  // moving the clock.
  expect(await music.resume()).toBe(false);
  expect(sounding()).toEqual([]);
});
