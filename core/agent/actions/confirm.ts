import { sleep } from '@/core/flow';
import type { ServerAction, ServerActionStatus } from '@/core/radio';
import { ApiError, isOfflineError } from '@/core/server';
import { type ActionVia, actionEvents, actionsApi } from './client';
import { forgetGoogleEvents } from './googleCalendar';
import { dropGoogleTasks } from './googleTasks';
import { noteInList } from './linkedItem';

const pollMs = 700;
const endMs = 30_000;
const lateEndMs = 15_000;
const attempts = 3;
const pauseMs = 500;

const finalStatuses: readonly ServerActionStatus[] = [
  'done',
  'failed',
  'cancelled',
  'expired',
  'undone',
  'undo_failed',
];
const isOver = ({ status }: ServerAction) => finalStatuses.includes(status);

function changed(action: ServerAction): ServerAction {
  actionEvents.emit('change', { action });
  return action;
}

const read = (id: string): Promise<ServerAction | undefined> =>
  actionsApi.get(id).then(
    ({ action }) => action,
    () => undefined,
  );

/** The action once it is over, or as it was last seen. */
async function followToEnd(id: string, withinMs: number): Promise<ServerAction | undefined> {
  const until = performance.now() + withinMs;
  let seen: ServerAction | undefined;
  for (;;) {
    seen = (await read(id)) ?? seen;
    if ((seen && isOver(seen)) || performance.now() + pollMs > until) return seen;
    await sleep(pollMs);
  }
}

/** Runs it, at most once: a lost answer may mean that it is done. */
async function execute(action: ServerAction, token: string): Promise<ServerAction | undefined> {
  const { id } = action;
  let isUnanswered = false;
  for (let attempt = 1; attempt <= attempts; attempt++) {
    try {
      return changed((await actionsApi.execute(action, token)).action);
    } catch (error) {
      const status = error instanceof ApiError ? error.status : 0;
      if (status === 401) break;
      isUnanswered ||= status === 0 || status >= 500;
      // "Already run": what is left is to see how it went.
      if (status === 409 && isUnanswered) break;
      await sleep(pauseMs * attempt);
      const seen = await read(id);
      if (seen && seen.status !== 'confirmed') {
        return changed(isOver(seen) ? seen : ((await followToEnd(id, endMs)) ?? seen));
      }
      // Only now: browsers send again by themselves when a connection breaks, and show but the
      // second answer.
      if (status === 409 && seen) throw error;
    }
  }
  const end = await followToEnd(id, lateEndMs);
  return end && changed(end);
}

async function confirm(action: ServerAction, via: ActionVia): Promise<ServerAction | undefined> {
  let answer: { action: ServerAction; token?: string };
  try {
    answer = await actionsApi.confirm(action, via);
  } catch (error) {
    const { status = 0, code = '' } = error instanceof ApiError ? error : {};
    if (status === 410 || code === 'action_expired')
      return changed({ ...action, status: 'expired' });
    if (isOfflineError(error)) return undefined;
    // Another tab or device was first, and carries it out.
    const seen = status === 409 ? await read(action.id) : undefined;
    if (!seen || seen.status === 'proposed') throw error;
    return changed(isOver(seen) ? seen : ((await followToEnd(action.id, endMs)) ?? seen));
  }
  const confirmed = changed(answer.action);
  if (answer.token) return execute(confirmed, answer.token);
  return isOver(confirmed) ? confirmed : followToEnd(action.id, endMs);
}

/** Two taps, or a tap and a spoken yes, are one confirmation. */
const running = new Map<string, Promise<ServerAction | undefined>>();

/**
 * Carries out what the listener said yes to. Gives the action as it ended, or nothing when the
 * server can't be reached; fails when the server refuses.
 */
export function confirmAction(
  action: ServerAction,
  via: ActionVia,
): Promise<ServerAction | undefined> {
  const known = running.get(action.id);
  if (known) return known;
  const work = confirm(action, via)
    .then(async (ended) => {
      if (ended?.status === 'done') await takeIn(ended).catch(() => {});
      return ended;
    })
    .finally(() => running.delete(action.id));
  running.set(action.id, work);
  return work;
}

export const confirmActionByTap = (action: ServerAction) => confirmAction(action, 'tap');

/** What was read before the change is old. */
async function takeIn(done: ServerAction): Promise<void> {
  if (done.type.startsWith('task.')) dropGoogleTasks();
  if (/^(?:calendar|invite)\./.test(done.type)) await forgetGoogleEvents();
  await noteInList(done);
}
