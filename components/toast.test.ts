/*
 * Runs the toast store on fake timers to check how many toasts stay, when each one leaves and how
 * an update affects its clock, and then what `runAction` reports through it. The store and its
 * timers are module state that the tests share, so after each test the timers are run out and the
 * list is emptied.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAction } from './action';
import { toast, toastStore } from './toast';

const titles = () => toastStore.getState().items.map((item) => item.title);

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Has to come before the real timers return, as the pending ones belong to the fake clock.
  // Toasts without a duration have no timer and are removed by the reset of the store.
  vi.runAllTimers();
  toastStore.setState({ items: [] });
  vi.useRealTimers();
});

test('a fourth toast pushes the first one out at once', () => {
  for (const title of ['one', 'two', 'three', 'four']) toast(title);
  expect(titles()).toEqual(['two', 'three', 'four']);
  expect(toastStore.getState().items.some((item) => item.leaving)).toBe(false);
});

test.each([
  [{ title: 'plain' }, 4000],
  [{ title: 'error', tone: 'error' as const }, 6000],
  [{ title: 'own', tone: 'error' as const, duration: 1000 }, 1000],
])('%o leaves after %i ms and is gone 200 ms later', (input, ms) => {
  toast(input);
  // One millisecond short of its time the toast is unchanged; the next one starts its way out.
  vi.advanceTimersByTime(ms - 1);
  expect(toastStore.getState().items).toMatchObject([input]);
  vi.advanceTimersByTime(1);
  expect(toastStore.getState().items).toMatchObject([{ leaving: true }]);
  vi.advanceTimersByTime(200);
  expect(titles()).toEqual([]);
});

test('a new title keeps the time that runs, a new duration starts afresh', () => {
  const saving = toast('Saving');
  vi.advanceTimersByTime(3000);
  saving.update({ title: 'Still saving' });
  // 3900 ms in all, 100 short of the default 4000, so the toast is still listed whether or not the
  // new title restarted the clock.
  vi.advanceTimersByTime(900);
  expect(titles()).toEqual(['Still saving']);
  saving.update({ duration: 2000 });
  vi.advanceTimersByTime(1999);
  expect(toastStore.getState().items[0]?.leaving).toBeUndefined();
  // The one millisecond that was left of 2000, and the 200 of the way out.
  vi.advanceTimersByTime(201);
  expect(titles()).toEqual([]);
  // The handle outlives its toast: an update after the removal must not bring it back.
  saving.update({ title: 'Too late' });
  expect(titles()).toEqual([]);
});

test('without a duration it stays until it is dismissed', () => {
  const stays = toast({ title: 'Held', duration: 0 });
  vi.advanceTimersByTime(3_600_000);
  expect(titles()).toEqual(['Held']);
  stays();
  vi.advanceTimersByTime(200);
  expect(titles()).toEqual([]);
});

test('an action reports how it went and never throws', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(runAction(async () => {}, { success: 'Saved' })).resolves.toBe(true);
  await expect(runAction(() => Promise.reject(new Error('No server')))).resolves.toBe(false);
  // A rejection need not be an `Error`; a bare string becomes the description.
  await expect(runAction(() => Promise.reject('odd'))).resolves.toBe(false);
  expect(toastStore.getState().items).toMatchObject([
    { title: 'Saved', tone: 'success' },
    { title: 'Something went wrong', description: 'No server', tone: 'error' },
    { title: 'Something went wrong', description: 'odd', tone: 'error' },
  ]);
});
