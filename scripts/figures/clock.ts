import type { Page } from 'playwright-core';

export interface Clock {
  /** The longest time in which the page could not answer. */
  blockedMs: number;
  /** Frames that came late. */
  late: number;
  /** From the last press of a key or button to the frame with its result. */
  answerMs: number;
}
declare const clock: Clock;

/** A clock in the page that ticks beside whatever the app does. */
export function installClock(): void {
  const clock: Clock = { blockedMs: 0, late: 0, answerMs: 0 };
  Object.assign(window, { clock });
  let tick = performance.now();
  // With pauses, for a clock that is always busy itself holds up whatever the app waits for; and
  // before all else that waits, as the listener's presses are.
  const nextTick = () => {
    const now = performance.now();
    clock.blockedMs = Math.max(clock.blockedMs, now - tick);
    tick = now;
    void scheduler.postTask(nextTick, { delay: 4, priority: 'user-blocking' });
  };
  nextTick();
  let frame = 0;
  const nextFrame = (at: number) => {
    if (at - frame > 25) clock.late++;
    frame = at;
    requestAnimationFrame(nextFrame);
  };
  requestAnimationFrame(nextFrame);

  let pressed = 0;
  const press = (event: Event) => {
    pressed = event.timeStamp;
  };
  addEventListener('keydown', press, true);
  addEventListener('click', press, true);
  // What the listener waits for: the number of songs found, or the tiles of the albums.
  const results = '.qn-list-bar__count, .qn-tiles';
  new MutationObserver((changes) => {
    const isResult = changes.some(({ target, addedNodes }) =>
      [target.parentElement, target, ...addedNodes].some(
        (node) => node instanceof Element && (node.closest(results) || node.querySelector(results)),
      ),
    );
    if (!isResult || !pressed) return;
    const from = pressed;
    pressed = 0;
    requestAnimationFrame(() =>
      setTimeout(() => {
        clock.answerMs = performance.now() - from;
      }),
    );
  }).observe(document, { subtree: true, childList: true, characterData: true });
}

/** What the clock says of some work and the second after it. */
export async function during(page: Page, work: () => Promise<unknown>): Promise<Clock> {
  await page.evaluate(() => {
    Object.assign(clock, { blockedMs: 0, late: 0, answerMs: 0 });
  });
  await work();
  await page.waitForTimeout(1000);
  return page.evaluate(() => ({ ...clock }));
}
