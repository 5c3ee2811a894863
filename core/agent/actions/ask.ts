/*
 * Turns a wished-for change in another service into a question, and the listener's yes or no into
 * a result. An action is proposed and read back first; later the questions that were heard are
 * looked up again, and those still pending are run through confirmAction or cancelled. The steps
 * report as an Effect, with a fact that states the outcome and a line worded for the listener.
 */
import type { ListItem } from '@/core/db';
import { type Effect, readYesNo, type ServerAction, type ServerActionType } from '@/core/radio';
import { errorMessage, outsideText } from '@/core/text';
import { confirmAction } from './confirm';
import { googleTimeZone } from './googleCalendar';
import { heardQuestions } from './lastAsked';
import { pendingActions } from './latest';
import { doneLine, failedLine, readBackLine } from './lines';
import { linkToItem } from './linkedItem';
import { problemLine } from './problemLine';
import { type ProposalWords, proposeAction } from './propose';
import { actionsReady } from './ready';
import { cancelAction } from './refused';

const summaryOf = ({ summary }: ServerAction) => outsideText(summary, 200);

/**
 * A failed lookup gives no zone instead of an error. In run it happens after the change is made,
 * where an error would land in the catch and report a finished action as refused.
 */
const zoneFor = ({ type }: ServerAction) =>
  type === 'calendar.add' ? googleTimeZone().catch(() => undefined) : undefined;

/** Prepares a change and asks the listener about it. */
export async function askToAct(
  type: ServerActionType,
  payload: Record<string, unknown>,
  words: ProposalWords,
  { prefix = '', itemId }: { prefix?: string; itemId?: string } = {},
): Promise<Effect> {
  const lead = prefix && `${prefix} `;
  const proposal = await proposeAction(type, payload, words);
  if (!proposal.ok) {
    const { problem, service, message } = proposal;
    const line = lead + problemLine(problem, service, message);
    return { kind: 'problem', fact: `ACTION NOT POSSIBLE: ${line}`, line };
  }
  const { action } = proposal;
  // The proposal exists by now, so a failed link to the list item doesn't keep the question from
  // being asked.
  if (itemId) await linkToItem(action.id, itemId).catch(() => {});
  return {
    kind: 'asked',
    fact: `ACTION WAITING FOR A YES: ${summaryOf(action)}`,
    line: lead + readBackLine(action, await zoneFor(action)),
    action,
  };
}

/** What the listener was asked last and has not answered: all that a plain yes may run. */
export async function openQuestion(
  now = Date.now(),
): Promise<{ actions: ServerAction[]; at: number } | undefined> {
  // A result holds at least one action: with nothing heard, or nothing still pending, there is no
  // question. The caller compares its time with that of the last item check.
  const { ids, at } = await heardQuestions();
  const actions = ids.length > 0 ? await pendingActions(ids, now) : [];
  return actions.length > 0 ? { actions, at } : undefined;
}

async function run(action: ServerAction): Promise<Effect> {
  const failed = (kind: Effect['kind'], ended: ServerAction | undefined): Effect => ({
    kind,
    fact: 'ACTION FAILED: nothing changed.',
    line: failedLine(ended),
    action: ended ?? action,
  });
  try {
    const ended = await confirmAction(action, 'call-in');
    // Without an ended action the outcome could not be learned, which counts as failed too. Expiry
    // keeps a kind of its own.
    if (ended?.status !== 'done') {
      return failed(ended?.status === 'expired' ? 'expired' : 'failed', ended);
    }
    const line = doneLine(ended, await zoneFor(ended));
    return { kind: 'done', fact: `ACTION DONE: ${summaryOf(ended)}`, line, action: ended };
  } catch (error) {
    // "Not allowed — ask again" is told as "Not allowed, ask again".
    const why = outsideText(errorMessage(error), 200).replace(/\s*—\s*/g, ', ');
    return {
      kind: 'failed',
      fact: 'ACTION REFUSED: nothing changed.',
      line: `Sorry, I could not do that: ${why || 'it was refused'}`,
      action,
    };
  }
}

/** Does, or drops, what the listener was asked about; nothing when their words are no answer. */
export async function answerPendingAction(
  actions: readonly ServerAction[],
  words: string,
): Promise<Effect | undefined> {
  const answer = readYesNo(words);
  const [first] = actions;
  // Undefined lets handleCallCommand go on and read the same words as a list command.
  if (answer === 'other' || !first) return undefined;
  if (answer === 'no') {
    const cancelled = await Promise.all(actions.map(cancelAction));
    return {
      kind: 'cancelled',
      fact: `ACTION: the listener said no, so nothing was done (${actions.map(summaryOf).join(' ')}).`,
      line: 'Okay, I will leave that alone.',
      action: cancelled[0],
    };
  }
  const effects: Effect[] = [];
  // One after another; run turns a refusal into an effect, so the next action still gets its turn.
  for (const action of actions) effects.push(await run(action));
  // For failed, done, done, the kind and action come from the second effect, while fact and line
  // join all three in order.
  const [best = effects[0]] = effects.filter(({ kind }) => kind === 'done');
  return (
    best && {
      ...best,
      fact: effects.map(({ fact }) => fact).join(' '),
      line: effects.map(({ line }) => line).join(' '),
    }
  );
}

/** Proposes to complete the Google task of an item that the listener ticked off. */
export async function completeGoogleTask(item: ListItem): Promise<ServerAction | undefined> {
  const { gtask, what, doneAt = '' } = item;
  if (!gtask || !(await actionsReady('tasks')).ok) return undefined;
  const { listId, taskId } = gtask;
  // The ref holds the time of the tick, so ticking the same task off at another time gives another
  // ref.
  const proposal = await proposeAction(
    'task.complete',
    { listId, taskId, title: what },
    { origin: 'app', said: '', ref: `done:${taskId}:${doneAt}` },
  );
  if (!proposal.ok) return undefined;
  await linkToItem(proposal.action.id, item.id).catch(() => {});
  return proposal.action;
}
