/*
 * Tries the words in stages: from a call-in first as the answer to an open question, then as a
 * command to add or tick off an item. A stage that can do nothing with them gives undefined, which
 * passes them on or, at the end, back to the caller. List changes are saved before Google Tasks
 * comes up, and the yes to that question arrives as a later call of handleCallCommand.
 */
import { localTimeZone } from '@/core/brains';
import { getSettings, type ListItem } from '@/core/db';
import {
  addListItem,
  allListItems,
  clearLastAsked,
  lastAskedItem,
  markListItemDone,
  openListItems,
  updateListItem,
} from '@/core/memory';
import { type CallCommand, type Effect, readYesNo } from '@/core/radio';
import { outsideText } from '@/core/text';
import { type ListCommand, matchListItem, parseListCommand } from '../words';
import { answerPendingAction, askToAct, openQuestion } from './ask';
import { problemLine } from './problemLine';
import { actionsReady } from './ready';

type AddCommand = Extract<ListCommand, { op: 'add' }>;

/** Does what the listener's words plainly ask of Your list, with no brain's help. */
export async function handleCallCommand(command: CallCommand): Promise<Effect | undefined> {
  const { said, origin, now = Date.now() } = command;
  // Words from an AI app skip this block, so a "yes" in them neither ticks off an item nor runs an
  // action.
  if (origin === 'call-in') {
    // A lookup that fails counts as no question, and the words can still be a list command.
    const [asked, question] = await Promise.all([
      lastAskedItem(now).catch(() => undefined),
      openQuestion(now).catch(() => undefined),
    ]);
    // An answer is meant for what was asked last.
    const isItemLater = asked && (!question || asked.at > question.at);
    // If the item was asked about at 10:05 and the action at 10:02, the item goes first, and the
    // action gets the words if the item check gives nothing. If the action was asked later, or at
    // the same moment, the item check is left out.
    const answered =
      (isItemLater && (await answerItemCheck(asked.itemId, command))) ||
      (question && (await answerPendingAction(question.actions, said)));
    if (answered) return answered;
  }
  const { connections } = await getSettings();
  // Checked after the answers, so open questions can be answered while the list is off. A missing
  // setting counts as on.
  if (connections.tracker?.enabled === false) return undefined;
  const read = parseListCommand(said, { now, tz: localTimeZone() ?? 'UTC' });
  if (!read) return undefined;
  return read.op === 'add' ? addItem(read, command, now) : closeItem(read.words, command, now);
}

async function addItem(
  { what, kind, due, dueAllDay, remindAt, spokenDue, google }: AddCommand,
  command: CallCommand,
  now: number,
): Promise<Effect> {
  const { item, op } = await addListItem(
    {
      what,
      kind,
      due,
      dueAllDay,
      remindAt,
      source:
        command.origin === 'ai-app'
          ? { type: 'ai-app', label: 'From your AI app' }
          : { type: 'you', label: 'You said it on a call-in' },
    },
    now,
  );
  if (op === 'skipped') {
    const line =
      item.status === 'dismissed'
        ? `You took "${item.what}" off Your list earlier, so I left it off.`
        : `"${item.what}" is already ticked off on Your list.`;
    const fact = `YOUR LIST: "${item.what}" was not added again (${item.status}).`;
    return { kind: 'added', fact, line, item };
  }
  const lead = remindAt === undefined ? ', ' : ', and I will remind you ';
  const day = due ? ` (due ${due.slice(0, 10)})` : '';
  // What it was merged into may have other words: those are on the list.
  const line = `Added to Your list: ${item.what}${spokenDue ? lead + spokenDue : ''}.`;
  // An item that already has a Google task is not offered again, as a yes would propose a second
  // one.
  return (
    (!item.gtask && (await alsoInGoogle(item, line, google, command))) || {
      kind: 'added',
      fact: `YOUR LIST: added "${item.what}"${day}. It is saved.`,
      line,
      item,
    }
  );
}

const wordsOf = ({ origin, said, ref }: CallCommand) => ({ origin, said, ref });

