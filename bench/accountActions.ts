/*
 * Plays the server's part in actions that wait for the listener's consent, all in memory. An
 * action goes from `proposed` through `confirmed` to `done`, and may then become `undone`; a
 * proposal can also end as `expired` or `cancelled`. The payload's hash, taken at the proposal, is
 * compared again on confirming and on executing, and executing also takes the token that
 * confirming gave out. The routes look the action up by id and pass it to these methods, which
 * change it in place.
 */
import { createHash, randomBytes } from 'node:crypto';
import type { ServerAction, ServerActionType } from '@/core/radio';
import type { BenchGoogle } from './accountTasks';
import { type Call, type Reply, type Routes, refusal } from './peer';
import type { Users } from './users';

/**
 * Fifteen minutes, or 900,000 ms, counted from the proposal.
 */
const expiresMs = 15 * 60_000;

/** What waits for the listener's yes, and what was carried out; a test may look and change it. */
export class BenchActions {
  all: ServerAction[] = [];
  /** The actions that were carried out, each time anew: twice the same would be a fault of the app. */
  ran: ServerAction[] = [];
  /** What the listener's Google grant allows. */
  granted = { tasks: true, calendarWrite: true };
  /**
   * By action id. A token stays here after its use; it is the status that stops a second run.
   */
  readonly #tokens = new Map<string, string>();

  constructor(private readonly google: BenchGoogle) {}

  propose({ type, payload }: { type: ServerActionType; payload: Record<string, unknown> }): Reply {
    // Ids follow the length of `all`: the first action is `act-1`, the next `act-2`.
    const id = `act-${this.all.length + 1}`;
    const now = Date.now();
    const action: ServerAction = {
      id,
      type,
      payload,
      summary: summaryOf(type, payload),
      level: type === 'invite.respond' ? 3 : 2,
      status: 'proposed',
      createdAt: now,
      expiresAt: now + expiresMs,
      undoable: true,
      payloadHash: hashOf(payload),
    };
    this.all.push(action);
    return { json: { action } };
  }

  confirm(action: ServerAction, { json }: Call): Reply {
    // Age is looked at only here. No timer runs, so an overdue action is still listed as
    // `proposed` until someone tries to confirm it.
    if (action.status === 'proposed' && action.expiresAt <= Date.now()) action.status = 'expired';
    if (action.status === 'expired') return refusal(410, 'action_expired', 'That is too old.');
    if (action.status !== 'proposed')
      return refusal(409, 'wrong_status', `It is ${action.status}.`);
    // The caller sends back the hash it was shown, which ties the consent to this very payload.
    if ((json as { payloadHash: string }).payloadHash !== action.payloadHash) {
      return refusal(400, 'payload_changed', 'That is not what was read out.');
    }
    const token = randomBytes(12).toString('base64url');
    this.#tokens.set(action.id, token);
    Object.assign(action, { status: 'confirmed', confirmedAt: Date.now() });
    return { json: { action, token } };
  }

