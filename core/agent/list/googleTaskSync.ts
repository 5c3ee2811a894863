/*
 * Copies changes from Google Tasks into the list, one way only. A sync runs when the connection is
 * on, the server client is ready and ten minutes have passed; it then notes which items already
 * have a task, fetches the tasks and merges them. The merge matches by task id: completed tasks
 * tick items off, open ones update or add them, and vanished ones dismiss them.
 */
import { changeKv, getKv, getSettings, type ListItem } from '@/core/db';
import {
  addListItem,
  allListItems,
  dismissListItem,
  isListItemClosed,
  type ListItemPatch,
  markListItemDone,
  updateListItem,
} from '@/core/memory';
import { serverClient } from '@/core/server';
import { cleanText, dayKey, minuteMs } from '@/core/text';
import { type GoogleTask, type GoogleTasks, getActionsStatus, googleTasksCached } from '../actions';

const syncedKey = 'tracker:gtasks-at';
const pauseMs = 10 * minuteMs;

/** Brings what changed in the listener's Google Tasks to Your list. */
export async function syncGoogleTasks(now = Date.now()): Promise<void> {
  const { tasks: isOn, taskLists } = (await getSettings()).connections.actions ?? {};
  if (!isOn || !serverClient.ready) return;
  const last = (await getKv<number>(syncedKey))?.value ?? 0;
  if (now - last < pauseMs) return;
  // Only a clear false stops the sync; an unknown status, when the server could not be asked, lets
  // it go on.
  if ((await getActionsStatus())?.tasks === false) return;
  // The time is stored before Google is asked, so a failed sync also waits ten minutes before the
  // next try.
  await changeKv<number>(syncedKey, () => now);
  // A task made while Google answers isn't in the answer: that doesn't mean it was deleted.
  const linked = (await allListItems()).flatMap((item) => item.gtask?.taskId ?? []);
  await mergeGoogleTasks(await googleTasksCached(0), taskLists, now, linked);
}

/** The local day an item is due. */
const dueDay = ({ due = '' }: ListItem) =>
  due.length > 10 && !Number.isNaN(Date.parse(due)) ? dayKey(Date.parse(due)) : due;

/** `linked` are the tasks that had an item before Google was asked: only they may be missed. */
async function mergeGoogleTasks(
  { lists, tasks }: GoogleTasks,
  chosen: readonly string[] = [],
  now = Date.now(),
  linked: readonly string[] = [],
): Promise<{ added: number; closed: number }> {
  // An empty choice means every list is in scope.
  const inScope = new Set(
    lists.map(({ id }) => id).filter((id) => !chosen.length || chosen.includes(id)),
  );
  const items = new Map(
    (await allListItems()).flatMap((item) => (item.gtask ? [[item.gtask.taskId, item]] : [])),
  );
  let added = 0;
  let closed = 0;
  for (const task of tasks) {
    if (!inScope.has(task.listId)) continue;
    const item = items.get(task.id);
    if (task.status === 'completed') {
      // A task completed before it ever had an item is not added, and an item closed here stays as
      // it is.
      if (!item || isListItemClosed(item)) continue;
      await markListItemDone(item.id, 'google', now);
      closed++;
    } else if (item) {
      const patch = changesOf(task, item);
      if (patch) await updateListItem(item.id, patch, now);
    } else if (cleanText(task.title)) {
      const listTitle = lists.find(({ id }) => id === task.listId)?.title;
      const { op } = await addListItem(proposalOf(task, listTitle), now);
      if (op === 'added') added++;
    }
  }

  const there = new Set(tasks.map(({ id }) => id));
  for (const [taskId, item] of items) {
    // The task must be absent from the whole answer, not just from the chosen lists. The scope
    // check below keeps items of lists that were not chosen from being dismissed.
    const gone = linked.includes(taskId) && !there.has(taskId);
    if (gone && inScope.has(item.gtask?.listId ?? '') && !isListItemClosed(item)) {
      await dismissListItem(item.id, now);
    }
  }
  return { added, closed };
}

/** Google keeps no time: a reminder for nine o'clock stays one while its day is the same. */
function changesOf({ title, due }: GoogleTask, item: ListItem): ListItemPatch | undefined {
  const day = due?.slice(0, 10);
  const what = cleanText(title);
  // Only an item that came from Google Tasks takes over a new title; one that began elsewhere and
  // was linked later keeps its own wording.
  const renamed = item.source.type === 'gtask' && what && what !== item.what;
  // An item due on March 6 at nine, local time, gives 2026-03-06, and so does a task due
  // 2026-03-06T00:00:00.000Z: nothing moved, so the time and reminder stay. A task without a date
  // never clears the item's.
  const moved = day && day !== dueDay(item);
  if (!renamed && !moved) return undefined;
  return {
    ...(renamed && { what }),
    ...(moved && { due: day, dueAllDay: true, remindAt: undefined }),
  };
}

function proposalOf({ id, listId, title, due, link, listTitle }: GoogleTask, list = listTitle) {
  const label = `Google Tasks: ${list ?? 'My Tasks'}`;
  return {
    what: title,
    kind: due ? 'deadline' : 'todo',
    ...(due && { due: due.slice(0, 10), dueAllDay: true }),
    source: { type: 'gtask', id, link, label },
    gtask: { listId, taskId: id },
  } as const;
}
