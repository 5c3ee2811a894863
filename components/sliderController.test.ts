/*
 * Plays pointer, control and key events into SliderController without a page and compares the log
 * of its callbacks, order included. A bare number is a live change, "commit" marks a final value,
 * and "held" and "free" come from onActive.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SliderController, type SliderPointer } from './sliderController';

// The fake clock drives Date.now as well as the timers, and the quiet time after a touch is
// measured with it.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A slider from 0 to 1 whose thumb's centre goes from x 0 to x 100. */
function slider({ step = 0.01, disabled = false } = {}) {
  const log: string[] = [];
  const controller = new SliderController(() => ({
    min: 0,
    max: 1,
    step,
    disabled,
    // Half of the 14 px thumb hangs over at each end. For x 30 the fraction is (30 + 7 - 7) / (114
    // - 14), or 0.3, so a pixel reads as a hundredth.
    box: () => ({ left: -7, width: 114 }),
    onChange: (value) => log.push(`${value}`),
    onCommit: (value) => log.push(`commit ${value}`),
    onActive: (active) => log.push(active ? 'held' : 'free'),
  }));
  return { controller, log };
}

const finger = (clientX: number, clientY = 0): SliderPointer => ({
  pointerId: 7,
  pointerType: 'touch',
  clientX,
  clientY,
});
const mouse: SliderPointer = { pointerId: 1, pointerType: 'mouse', clientX: 0, clientY: 0 };

// In the drag, 3 px across is too little to start and 10 px is enough; from then on it stays a
// drag, even at 25 across and 30 down. "free" precedes the last change because the slider is let
// go before the final value is picked. The tap takes x 30, where it began, not 33. The swipe that
// returns to its start is no tap, since its farthest reach of 40 px counts.
test.each<{ name: string; moves: [number, number][]; up: [number, number]; log: string[] }>([
  {
    name: 'a drag changes live and commits where it ends',
    moves: [
      [33, 0],
      [40, 2],
      [55, 30],
    ],
    up: [60, 30],
    log: ['held', '0.4', '0.55', 'free', '0.6', 'commit 0.6'],
  },
  {
    name: 'a tap sets where it began',
    moves: [[32, 3]],
    up: [33, 6],
    log: ['held', 'free', '0.3', 'commit 0.3'],
  },
  {
    name: 'a swipe down the page changes nothing',
    moves: [
      [34, 12],
      [36, 40],
    ],
    up: [38, 90],
    log: ['held', 'free'],
  },
  { name: 'nor does one that comes back', moves: [[30, 40]], up: [30, 0], log: ['held', 'free'] },
])('$name', ({ moves, up, log: expected }) => {
  const { controller, log } = slider();
  controller.pointerDown(finger(30));
  for (const [x, y] of moves) controller.pointerMove(finger(x, y));
  controller.pointerUp(finger(...up));
  expect(log).toEqual(expected);
});

test('a touch that the browser takes for scrolling commits nothing; a drag it cuts off does', () => {
  const { controller, log } = slider();
  controller.pointerDown(finger(30));
  // 9 px down and 1 across is no drag, so the cancel drops the press without a value.
  controller.pointerMove(finger(31, 9));
  controller.pointerCancel(finger(31, 9));
  expect(log).toEqual(['held', 'free']);
  controller.pointerDown(finger(30));
  controller.pointerMove(finger(50));
  controller.pointerCancel(finger(50));
  expect(log.slice(2)).toEqual(['held', '0.5', 'free', 'commit 0.5']);
});

test("the control's late events after a touch are ignored for half a second", () => {
  const { controller, log } = slider();
  controller.pointerDown(finger(30));
  controller.pointerUp(finger(30));
  // Clears what the tap itself logged, leaving only what the late events might add.
  log.length = 0;
  controller.input(0.9);
  controller.change(0.9);
  // The quiet time ends exactly at 500 ms, so the next change counts.
  vi.advanceTimersByTime(500);
  expect(log).toEqual([]);
  controller.change(0.8);
  // A change with no input before it commits its own value and reports no live one.
  expect(log).toEqual(['commit 0.8']);
});

test('a mouse drag commits once, at the latest 150 ms after the release', () => {
  const { controller, log } = slider();
  controller.pointerDown(mouse);
  // The mouse is left to the control, so its values arrive as input events and "held" is not
  // logged.
  for (const value of [0.1, 0.2, 0.3]) controller.input(value);
  controller.pointerUp(mouse);
  vi.advanceTimersByTime(149);
  expect(log).toEqual(['0.1', '0.2', '0.3']);
  vi.advanceTimersByTime(1);
  // Nothing is pending after the timer has fired, so losing focus adds no second commit.
  controller.blur();
  expect(log).toEqual(['0.1', '0.2', '0.3', 'commit 0.3']);
});

test('a key commits when it is released, or once it rests', () => {
  const { controller, log } = slider();
  controller.input(0.1);
  controller.input(0.2);
  controller.keyUp();
  controller.input(0.3);
  // No key release follows 0.3, so the idle time of 600 ms commits it.
  vi.advanceTimersByTime(600);
  expect(log).toEqual(['0.1', '0.2', 'commit 0.2', '0.3', 'commit 0.3']);
});

test('a held drag commits after five seconds, and a new gesture settles the one before', () => {
  const { controller, log } = slider({ step: 0.1 });
  controller.pointerDown(finger(0));
  controller.pointerMove(finger(31));
  // The commit does not end the press: the same finger can go on dragging afterwards.
  vi.advanceTimersByTime(5000);
  expect(log).toEqual(['held', '0.3', 'commit 0.3']);
  // x 200 lies beyond the track and is held to the maximum, 1.
  controller.pointerMove(finger(200));
  // Another pointer goes down before the first is released, so the pending 1 is committed before
  // the new press begins.
  controller.pointerDown({ ...finger(0), pointerId: 8 });
  expect(log.slice(3)).toEqual(['1', 'commit 1', 'held']);
});

test('a disabled slider does not take the pointer', () => {
  const { controller, log } = slider({ disabled: true });
  controller.pointerDown(finger(30));
  // No press was recorded, so the release finds nothing to end.
  controller.pointerUp(finger(30));
  expect(log).toEqual([]);
});