/** Offers to put a new item into Google Tasks too; nothing when the hosts may not use them. */
async function alsoInGoogle(
  item: ListItem,
  line: string,
  isNamed: boolean,
  command: CallCommand,
): Promise<Effect | undefined> {
  const ready = await actionsReady('tasks');
  if (!ready.ok) {
    // The missing connection is told just when the words named Google; otherwise the plain "added"
    // reply stands.
    if (!isNamed) return undefined;
    const told = `${line} ${problemLine(ready.problem, 'tasks')}`;
    return { kind: 'problem', fact: `YOUR LIST: added "${item.what}". ${told}`, line: told, item };
  }
  const asked = await askToAct(
    'task.add',
    { title: item.what, ...(item.due && { due: item.due.slice(0, 10) }) },
    wordsOf(command),
    { prefix: line, itemId: item.id },
  );
  // No action means that the proposal failed. The line from askToAct already begins with the news
  // that the item was added.
  if (!asked.action) return { ...asked, item };
  const summary = outsideText(asked.action.summary, 300);
  // Replaces the line from askToAct, prefix included, so the saved item is mentioned once.
  return {
    ...asked,
    line: `${line} Want me to put it in Google Tasks too? It would say: ${summary} Just say yes or no.`,
    item,
  };
}

/** Asks about the Google task of an item that was just ticked off. */
async function alsoDoneInGoogle(
  { gtask, what, id }: ListItem,
  command: CallCommand,
): Promise<Effect | undefined> {
  if (!gtask || command.origin !== 'call-in' || !(await actionsReady('tasks')).ok) return undefined;
  const { listId, taskId } = gtask;
  const payload = { listId, taskId, title: what };
  const asked = await askToAct('task.complete', payload, wordsOf(command), { itemId: id });
  // The item is ticked off already, so a failed proposal is dropped and closed gives its plain
  // reply.
  return asked.kind === 'asked' ? asked : undefined;
}

async function closed(item: ListItem, line: string, command: CallCommand): Promise<Effect> {
  const asked = await alsoDoneInGoogle(item, command);
  return asked
    ? {
        ...asked,
        line: `${line} Should I mark it complete in Google Tasks too? Just say yes or no.`,
        item,
      }
    : { kind: 'closed', fact: `YOUR LIST: "${item.what}" is done.`, line, item };
}

async function closeItem(
  words: string,
  command: CallCommand,
  now: number,
): Promise<Effect | undefined> {
  const { item, ambiguous } = matchListItem(words, await openListItems(now));
  if (ambiguous) {
    return {
      kind: 'needs',
      fact: 'YOUR LIST: more than one item fits, ask which.',
      line: `Which one did you finish: ${ambiguous.map(({ what }) => what).join(', or ')}?`,
    };
  }
  const done = item && (await markListItemDone(item.id, 'call-in', now));
  return done && closed(done, `Nice, I ticked off ${done.what}.`, command);
}

const didIt =
  /^(?:(?:yes|yeah|yep|yup)\b[\s,]*)?(?:i did|i have|did it|done|all done|sure did|already did|it'?s done|that'?s done|got it done)\b(?! not\b|n't)/i;

/** The listener's answer to "did you do it?" about an item. */
async function answerItemCheck(itemId: string, command: CallCommand): Promise<Effect | undefined> {
  const { said, now = Date.now() } = command;
  const answer = readYesNo(said);
  // The pattern knows straight apostrophes, so the curly ones in "it’s done" are changed first.
  const yes = answer === 'yes' || didIt.test(said.trim().replace(/[‘’]/g, "'"));
  if (!yes && answer !== 'no') return undefined;

  // Cleared once the words are known to be an answer: other words leave the question open, and a
  // second "yes" can't answer it again.
  await clearLastAsked();
  const item = (await allListItems()).find(({ id }) => id === itemId);
  // With the item gone or already done, the words remain free for a pending action's question.
  if (!item || item.status === 'done') return undefined;
  if (!yes) {
    // A no also takes back the suggestion that the item is done.
    await updateListItem(itemId, { suggestDone: undefined }, now);
    return {
      kind: 'closed',
      fact: `YOUR LIST: "${item.what}" is still open.`,
      line: 'Okay, I will keep it on your list.',
      item,
    };
  }
  const done = await markListItemDone(itemId, 'call-in', now);
  return done && closed(done, `Great, I ticked off ${done.what}.`, command);
}