  execute(action: ServerAction, { json }: Call): Reply {
    const { token, payload } = json as { token: string; payload: Record<string, unknown> };
    if (token !== this.#tokens.get(action.id)) return refusal(401, 'bad_token', 'Ask first.');
    // A finished action has the status `done`, so executing it again gets 409 and `ran` does not
    // grow.
    if (action.status !== 'confirmed')
      return refusal(409, 'wrong_status', `It is ${action.status}.`);
    if (hashOf(payload) !== action.payloadHash) {
      return refusal(400, 'payload_changed', 'That is not what was read out.');
    }
    this.ran.push(action);
    // Works from the stored action; the payload in the request serves for the comparison alone.
    const result = changeTasks(this.google, action);
    Object.assign(action, { status: 'done', executedAt: Date.now(), result });
    return { json: { action } };
  }

  cancel(action: ServerAction): Reply {
    // An action in another status is left alone and returned as it is, without an error.
    if (action.status === 'proposed') action.status = 'cancelled';
    return { json: { action } };
  }

  undo(action: ServerAction): Reply {
    if (action.status !== 'done') return refusal(409, 'wrong_status', 'It was not done.');
    Object.assign(action, { status: 'undone', undoneAt: Date.now() });
    return { json: { action } };
  }
}

/**
 * Depends on the order of the keys: `{"a":1,"b":2}` and `{"b":2,"a":1}` give different hashes, so
 * a payload must come back with its keys in the same order. The first 16 hex digits are kept.
 */
const hashOf = (payload: unknown) =>
  createHash('sha256').update(JSON.stringify(payload)).digest('hex').slice(0, 16);

function summaryOf(type: ServerActionType, payload: Record<string, unknown>): string {
  const { title, text, response } = payload;
  // The title goes before the text. With title "Milk" the sentence reads `Add "Milk" to your
  // Google Tasks.`; with neither it says "it".
  const name = title || text ? `"${title ?? text}"` : 'it';
  // The record type demands a sentence for each action type, so a new type does not compile until
  // it has one.
  const sentences: Record<ServerActionType, string> = {
    'task.add': `Add ${name} to your Google Tasks.`,
    'task.edit': `Change ${name} in your Google Tasks.`,
    'task.complete': `Mark ${name} done in your Google Tasks.`,
    'task.delete': `Delete ${name} from your Google Tasks.`,
    'task.move': `Move ${name} to another list.`,
    'calendar.add': `Add ${name} to your Google Calendar.`,
    'calendar.update': `Change ${name} on your Google Calendar.`,
    'calendar.delete': `Delete ${name} from your Google Calendar.`,
    'invite.respond': `Answer the invitation: ${response}.`,
    'notion.add': `Add ${name} to your Notion page.`,
  };
  return sentences[type];
}

/** Does to the listener's tasks what the real one does at Google. */
function changeTasks(google: BenchGoogle, { type, payload }: ServerAction) {
  const { taskId, title, due } = payload as Record<string, string | undefined>;
  // Without a list in the payload, the first list is taken.
  const listId = String(payload.listId ?? google.lists[0]?.id);
  if (type === 'task.add') {
    const id = `task-${google.tasks.length + 1}`;
    google.tasks.push({ id, listId, title: title ?? '', due, status: 'needsAction' });
    return { taskId: id, listId };
  }
  if (type === 'task.delete') google.tasks = google.tasks.filter(({ id }) => id !== taskId);
  // After a delete nothing is found, so the lines below do nothing. Calendar, invitation and
  // Notion actions leave the tasks as they are and return an empty result.
  const task = google.tasks.find(({ id }) => id === taskId);
  if (task && type === 'task.complete') task.status = 'completed';
  if (task && type === 'task.edit' && title) task.title = title;
  return {};
}

/** The actions that a listener's hosts propose, and their answers. */
export function actionRoutes(actions: BenchActions): Routes {
  // Wraps a handler so that it receives the action named in the path; an unknown id gets 404
  // before the handler runs.
  const one =
    (answer: (action: ServerAction, call: Call) => Reply) =>
    (call: Call): Reply => {
      const action = actions.all.find(({ id }) => id === call.params.id);
      return action ? answer(action, call) : refusal(404, 'not_found', 'No such action');
    };
  return {
    'GET /api/actions/status': () => ({ json: actions.granted }),
    'GET /api/actions': ({ query }) => {
      const status = query.get('status');
      // `filter` makes a new array even when no status is asked for, so `reverse` below does not
      // turn `all` around.
      const found = actions.all.filter((action) => !status || action.status === status);
      // A missing, zero or non-numeric limit becomes 50.
      const limit = Number(query.get('limit')) || 50;
      return { json: { actions: found.reverse().slice(0, limit) } };
    },
    'POST /api/actions/propose': ({ json }) =>
      actions.propose(json as Parameters<BenchActions['propose']>[0]),
    'GET /api/actions/:id': one((action) => ({ json: { action } })),
    'POST /api/actions/:id/confirm': one((action, call) => actions.confirm(action, call)),
    'POST /api/actions/:id/execute': one((action, call) => actions.execute(action, call)),
    'POST /api/actions/:id/cancel': one((action) => actions.cancel(action)),
    'POST /api/actions/:id/undo': one((action) => actions.undo(action)),
  };
}

/** The same for who is signed in. */
export const accountActionRoutes = (users: Users, actions: BenchActions): Routes =>
  users.only(actionRoutes(actions));
