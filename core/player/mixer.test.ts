/*
 * Checks which levels and ramps the Mixer sends to fake outputs, on fake time and without an audio
 * graph. The outputs stand for its three ways: plain elements, routed decks and services with
 * ramps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Mixer } from './mixer';
import { FakeOutput } from './player.fixture';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const plainDeck = () =>
  Object.assign(new FakeOutput('audio-a', ['local']), { routed: false, gainValue: 0 });

test('a plain element follows a duck in steps, and then nothing ticks any more', () => {
  const mixer = new Mixer();
  const deck = plainDeck();
  mixer.attach(deck);
  mixer.setDuck(0.18, 400);
  vi.advanceTimersByTime(200);
  expect(deck.level).toBeGreaterThan(0.4);
  expect(deck.level).toBeLessThan(0.6);
  vi.advanceTimersByTime(300);
  // The starting volume of 0.85 times a duck of 0.18.
  expect(deck.level).toBeCloseTo(0.153);
  expect(vi.getTimerCount()).toBe(0);
});

test('a song that starts while the level comes back gets all of it', () => {
  const mixer = new Mixer();
  mixer.setDuck(0, 0);
  mixer.setDuck(1, 600);
  const deck = plainDeck();
  // No level is changed after this, so attaching has to start the ticker that carries the deck up
  // to 0.85.
  mixer.attach(deck);
  vi.advanceTimersByTime(700);
  expect(deck.level).toBeCloseTo(0.85);
});

test('a fade in the audio graph goes on through a duck', () => {
  const ramps: number[][] = [];
  const deck = Object.assign(plainDeck(), {
    routed: true,
    rampVolume: (...ramp: number[]) => ramps.push(ramp),
  });
  const mixer = new Mixer();
  mixer.setDeck(deck, 0);
  mixer.attach(deck);
  mixer.rampDeck(deck, 1, 8000);
  vi.advanceTimersByTime(3000);
  // 3000 of the fade's 8000 ms are over, so the deck is sent the 5000 left, not the duck's 400.
  mixer.setDuck(0.2, 400);
  expect(ramps).toEqual([
    [1, 8000],
    [1, 5000],
  ]);
});

test('a service with ramps of its own is told where to go, also when it joins late', () => {
  const ramps: number[][] = [];
  const service = Object.assign(new FakeOutput('spotify', ['spotify']), {
    rampVolume: (...ramp: number[]) => ramps.push(ramp),
  });
  const mixer = new Mixer();
  mixer.setVolume(0.5, false, 0);
  mixer.setDuck(0.2, 400);
  vi.advanceTimersByTime(100);
  mixer.attach(service);
  // After 100 of 400 ms the duck is at 0.8: 0.5 × 0.8 = 0.4 now, and 0.5 × 0.2 = 0.1 after the
  // remaining 300 ms.
  expect(service.level).toBeCloseTo(0.4);
  expect(ramps).toEqual([[0.1, 300]]);
});
