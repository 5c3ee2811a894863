/*
 * Undoes the newest change, which may be an action in the listener's accounts or a change the app
 * logged itself. Both sources are read over the same period and the later one is chosen, unless an
 * id settles it. Account actions go through the server and need the listener's own words. Changes
 * from the app's log need those words only once outside text has been seen in the turn.
 */
import type { ServerAction, ServerActionType } from '@/core/radio';
import { errorMessage, hourMs, outsideText } from '@/core/text';
import { listActions, undoAction } from '../actions';
import {
  isListenerTurn,
  refusal,
  type Tool,
  type ToolCallContext,
  type ToolResult,
} from '../types';
import { argText, refusals } from '../words';
import { available } from './availability';
import { changesSince, undoChange as undoOwnChange } from './changeLog';
import { textParameters } from './parameters';

/** "Undo that" looks back this far, also into earlier conversations. */
const reachMs = 3 * hourMs;

/**
 * Tested against what the listener said, not against the model's arguments. `put it back` and
 * `scratch that` match, `What did she write back?` does not.
 */
const asksToUndo =
  /\b(?:un-?do|revert|reverse|restore|scratch that|take (?:it|that|this) back|(?:put|bring|add) (?:it|this|that|them) back|change (?:it|that) back|make it (?:like|how) it was)\b/i;

/** What is said of an action that was undone, after its title. */
const undoneSayings: Partial<Record<ServerActionType, string>> = {
  'task.add': 'is out of your Google Tasks again',
  'task.complete': 'is open again in your Google Tasks',
  'task.edit': 'has its old details back',
  'task.delete': 'is back in your Google Tasks',
  'task.move': 'is back in its old list',
  'calendar.add': 'is off your calendar again',
  'calendar.update': 'has its old time and details back',
  'calendar.delete': 'is back on your calendar',
  'invite.respond': 'has your earlier answer back',
  'notion.add': 'is off your Notion page again',
};

const doneAt = ({ executedAt, createdAt }: ServerAction) => executedAt ?? createdAt;

async function undoServerAction(
  action: ServerAction,
  { env, said }: ToolCallContext,
): Promise<ToolResult> {
  if (!isListenerTurn(env.turn) || !asksToUndo.test(said)) {
    const error =
      'Only the listener can undo a change in their accounts, when they ask for it. Nothing was undone.';
    return refusal(error, 'Undo (not asked)');
  }
  if (action.level === 3) {
    const error =
      'Google told other people about that one, so undoing it tells them again: they can tap Undo on its card if they want that. Nothing was undone.';
    return refusal(error, 'Undo (others were told)');
  }
  const { payload, type } = action;
  const summary = outsideText(action.summary);
  // Stands when the server answers with neither `undone` nor a message; a thrown error replaces
  // it.
  let problem = 'it did not work';
  const undone = await undoAction(action.id).catch((error) => {
    problem = errorMessage(error);
    return undefined;
  });
  if (undone?.status !== 'undone') {
    const message = outsideText(undone?.error?.message) || problem;
    return {
      ...refusal(`Not undone: ${message}`, 'Undo (did not work)'),
      effect: {
        kind: 'said',
        line: `Sorry, I could not undo that: ${message}`,
        fact: `UNDO FAILED: ${message}`,
      },
    };
  }
  // A payload without a title but with `text` is named by that text. `That` covers the rest, so
  // the line still reads as a sentence.
  const title = outsideText(argText(payload.title) || argText(payload.text), 80) || 'That';
  const saying = undoneSayings[type] ?? 'is back the way it was';
  return {
    ok: true,
    content: { status: 'undone', what: summary },
    what: `Undid: ${summary.slice(0, 50)}`,
    effect: {
      kind: 'said',
      line: `Done, I undid it: "${title}" ${saying}.`,
      fact: `UNDONE (true): ${summary}`,
    },
  };
}

export const undoChange: Tool = {
  name: 'undo_change',
  title: 'Undo a change',
  group: 'Your list',
  kind: 'app-write',
  keywords: ['undo', 'revert', 'restore', 'back'],
  description:
    'Undo the last change made in this conversation, when the listener asks: on Your list, in what you remember, or one they said yes to in Google or Notion (or the one with this change_id or action_id).',
  parameters: textParameters({
    change_id: 'the change_id or action_id from a tool result; optional (default: the last one)',
  }),
  available: () => available,
  async run(args, ctx) {
    // "What did she write back?" holds one of the words for it.
    if (ctx.seenOutside && !asksToUndo.test(ctx.said))
      return refusal(refusals.notNamed, 'Undo (not asked)');
    // `action_id` is accepted too, although the parameters name only `change_id`, because tool
    // results may carry either. No id means the latest change.
    const id = argText(args.change_id, 60) || argText(args.action_id, 60) || undefined;
    // Counted from the start in the context, not from now: a start at 10:00 reaches back to 07:00.
    const since = ctx.startedAt - reachMs;
    // A failed request counts as no actions, so the app's own changes can still be undone.
    const actions = await listActions(10).catch(() => []);
    const [action] = actions
      .filter((done) => done.status === 'done' && done.undoable && doneAt(done) >= since)
      .filter((done) => !id || done.id === id)
      .sort((a, b) => doneAt(b) - doneAt(a));
    // An id that matched an action skips the log, so `change` is undefined and the action wins
    // below. An id that matched no action goes on to the log.
    const [change] = id && action ? [] : await changesSince(since).catch(() => []);
    // An action done at 10:05 beats a change at 10:02; at equal times the app's own change is
    // taken.
    if (action && (!change || doneAt(action) > change.at)) return undoServerAction(action, ctx);

    const undone = await undoOwnChange(id, since);
    if (!undone) return refusal('There is no change to undo.', 'Undo (nothing)');
    return {
      ok: true,
      content: { status: 'undone', what: undone.what },
      what: `Undid: ${undone.what.slice(0, 50)}`,
      said: undone.line,
    };
  },
};
