/*
 * Runs the whole refresh against a local account server that plays Google Tasks, with real rows in
 * the list's table. The tests cover what a sync does to linked items, how mails become items, and
 * the switch that turns the list off. The server, the client's session and the settings are shared
 * with the code under test, so they are set up before each test and undone after it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { benchGoogle, googleTaskRoutes } from '@/bench/accountTasks';
import { db, type ListItem, saveSettings } from '@/core/db';
import { allListItems } from '@/core/memory';
import { serverClient } from '@/core/server';
import { minuteMs } from '@/core/text';
import { listItem } from '../words/fixture';
import { refreshList } from './refreshList';

const now = new Date(2026, 2, 3, 10).getTime();
const google = benchGoogle();
let account: AccountServer;

beforeEach(async () => {
  account = await startAccountServer();
  // Refills the same object in place, so tasks and contacts that one test pushed are gone in the
  // next.
  Object.assign(google, benchGoogle());
  account.add({
    ...googleTaskRoutes(google),
    'GET /api/actions/status': () => ({ json: { tasks: true } }),
  });
  await Promise.all([db.kv.clear(), db.tracker.clear()]);
  serverClient.configure({ baseUrl: account.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
  await saveSettings({ connections: { actions: { tasks: true } } });
});
afterEach(async () => {
  serverClient.configure({ baseUrl: '', session: undefined });
  await saveSettings({ connections: {} });
  await account.stop();
});

const linked = (taskId: string, fields: Partial<ListItem> = {}) =>
  listItem(taskId, { gtask: { listId: 'list-1', taskId }, ...fields });
const statuses = async () =>
  Object.fromEntries((await allListItems()).map(({ what, status }) => [what, status]));

it('follows the listener’s Google Tasks', async () => {
  // Google's copy below has the day alone, at midnight UTC. The nine o'clock and the reminder
  // exist only in the list, and the sync must leave them.
  const nine = new Date(2026, 2, 6, 9);
  const reminder = { due: nine.toISOString(), dueAllDay: false, remindAt: nine.getTime() };
  // One task that Google still has, one it lacks, one it has completed, and one from a list that
  // the answer doesn't cover.
  await db.tracker.bulkPut([
    linked('reminder', reminder),
    linked('deleted'),
    linked('done'),
    linked('elsewhere', { gtask: { listId: 'list-2', taskId: 'elsewhere' } }),
  ]);
  google.tasks.push(
    { id: 'reminder', listId: 'list-1', title: 'reminder', due: '2026-03-06T00:00:00.000Z' },
    { id: 'done', listId: 'list-1', title: 'done', status: 'completed' },
  );
  // Made by another tab while Google answers.
  account.add({
    'GET /api/google/tasks': async () => {
      // Written after the request went out, so Google's answer can't know it. Its absence there
      // must not dismiss it.
      await db.tracker.put(linked('just made'));
      return { json: google };
    },
  });
  await refreshList({}, now);
  // The library card was not stored by this test: the refresh brought it in.
  expect(await statuses()).toEqual({
    'Renew the library card': 'open',
    reminder: 'open',
    deleted: 'dismissed',
    done: 'done',
    elsewhere: 'open',
    'just made': 'open',
  });
  expect(await db.tracker.get('reminder')).toMatchObject(reminder);

  // Nine minutes later the list is refreshed again, but Google is not asked a second time.
  await refreshList({}, now + 9 * minuteMs);
  expect(account.callsTo('GET /api/google/tasks')).toHaveLength(1);
});

it('asks the server whom the listener knows, and adds what a mail wants', async () => {
  // Written in small letters, while the mail has a capital in its domain: the sender must count as
  // known all the same.
  google.writtenTo.push('ana@ruiz.example');
  const mail = (name: string) => ({
    id: name,
    from: `${name} <${name}@Ruiz.example>`,
    address: `${name}@Ruiz.example`,
    subject: `Invoice for ${name}`,
    at: now,
  });
  const packet = { email: [mail('ana'), mail('eve')] };
  // Two, though the list ends up with three items: what comes from Google Tasks is not in these
  // counts.
  expect(await refreshList(packet, now)).toEqual({ added: 2, merged: 0 });
  const flags = (await allListItems()).map(({ what, flags }) => [what, flags?.newSender]);
  expect(flags).toContainEqual(['ana: Invoice for ana', undefined]);
  expect(flags).toContainEqual(['eve: Invoice for eve', true]);
  await refreshList(packet, now);
  expect(await allListItems()).toHaveLength(3);
});

it('reads nothing while Your list is off', async () => {
  // Tasks stay connected here, so an empty list shows that the switch stops that sync too.
  await saveSettings({ connections: { tracker: { enabled: false }, actions: { tasks: true } } });
  await refreshList({}, now);
  expect(await allListItems()).toEqual([]);
});
