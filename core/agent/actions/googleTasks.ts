import { apiRequest, perAccount } from '@/core/server';

export interface GoogleTask {
  id: string;
  listId: string;
  listTitle?: string;
  title: string;
  notes?: string;
  /** A day: Google keeps no time. */
  due?: string;
  link?: string;
  status?: 'needsAction' | 'completed';
}

export interface GoogleTasks {
  lists: { id: string; title: string }[];
  tasks: GoogleTask[];
}

const keptMs = 20_000;

const snapshot = perAccount((): { tasks?: Promise<GoogleTasks>; at: number } => ({ at: 0 }));

/** The listener's Google Tasks, read once for all who ask within a few seconds. */
export function googleTasksCached(maxAgeMs = keptMs): Promise<GoogleTasks> {
  const kept = snapshot();
  if (kept.tasks && Date.now() - kept.at < maxAgeMs) return kept.tasks;
  const tasks = readTasks();
  Object.assign(kept, { tasks, at: Date.now() });
  // Who waits is told of a failure; the next one tries again.
  tasks.catch(() => {
    if (kept.tasks === tasks) kept.tasks = undefined;
  });
  return tasks;
}

async function readTasks(): Promise<GoogleTasks> {
  const limit = { timeoutMs: 20_000 };
  const answer = await apiRequest<Partial<GoogleTasks>>(
    'GET',
    '/api/google/tasks',
    undefined,
    limit,
  );
  return { lists: answer.lists ?? [], tasks: answer.tasks ?? [] };
}

/** After a change: the next one who asks gets the tasks as they are now. */
export function dropGoogleTasks(): void {
  snapshot().tasks = undefined;
}
