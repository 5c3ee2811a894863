/*
 * Finds the item of Your list that a tool call means, changes it and logs how to take that back.
 * `changeListItem` runs in a fixed order: find, check that the listener named it, apply, record,
 * then look for a Google task that belongs to it. A search without a match also looks in Google
 * Tasks, so that the brain can be sent to the right tools. Failures come back as refusals in the
 * form of a `ToolResult`.
 */
import type { ListItem } from '@/core/db';
import { allListItems, openListItems } from '@/core/memory';
import { outsideText } from '@/core/text';
import { type GoogleTask, googleTasksCached } from '../actions';
import { refusal, type ToolCallContext, type ToolResult } from '../types';
import { argText, findByWords, matchListItem, parseListCommand, refusals } from '../words';
import { mayChange } from './asksFor';
import { googleWriteReady } from './availability';
import { recordChange } from './changeLog';
import { parseContext } from './parseContext';

const notFound = (error: string, why: string): ToolResult => refusal(error, `Your list (${why})`);

const quoted = (text: string) => `"${outsideText(text)}"`;

function ambiguous(items: readonly ListItem[]): ToolResult {
  const named = items.map(({ what, id }) => `${quoted(what)} (${id})`).join(', ');
  return notFound(`More than one item fits: ${named}. Ask the listener which one.`, 'which item?');
}

const openGoogleTasks = async (): Promise<GoogleTask[]> => {
  const { tasks } = await googleTasksCached();
  return tasks.filter(({ status }) => status !== 'completed');
};

/**
 * Tells the two apart by the `ok` field, so a list item must not gain a field of that name.
 */
const isResult = (found: ListItem | ToolResult): found is ToolResult => 'ok' in found;

/** The item that a tool's argument means, or why it can't tell. `said` are the words of a thing done. */
async function findListItem(argument: unknown, said?: string): Promise<ListItem | ToolResult> {
  const words = argText(argument, 160);
  if (!words) {
    return notFound('Say which item (its id from my_list, or its words).', 'which item?');
  }
  // An id is looked up among all items, closed ones included, whereas words are matched against
  // open items alone.
  const byId = (await allListItems()).find(({ id }) => id === words);
  if (byId) return byId;

  const open = await openListItems();
  // The listener's own words go first when they report something done. If they fit several items,
  // the question is asked at once, and the brain's choice does not settle it.
  const command = said === undefined ? undefined : parseListCommand(said, parseContext());
  if (command?.op === 'done') {
    const { item, ambiguous: fitting } = matchListItem(command.words, open);
    if (item) return item;
    if (fitting) return ambiguous(fitting);
  }
  const found = findByWords(
    words,
    open,
    ({ id }) => id,
    ({ what }) => what,
  );
  if ('one' in found) return found.one;
  if ('many' in found) return ambiguous(found.many);
  // A last, separate match on the same words; it counts only if it settles on one item.
  return matchListItem(words, open).item ?? elsewhere(words);
}

/** What isn't on Your list may be a Google task. */
async function elsewhere(words: string): Promise<ToolResult> {
  // If Google Tasks can't be read, the miss is reported as a plain "not found".
  const tasks = await openGoogleTasks().catch(() => []);
  const found = findByWords(
    words,
    tasks,
    ({ id }) => id,
    ({ title }) => title,
  );
  const fitting = 'one' in found ? [found.one] : 'many' in found ? found.many : [];
  const missing = `Nothing on Your list matches "${words}"`;
  if (fitting.length === 0) return notFound(`${missing}. Read it with my_list.`, 'not found');
  const named = fitting.map(({ title, id, listTitle }) => {
    return `${quoted(title)} (task id ${id}${listTitle ? `, list ${outsideText(listTitle)}` : ''})`;
  });
  return notFound(
    `${missing}, but the listener has it in Google Tasks: ${named.join(', ')}. Do what they asked to that Google task with the Google Tasks tools (complete it when they did it, delete it when they want it gone).`,
    'in Google Tasks',
  );
}

interface ListChange {
  /** The words of a thing done may name the item better than the brain does. */
  said?: string;
  /** "Ticked off "Buy milk"". */
  what: (item: ListItem) => string;
  /**
   * Gives the changed item, or undefined if it no longer exists, in which case nothing is logged.
   * It must not alter the object it gets, because that object is stored afterwards as the state to
   * restore.
   */
  apply: (item: ListItem) => Promise<ListItem | undefined>;
  /**
   * Spoken only when no Google task is involved.
   */
  line: (item: ListItem) => string;
  /** A Google task of the same words is meant too. */
  alsoByTitle?: boolean;
}

/** Changes an item so that "undo that" brings it back as it was. */
export async function changeListItem(
  argument: unknown,
  ctx: ToolCallContext,
  { said, what, apply, line, alsoByTitle = false }: ListChange,
): Promise<ToolResult> {
  const before = await findListItem(argument, said);
  if (isResult(before)) return before;
  // Checked before anything is applied, and for a match by id as well.
  if (!mayChange(ctx, before.what, before.who)) {
    return refusal(refusals.notNamed, 'Your list (not named)');
  }
  const item = await apply(before);
  if (!item) return notFound('That item is gone.', 'gone');

  const sentence = what(before);
  // Recorded after the change has worked, so the log holds no undo for a change that failed.
  // Undoing quotes the item from this sentence: 'Ticked off "Buy milk"' leads to 'Okay, "Buy milk"
  // is back on Your list the way it was.'
  const change = await recordChange(sentence, { op: 'list-restore', item: before });
  // A stored link comes before a match by title, and the title is tried only if the caller asked
  // for it. Without write access to Google Tasks, neither is used.
  const taskId = googleWriteReady(ctx.env, 'tasks').ok
    ? (item.gtask?.taskId ?? (alsoByTitle ? await googleTaskOf(item) : undefined))
    : undefined;
  return {
    ok: true,
    content: {
      status: item.status,
      item: item.what,
      id: item.id,
      change_id: change.id,
      ...(taskId && {
        also_google_task: {
          task_id: taskId,
          note: 'It is a Google task too: also call the matching google_task tool now with this task_id. The app reads it back and asks them; do not ask about it yourself.',
        },
      }),
    },
    what: sentence.slice(0, 60),
    effect: { kind: 'changed', change },
    said: taskId ? undefined : line(item),
  };
}

/**
 * Compares whole titles, ignoring case and outer spaces: "Buy Milk " equals "buy milk", but "buy
 * milk today" does not. Among equal titles the first open task is taken, and a failed read gives
 * undefined.
 */
async function googleTaskOf({ what }: ListItem): Promise<string | undefined> {
  const plain = (text: string) => text.trim().toLowerCase();
  const tasks = await openGoogleTasks().catch(() => []);
  return tasks.find(({ title }) => plain(title) === plain(what))?.id;
}
