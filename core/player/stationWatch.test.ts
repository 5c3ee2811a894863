/*
 * Drives the watch with a fake media element whose position moves while its server sends. Fake
 * timers run the element's clock and the watch's checks on the same time, so silence can be
 * measured to the second. Connections are counted by calls to load, which a first play does not
 * make.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationWatch } from './stationWatch';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** A station that sounds while its server sends. */
function tune(duration = Number.POSITIVE_INFINITY) {
  const server = { sends: true, connections: 0 };
  const element = {
    ...{ src: '', currentTime: 0, duration, paused: true },
    load: () => void server.connections++,
    play: async () => {
      element.paused = false;
      // Without data the start stays pending, so only the watch's own silence limit can end it.
      if (!server.sends) await new Promise(() => {});
    },
  };
  const clock = setInterval(() => {
    if (server.sends && !element.paused) element.currentTime += 0.5;
  }, 500);
  const lost = vi.fn(() => clearInterval(clock));
  const error = () => new Error('Lost');
  return { server, element, lost, watch: new StationWatch(element, 'radio', lost, error) };
}

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test('a station that falls silent is connected again, twice at most', async () => {
  const { server, element, lost, watch } = tune();
  void watch.play();
  await wait(5);
  server.sends = false;
  // Sound was last noticed at 5 seconds, so the 12 silent seconds are over at 17, between the
  // looks at 15 and 20.
  await wait(10);
  expect(server.connections).toBe(0);
  await wait(5);
  expect(server.connections).toBe(1);
  server.sends = true;
  // More than 60 seconds of sound set the reconnect count back to zero, so two more tries are
  // allowed later: three connections in all.
  await wait(90);
  expect([server.connections, lost.mock.calls.length]).toEqual([1, 0]);

  // It breaks off, and nobody answers any more.
  server.sends = false;
  expect(watch.brokeOff()).toBe(true);
  // The second call finds a reconnect under way and starts no other.
  expect([watch.brokeOff(), server.connections]).toEqual([true, 2]);
  await wait(60);
  expect([server.connections, lost.mock.calls.length]).toEqual([3, 1]);
  expect(element.src).toBe('radio');
});

test('one that never answers fails, one that is paused does not', async () => {
  const { server, lost, watch, element } = tune();
  server.sends = false;
  // The expectation is attached before time moves, so the rejection finds a handler.
  const start = expect(watch.play()).rejects.toThrow('Lost');
  await wait(15);
  await start;
  server.sends = true;
  void watch.play();
  await wait(5);
  // Once a station was heard, a pause renews the silence deadline at every check.
  element.paused = true;
  await wait(60);
  expect([server.connections, lost.mock.calls.length]).toEqual([0, 0]);
});

test('a recording that has an end ends', async () => {
  const { watch } = tune(30);
  void watch.play();
  await wait(5);
  expect(watch.brokeOff()).toBe(false);
});
