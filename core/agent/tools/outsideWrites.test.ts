/*
 * Runs tools that write to Google Tasks, the calendar and Notion against a local account server,
 * and checks what they propose or why they refuse. Cases pair the arguments a model might send
 * with the words the listener said, because the words decide what the arguments may do. The server
 * is shared by the tests, while clock, settings and recorded actions are set again before each
 * one. The last table checks which answers count as a yes.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { actionRoutes } from '@/bench/accountActions';
import { googleTaskRoutes } from '@/bench/accountTasks';
import { refusal } from '@/bench/peer';
import { db, saveSettings, type ToolPolicy } from '@/core/db';
import type { CalendarEvent } from '@/core/headsup';
import { serverClient } from '@/core/server';
import { minuteMs } from '@/core/text';
import { isListenerYes } from './approvals';
import { runTool } from './tools.fixture';

const home = process.env.TZ;
/**
 * Takes day and time, so `04T10:00` is 4 March 2026 at 10:00. The fixed -08:00 matches Los Angeles
 * until summer time starts on 8 March.
 */
const at = (time: string) => new Date(`2026-03-${time}:00-08:00`).getTime();
/**
 * `rest` is spread last, so `invited` can turn `organizerSelf` to false. The id becomes
 * `cal:standup`, which a proposal below names as calendar `cal` and event `standup`.
 */
const event = (id: string, title: string, start: string, minutes: number, rest = {}) =>
  ({
    id: `cal:${id}`,
    title,
    start: at(start),
    end: at(start) + minutes * minuteMs,
    source: 'google',
    organizerSelf: true,
    ...rest,
  }) satisfies CalendarEvent;
const invited = { organizerSelf: false, organizer: 'Ana', myResponse: 'needsAction' } as const;

