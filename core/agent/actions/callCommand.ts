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
import { type ListCommand, matchListItem, parseListCommand } from '../words';

type AddCommand = Extract<ListCommand, { op: 'add' }>;

/** Does what the listener's words plainly ask of Your list, with no brain's help. */
export async function handleCallCommand(command: CallCommand): Promise<Effect | undefined> {
  const { said, origin, now = Date.now() } = command;
  if (origin === 'call-in') {
    const asked = await lastAskedItem(now).catch(() => undefined);
    const answered = asked && (await answerItemCheck(asked.itemId, said, now));
    if (answered) return answered;
  }
  const { connections } = await getSettings();
  if (connections.tracker?.enabled === false) return undefined;
  const read = parseListCommand(said, { now, tz: localTimeZone() ?? 'UTC' });
  if (!read) return undefined;
  return read.op === 'add' ? addItem(read, origin, now) : closeItem(read.words, now);
}

async function addItem(
  { what, kind, due, dueAllDay, remindAt, spokenDue }: AddCommand,
  origin: CallCommand['origin'],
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
        origin === 'ai-app'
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
  return {
    kind: 'added',
    fact: `YOUR LIST: added "${item.what}"${day}. It is saved.`,
    // What it was merged into may have other words: those are on the list.
    line: `Added to Your list: ${item.what}${spokenDue ? lead + spokenDue : ''}.`,
    item,
  };
}

const closed = (item: ListItem, line: string): Effect => ({
  kind: 'closed',
  fact: `YOUR LIST: "${item.what}" is done.`,
  line,
  item,
});

async function closeItem(words: string, now: number): Promise<Effect | undefined> {
  const { item, ambiguous } = matchListItem(words, await openListItems(now));
  if (ambiguous) {
    return {
      kind: 'needs',
      fact: 'YOUR LIST: more than one item fits, ask which.',
      line: `Which one did you finish: ${ambiguous.map(({ what }) => what).join(', or ')}?`,
    };
  }
  const done = item && (await markListItemDone(item.id, 'call-in', now));
  return done && closed(done, `Nice, I ticked off ${done.what}.`);
}

const didIt =
  /^(?:(?:yes|yeah|yep|yup)\b[\s,]*)?(?:i did|i have|did it|done|all done|sure did|already did|it'?s done|that'?s done|got it done)\b(?! not\b|n't)/i;

/** The listener's answer to "did you do it?" about an item. */
export async function answerItemCheck(
  itemId: string,
  words: string,
  now = Date.now(),
): Promise<Effect | undefined> {
  const answer = readYesNo(words);
  const yes = answer === 'yes' || didIt.test(words.trim().replace(/[‘’]/g, "'"));
  if (!yes && answer !== 'no') return undefined;

  await clearLastAsked();
  const item = (await allListItems()).find(({ id }) => id === itemId);
  if (!item || item.status === 'done') return undefined;
  if (!yes) {
    await updateListItem(itemId, { suggestDone: undefined }, now);
    return {
      kind: 'closed',
      fact: `YOUR LIST: "${item.what}" is still open.`,
      line: 'Okay, I will keep it on your list.',
      item,
    };
  }
  const done = await markListItemDone(itemId, 'call-in', now);
  return done && closed(done, `Great, I ticked off ${done.what}.`);
}
