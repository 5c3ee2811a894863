import { apiRequest, serverClient } from '@/core/server';

export interface GoogleTask {
  id: string;
  listId: string;
  listTitle?: string;
  title: string;
  notes?: string;
  /** A day: Google keeps no time. */
  due?: string;
  status?: 'needsAction' | 'completed';
}

export interface GoogleTasks {
  lists: { id: string; title: string }[];
  tasks: GoogleTask[];
}

const maxAgeMs = 20_000;

let read: { tasks: Promise<GoogleTasks>; at: number; account?: string } | undefined;

/** The listener's Google Tasks, read once for all who ask within a few seconds. */
export function googleTasksCached(maxAge = maxAgeMs): Promise<GoogleTasks> {
  const account = serverClient.session?.user.id;
  if (read && read.account === account && Date.now() - read.at < maxAge) return read.tasks;
  const path = '/api/google/tasks';
  const tasks = apiRequest<GoogleTasks>('GET', path, undefined, { timeoutMs: 20_000 });
  const asked = { tasks, at: Date.now(), account };
  read = asked;
  // A failure is told to who waits for it, and not kept.
  tasks.catch(() => {
    if (read === asked) dropGoogleTasks();
  });
  return tasks;
}

/** After a change: the next one who asks gets the tasks as they are now. */
export function dropGoogleTasks(): void {
  read = undefined;
}
