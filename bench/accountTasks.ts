import type { GoogleTask, GoogleTasks } from '@/core/agent/actions';
import type { Routes } from './peer';
import type { Users } from './users';

/** The listener's Google Tasks, and whom they wrote to; a test changes them in place. */
export interface BenchGoogle extends GoogleTasks {
  tasks: GoogleTask[];
  writtenTo: string[];
}

export const benchGoogle = (): BenchGoogle => ({
  lists: [{ id: 'list-1', title: 'My Tasks' }],
  tasks: [
    { id: 'task-1', listId: 'list-1', title: 'Renew the library card', status: 'needsAction' },
  ],
  writtenTo: [],
});

export const googleTaskRoutes = (google: BenchGoogle): Routes => ({
  'GET /api/google/tasks': () => ({ json: { lists: google.lists, tasks: google.tasks } }),
  'POST /api/google/known-senders': ({ json }) => {
    const { emails = [] } = json as { emails?: string[] };
    const known = emails.map((email) => [email, google.writtenTo.includes(email)]);
    return { json: { known: Object.fromEntries(known) } };
  },
});

/** The same for who is signed in. */
export const accountTaskRoutes = (users: Users, google: BenchGoogle): Routes =>
  users.only(googleTaskRoutes(google));
