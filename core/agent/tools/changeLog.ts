import { changeKv, getKv, type ListItem, type MemoryCard } from '@/core/db';
import { deleteCards, deleteListItems, putCard, putListItem } from '@/core/memory';
import { dayMs, lowerFirst } from '@/core/text';
import type { ChangeNote } from '../types';

/** What takes a change back. The names stand in stored logs. */
export type Undo =
  | { op: 'list-remove'; id: string }
  | { op: 'list-restore'; item: ListItem }
  | { op: 'memory-remove'; id: string }
  | { op: 'memory-restore'; card: MemoryCard };

export interface AgentChange extends ChangeNote {
  undo: Undo;
  undone?: true;
}

const logKey = 'agent:changes';
const keptMs = 7 * dayMs;
const keptAtMost = 30;

const recent = (log: unknown, now: number): AgentChange[] =>
  (Array.isArray(log) ? log : []).filter(({ at, undo }) => now - at < keptMs && undo);

const noteOf = ({ id, what, at }: AgentChange): ChangeNote => ({ id, what, at });

export async function recordChange(
  what: string,
  undo: Undo,
  now = Date.now(),
): Promise<ChangeNote> {
  const id = `chg_${now.toString(36)}${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`;
  const change: AgentChange = { id, what: what.slice(0, 160), at: now, undo };
  await changeKv<AgentChange[]>(logKey, (log) => [...recent(log, now), change].slice(-keptAtMost));
  return noteOf(change);
}

/** The changes of the last days, oldest first. */
async function recentChanges(): Promise<AgentChange[]> {
  return recent((await getKv(logKey))?.value, Date.now());
}

/** What can still be undone of the changes since then, newest first. */
export async function changesSince(since: number): Promise<ChangeNote[]> {
  const changes = (await recentChanges()).filter(({ at, undone }) => at >= since && !undone);
  return changes.reverse().map(noteOf);
}

/** Takes back the named change, or else the newest since then. */
export async function undoChange(
  id: string | undefined,
  since = 0,
): Promise<(ChangeNote & { line: string }) | undefined> {
  // Marked before it is undone: two tabs, or two calls of one step, must not undo two changes.
  const mark = async (find: (change: AgentChange) => boolean, undone: true | undefined) => {
    let marked: AgentChange | undefined;
    await changeKv<AgentChange[]>(logKey, (log) => {
      const changes = recent(log, Date.now());
      marked = changes.findLast(find);
      return changes.map((change) => (change === marked ? { ...change, undone } : change));
    });
    return marked;
  };
  const change = await mark(
    (entry) => !entry.undone && (id ? entry.id === id : entry.at >= since),
    true,
  );
  if (!change) return undefined;
  try {
    await takeBack(change.undo);
  } catch (error) {
    await mark((entry) => entry.id === change.id, undefined);
    throw error;
  }
  return { ...noteOf(change), line: undoLine(change.what, change.undo.op) };
}

async function takeBack(undo: Undo): Promise<void> {
  if (undo.op === 'list-remove') await deleteListItems([undo.id]);
  else if (undo.op === 'list-restore') await putListItem(undo.item);
  else if (undo.op === 'memory-remove') await deleteCards([undo.id]);
  else await putCard(undo.card);
}

/** What the host says of it. */
function undoLine(what: string, op: Undo['op']): string {
  const text = /"(.+)"/.exec(what)?.[1];
  const phrase = text && `: ${lowerFirst(text).replace(/[.!]+$/, '')}`;
  if (op === 'list-remove')
    return `Okay, I took ${text ? `"${text}"` : 'that'} back off Your list.`;
  if (op === 'list-restore') {
    return text
      ? `Okay, "${text}" is back on Your list the way it was.`
      : 'Okay, Your list is back the way it was.';
  }
  // A memory that took in what was told anew goes back to what it said before.
  const forgets = op === 'memory-remove' || what.startsWith('Remembered');
  if (forgets)
    return phrase ? `Okay, I won't remember that${phrase}.` : "Okay, I won't remember that.";
  return phrase ? `Okay, I'll remember it again${phrase}.` : "Okay, I'll remember it again.";
}