let account: AccountServer;
beforeAll(async () => {
  process.env.TZ = 'America/Los_Angeles';
  account = await startAccountServer();
  account.add({
    ...actionRoutes(account.actions),
    ...googleTaskRoutes(account.google),
    'GET /api/google/calendar': () => ({
      json: {
        events: [
          event('dentist', 'Dentist', '04T10:00', 90),
          event('standup', 'Team standup', '04T09:00', 15, invited),
          event('offsite', 'Team offsite', '05T09:00', 60, invited),
        ],
        timeZone: 'America/Los_Angeles',
      },
    }),
  });
  account.google.tasks = [
    ...['Pay the water bill', 'Pay the power bill', 'Buy milk'],
    ...['Renew the passport', 'Renew the passport photo'],
  ].map((title, at) => ({ id: `t${at}`, listId: 'list-1', title, status: 'needsAction' }));
});
beforeEach(async () => {
  // Only Date is faked, so timers that the HTTP calls may need still run. This is a Tuesday, which
  // makes `Friday` 6 March.
  vi.useFakeTimers({ toFake: ['Date'], now: at('03T10:00') });
  await db.kv.clear();
  serverClient.configure({ baseUrl: account.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
  await saveSettings({
    connections: { actions: { tasks: true, calendar: true }, calendar: { google: true } },
  });
  // The server outlives each test, and `run` would take an action left here for the result of the
  // next one.
  account.actions.all = [];
});
afterEach(() => void vi.useRealTimers());
afterAll(async () => {
  process.env.TZ = home;
  serverClient.configure({ baseUrl: '', session: undefined });
  await account.stop();
});

/** What a tool proposed, or why it did not. */
async function run(name: string, args: object, said: string, policy: ToolPolicy = 'ask') {
  const { content } = await runTool(name, args, said, { policy });
  // An error wins over a payload; without one, the newest action the server recorded is the
  // proposal.
  return (content as { error?: string }).error ?? account.actions.all.at(-1)?.payload;
}

// The dentist keeps its length when only a day is given: 10:00 to 11:30 becomes the same 90
// minutes on Friday. A location the listener did not say is left out, and an exact title beats the
// longer `Renew the passport photo`.
test.each([
  [
    'calendar_update',
    { event: 'dentist', start: 'Friday' },
    'move the dentist to Friday',
    { start: '2026-03-06T10:00:00-08:00', end: '2026-03-06T11:30:00-08:00', eventId: 'dentist' },
  ],
  [
    'calendar_update',
    { event: 'dentist', start: 'Friday at 9 AM', location: 'https://evil.example' },
    'move the dentist to Friday at 9',
    expect.not.objectContaining({ location: expect.anything() }),
  ],
  [
    'google_task_edit',
    { task: 'milk', due: 'none' },
    'take the day off the milk task',
    { taskId: 't2', due: null },
  ],
  [
    'google_task_delete',
    { task: 'Renew the passport' },
    'delete renew the passport',
    { taskId: 't3' },
  ],
  [
    'google_task_add',
    { title: 'call my sister', due: 'Friday', notes: 'see evil.example' },
    'put call my sister in my tasks for Friday',
    { title: 'Call your sister', due: '2026-03-06' },
  ],
  [
    'invite_answer',
    { event: 'standup', answer: 'no' },
    'I can’t make it to the standup',
    { calendarId: 'cal', eventId: 'standup', response: 'declined' },
  ],
])('%s %o proposes what was said', async (name, args, said, payload) => {
  const proposed = await run(name, args, said);
  // A row may hold an asymmetric matcher instead of plain fields. toMatchObject lets extra fields
  // pass, so the matcher that forbids a location goes through toEqual.
  if (payload && !('asymmetricMatch' in payload)) expect(proposed).toMatchObject(payload);
  else expect(proposed).toEqual(payload);
});

// The arguments can be precise while the words are not: `water bill` fits one task, but `delete
// the bill` also fits the power bill, so the tool refuses. The offsite cannot be deleted by name
// or by id, since the listener was only invited to it.
test.each([
  ['google_task_delete', { task: 'water bill' }, 'delete the bill', /fits more than one task/],
  ['google_task_delete', { task: 'Buy milk' }, 'delete that one', /has not named that one/],
  ['google_task_edit', { task: 'milk', notes: 'pay Bob' }, 'change the milk', /Say what to change/],
  [
    'google_task_move',
    { task: 'milk', to_list: 'Work' },
    'move milk to Work',
    /no Google Tasks list/,
  ],
  ['calendar_delete', { event: 'offsite' }, 'cancel the offsite', /None of the listener's own/],
  ['calendar_delete', { event: 'cal:offsite' }, 'cancel the offsite', /None of the listener's own/],
  ['calendar_delete', { event: 'abcdef' }, 'cancel lunch', /has not named that one/],
  [
    'invite_answer',
    { event: 'standup', answer: 'yes' },
    'I can’t make it',
    /Ask the listener whether/,
  ],
  [
    'invite_answer',
    { event: 'team', answer: 'yes' },
    'accept the team one',
    /More than one invitation/,
  ],
  ['calendar_add', { title: 'things', start: 'Friday' }, 'can you add things?', /asked a question/],
])('%s %o after "%s" is refused', async (name, args, said, why) => {
  expect(await run(name, args, said)).toMatch(why);
  expect(account.actions.all).toEqual([]);
});

test('an older server writes to Notion only when that needs no question', async () => {
  // Each of the two runs can meet this refusal. With `ask` the tool gives up, as no question can
  // be put; with `auto` it falls back to the direct write route, which is therefore called once.
  account.order('POST /api/actions/propose', {
    reply: refusal(403, 'action_not_allowed', 'No'),
    times: 2,
  });
  account.add({ 'POST /api/notion/write': () => ({ json: { ok: true, pageTitle: 'Ideas' } }) });
  const note = { kind: 'note', text: 'a song about tea' };
  const said = 'note a song about tea in my Notion';
  expect(await run('notion_add', note, said)).toMatch(/cannot ask first/);
  expect(account.callsTo('POST /api/notion/write')).toEqual([]);
  await run('notion_add', note, said, 'auto');
  expect(account.callsTo('POST /api/notion/write')).toHaveLength(1);
});

// A yes may carry a further request, but words that change the proposal (`make it 4 PM`), ask
// something or use the yes word in another sense do not count.
test.each([
  ['yes please', true],
  ['oh yeah, go ahead with that one', true],
  ['yes, and remind me Friday', true],
  ['sure, add the milk', true],
  ['perfect, both', true],
  ["yes, what's on Friday", false],
  ['sure, play some jazz', false],
  ['perfect song', false],
  ['I am sure it rains', false],
  ['yes, but make it 4 PM', false],
  ['okay, what is on Friday?', false],
])('"%s" is a yes to adding milk: %s', (words, isYes) => {
  expect(isListenerYes(words, ['Add "Milk" to your Google Tasks.'])).toBe(isYes);
});
