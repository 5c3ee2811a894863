/*
 * Keeps the list of toasts on show and a clock for each. `toast` appends an item and returns a
 * handle that dismisses or changes it; when the time runs out, or on a dismissal, the item is
 * first marked as leaving and removed 200 ms later. An id has at most one timer, first for the
 * stay and then for the way out, which is why timers are set through `setTimer`.
 */
import { createStore } from '@/core/flow';

export type ToastTone = 'default' | 'success' | 'error';

export interface ToastInput {
  title: string;
  description?: string;
  tone?: ToastTone;
  action?: { label: string; onClick(): void };
  /** Milliseconds; 0 keeps the toast until it is dismissed. */
  duration?: number;
}

export interface ToastItem extends ToastInput {
  id: number;
  leaving?: true;
}

/** Dismisses the toast. `update` changes it while it is still listed. */
export interface ToastHandle {
  (): void;
  update(patch: Partial<ToastInput>): void;
}

/** How many older toasts stay beside a new one. */
const besideNewest = 2;
/** As long as the toast's way out takes on screen. */
const leaveMs = 200;

export const toastStore = createStore<{ items: ToastItem[] }>(() => ({ items: [] }));

const timers = new Map<number, ReturnType<typeof setTimeout>>();
/**
 * Ids are not used again, so the handle of a toast that is gone can't reach a later one.
 */
let lastId = 0;

function raise(input: string | ToastInput): ToastHandle {
  const item: ToastItem = {
    ...(typeof input === 'string' ? { title: input } : input),
    id: ++lastId,
  };
  const { items } = toastStore.getState();
  // These drop out of the list at once, without a way out, so their clocks must stop too. With 1,
  // 2 and 3 listed, a fourth toast pushes out 1.
  for (const { id } of items.slice(0, -besideNewest)) stopTimer(id);
  toastStore.setState({ items: [...items.slice(-besideNewest), item] });
  startTimer(item);

  const dismiss = () => dismissToast(item.id);
  return Object.assign(dismiss, {
    update(patch: Partial<ToastInput>) {
      const before = find(item.id);
      if (!before) return;
      const after = change(before, patch);
      // The tone counts because it sets the default time. A new title alone leaves the clock
      // running, and a leaving toast keeps its removal timer.
      const sameTime = before.duration === after.duration && before.tone === after.tone;
      if (!sameTime && !after.leaving) startTimer(after);
    },
  });
}

/** A short notice at the bottom of the screen, from anywhere in the app. */
export const toast = Object.assign(raise, {
  success: (title: string, description?: string) => raise({ title, description, tone: 'success' }),
  error: (title: string, description?: string) => raise({ title, description, tone: 'error' }),
});

export function dismissToast(id: number): void {
  const item = find(id);
  if (!item || item.leaving) return;
  change(item, { leaving: true });
  // Takes the place of the timer for the stay, which may still be running after an early
  // dismissal.
  setTimer(id, leaveMs, () => {
    timers.delete(id);
    toastStore.setState(({ items }) => ({ items: items.filter((other) => other.id !== id) }));
  });
}

/**
 * The default applies only when `duration` is undefined, so 0 gets through and means no timer.
 */
function startTimer({ id, tone, duration = tone === 'error' ? 6000 : 4000 }: ToastItem): void {
  if (duration > 0) setTimer(id, duration, () => dismissToast(id));
  else stopTimer(id);
}

function setTimer(id: number, ms: number, run: () => void): void {
  stopTimer(id);
  timers.set(id, setTimeout(run, ms));
}

function stopTimer(id: number): void {
  clearTimeout(timers.get(id));
  timers.delete(id);
}

function find(id: number): ToastItem | undefined {
  return toastStore.getState().items.find((item) => item.id === id);
}

function change(item: ToastItem, patch: Partial<ToastItem>): ToastItem {
  const changed = { ...item, ...patch };
  // Matches by identity, so `item` must be the object that is in the store now, as `find` returns
  // it.
  toastStore.setState(({ items }) => ({
    items: items.map((other) => (other === item ? changed : other)),
  }));
  return changed;
}
