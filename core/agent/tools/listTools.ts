/*
 * Lets the hosts' model add, tick off, dismiss and edit items on the listener's own list. Adding
 * and editing first turn the raw arguments into words the listener used and a parsed day, and
 * return a refusal at the first check that fails, so nothing is stored from a bad call. Adding
 * writes the item here and records how to undo it. The other tools pass the raw item argument and
 * a few callbacks to changeListItem, and their write happens only inside the apply callback.
 */
import type { ListItemSource } from '@/core/db';
import {
  addListItem,
  dismissListItem,
  type ListItemPatch,
  markListItemDone,
  snoozeListItem,
  toSecondPerson,
  updateListItem,
} from '@/core/memory';
import { canonicalJsonNoStamps } from '@/core/text';
import { refusal, type Tool, type ToolResult, type TurnKind } from '../types';
import { argText, type Due, isOnlyQuestion, parseDue, refusals, titleFromSaid } from '../words';
import { googleWriteReady, listEnabled } from './availability';
import { recordChange } from './changeLog';
import { changeListItem } from './listItems';
import { oneOf, textParameters } from './parameters';
import { parseContext } from './parseContext';

const itemParameter = 'the item id from my_list, or its words';

/** The words of something to do, without "to" before them and in the second person. */
export const taskWords = (words: string): string =>
  toSecondPerson(words.replace(/^(?:to|that i (?:need|have) to)\s+/i, '').replace(/[\s.!?]+$/, ''));

/**
 * Used both for the values offered to the model and for the check in kindOf, so a kind added here
 * reaches both.
 */
const kinds = ['todo', 'deadline', 'bill', 'waiting'] as const;
const kindOf = (value: unknown) => kinds.find((kind) => kind === value) ?? 'todo';

/**
 * A turn that is neither 'ai-app' nor 'chat' gets the call label, so a new turn kind needs its own
 * branch here if that wording would be untrue.
 */
function sourceOf(turn: TurnKind): ListItemSource {
  if (turn === 'ai-app') return { type: 'ai-app', label: 'From your AI app' };
  return {
    type: 'you',
    label: turn === 'chat' ? 'You said it in the chat' : 'You said it on a call',
  };
}

/** An item's due fields; a day without a time also takes an old reminder away. */
const dueFields = ({ due, dueAllDay, remindAt }: Exclude<Due, { error: string }>) => ({
  due,
  dueAllDay,
  remindAt,
});

/**
 * What the model hears when an add changed nothing, looked up by the stored item's status. Open
 * and snoozed share an answer because both are still on the list.
 */
const alreadyThere = {
  open: 'already_on_the_list',
  snoozed: 'already_on_the_list',
  done: 'done_before',
  dismissed: 'dismissed_before',
} as const;

export const listAdd: Tool = {
  name: 'list_add',
  title: 'Add to Your list or set a reminder',
  group: 'Your list',
  kind: 'app-write',
  core: true,
  keywords: ['remind', 'reminder', 'add', 'list', 'to do', 'todo', 'note', 'later'],
  description:
    'Add something to the listener\'s own list in Tembrel (Your list), with an optional due day or reminder time. This is also how you remind them: "remind me to call Mom at 6", "remind me the day before" (give the day before as the time); the hosts remind them on air and the app shows it. Use the listener\'s words.',
  parameters: textParameters(
    {
      what: 'what to do, in the listener\'s words ("buy batteries")',
      due: 'a due day ("Friday", "2026-11-06"), or a time for a reminder ("tomorrow at 9 AM", "Thursday at 9 AM" for the day before Friday); optional',
      kind: oneOf(kinds, 'todo (default), deadline, bill or waiting (waiting on someone)'),
    },
    ['what'],
  ),
  available: listEnabled,
  async run(args, { env, said, heard }) {
    // Comes before any parsing or storing: a question that merely mentions a task must not create
    // one.
    if (isOnlyQuestion({ said }, argText(args.what, 160))) {
      return refusal(refusals.onlyQuestion, 'Your list (a question)');
    }
    const title = titleFromSaid(args.what, heard, 'task');
    if (!title) return refusal(refusals.notTheirWords, 'Your list (not added)');
    // An empty due leaves `due` undefined, which is different from a day that can't be read: the
    // first adds an item without a day, the second refuses the whole add.
    const when = argText(args.due, 80);
    const due = when ? parseDue(when, parseContext()) : undefined;
    if (due && 'error' in due) {
      return refusal(`${due.error} Nothing was added; ask for the day.`, 'Your list (no day)');
    }

    // The add can land on an item that is already stored. `before` then holds its earlier state,
    // and both the duplicate check and the undo below depend on it.
    const { item, op, before } = await addListItem({
      what: taskWords(title),
      kind: kindOf(args.kind),
      ...(due && dueFields(due)),
      source: sourceOf(env.turn),
    });
    // Without a `before` this is undefined and the item counts as new. An existing item that comes
    // out equal is handled like a skipped add, so no undo entry is recorded for a change that
    // didn't happen.
    const same = before && canonicalJsonNoStamps(before) === canonicalJsonNoStamps(item);
    if (op === 'skipped' || same) {
      const content = { status: alreadyThere[item.status], item: item.what, id: item.id };
      return { ok: true, content, what: 'Your list: not added again' };
    }
    // Undoing must put an existing item back as it was; removing it would lose something that was
    // on the list before this call. Only a newly created item is undone by removal.
    const change = await recordChange(
      `Added "${item.what}" to Your list`,
      before ? { op: 'list-restore', item: before } : { op: 'list-remove', id: item.id },
    );
    // A time makes it a reminder: with remindAt set, the content gets a `reminder` key and the
    // sentence says "with a reminder"; with a day alone the key is `due` and the sentence says
    // "due".
    const isReminder = due?.remindAt !== undefined;
    // With Google Tasks writable the call isn't the end of the turn: the content tells the model
    // to go on with google_task_add, and the fixed closing sentence is left out.
    const hasTasks = googleWriteReady(env, 'tasks').ok;
    const told = due ? `, ${isReminder ? 'with a reminder' : 'due'} ${due.spoken}` : '';
    return {
      ok: true,
      content: {
        status: 'added',
        item: item.what,
        id: item.id,
        ...(due && { [isReminder ? 'reminder' : 'due']: due.spoken }),
        change_id: change.id,
        ...(hasTasks && {
          google_tasks:
            'Their Google Tasks are connected: unless they said only Your list, also call google_task_add now with the same words and due day. The app reads it back and asks them; do not ask about it yourself.',
        }),
      },
      what: `Your list: added "${item.what.slice(0, 40)}"`,
      effect: { kind: 'changed', change },
      said: hasTasks ? undefined : `Okay, it's on your list: ${item.what}${told}.`,
    };
  },
};

export const listComplete: Tool = {
  name: 'list_complete',
  title: 'Tick off on Your list',
  group: 'Your list',
  kind: 'app-write',
  core: true,
  keywords: ['done', 'did', 'finished', 'sent', 'paid', 'tick', 'check off', 'completed', 'mark'],
  description: 'Mark an item on Your list as done (the listener did it).',
  parameters: textParameters({ item: itemParameter }, ['item']),
  available: listEnabled,
  // Only apply writes; the other two callbacks just build text from the item. For "buy batteries"
  // the line reads "Nice, that's ticked off: buy batteries."
  run: (args, ctx) =>
    changeListItem(args.item, ctx, {
      said: ctx.said,
      what: ({ what }) => `Ticked off "${what}"`,
      apply: ({ id }) => markListItemDone(id, 'call-in'),
      line: ({ what }) => `Nice, that's ticked off: ${what}.`,
      alsoByTitle: true,
    }),
};

export const listDismiss: Tool = {
  name: 'list_dismiss',
  title: 'Dismiss from Your list',
  group: 'Your list',
  kind: 'app-write',
  core: true,
  keywords: ['dismiss', 'remove', 'take off', 'drop', 'delete', 'never mind', 'clear'],
  description:
    'Take an item off Your list without doing it (the listener does not need it any more). It never comes back on its own.',
  parameters: textParameters({ item: itemParameter }, ['item']),
  available: listEnabled,
  // Works like ticking off but writes through dismissListItem. The two need separate statuses
  // because list_add answers differently for done and dismissed items.
  run: (args, ctx) =>
    changeListItem(args.item, ctx, {
      what: ({ what }) => `Dismissed "${what}"`,
      apply: ({ id }) => dismissListItem(id),
      line: ({ what }) => `Okay, that's off your list: ${what}.`,
      alsoByTitle: true,
    }),
};

/**
 * Has to match the whole answer: "none" clears the day, but "no later than Friday" goes on to
 * parseDue.
 */
const noDue = /^(?:none|no|remove|clear)$/i;

/** A snooze to a day ends in the morning. */
function snoozeEnd({ due, remindAt }: Exclude<Due, { error: string }>): number {
  // An exact time wins. Otherwise the first ten characters of `due` give the date, so 2026-11-09
  // ends at 08:00 that day; without an offset the string is read in the device's own time zone.
  // The result is in milliseconds.
  return remindAt ?? new Date(`${due.slice(0, 10)}T08:00`).getTime();
}

export const listEdit: Tool = {
  name: 'list_edit',
  title: 'Change an item on Your list',
  group: 'Your list',
  kind: 'app-write',
  keywords: ['rename', 'change', 'due', 'snooze', 'push', 'move', 'reminder'],
  description:
    'Change an item on Your list: its words, its due day or reminder time, or snooze it until later.',
  parameters: textParameters(
    {
      item: itemParameter,
      what: 'new words; optional',
      due: 'new due day or reminder time ("Friday", "tomorrow at 9 AM"), or "none" to remove it; optional',
      snooze_until: 'hide it until then ("next Monday"); optional',
    },
    ['item'],
  ),
  available: listEnabled,
  async run(args, ctx): Promise<ToolResult> {
    const refuse = (error: string, why: string) => refusal(error, `Your list (${why})`);
    const words = argText(args.what, 160);
    // Left-out words mean the title stays as it is. Only words that were given but can't be traced
    // to the listener are refused, on the next line.
    const title = words ? titleFromSaid(words, ctx.heard, 'task') : undefined;
    if (words && !title) return refuse(refusals.notTheirWords, 'not changed');

    const when = argText(args.due, 80);
    const clears = noDue.test(when);
    const due = when && !clears ? parseDue(when, parseContext()) : undefined;
    const until = argText(args.snooze_until, 80);
    const snooze = until ? parseDue(until, parseContext()) : undefined;
    // Both days are checked before anything is written, so an unreadable snooze can't leave the
    // item with only its due day changed.
    if (due && 'error' in due) return refuse(`${due.error} Nothing was changed.`, 'no day');
    if (snooze && 'error' in snooze)
      return refuse(`${snooze.error} Nothing was changed.`, 'no day');
    // Tests the text `when` and not the parsed `due`, because "none" leaves `due` undefined and is
    // still a change.
    if (!title && !when && !snooze) {
      const error = 'Say what to change: the words, the due day or a snooze.';
      return refuse(error, 'nothing to change');
    }

    // Clearing puts the three keys in the patch with the value undefined, whereas a field that
    // stays as it is has no key at all. Dropping the undefined entries would make the two look
    // alike.
    const patch: ListItemPatch = {
      ...(title && { what: title }),
      ...(due && dueFields(due)),
      ...(clears && { due: undefined, dueAllDay: undefined, remindAt: undefined }),
    };
    const dueTold = due ? `, ${due.remindAt ? 'reminder' : 'due'} ${due.spoken}` : '';
    const snoozeTold = snooze ? `, snoozed to ${snooze.spoken}` : '';
    return changeListItem(args.item, ctx, {
      what: ({ what }) => `Changed "${what}" on Your list`,
      apply: async ({ id }) => {
        // The update is awaited before the snooze, so the two writes to one item never overlap,
        // and the result of the last one is returned. A call with only a snooze skips the update
        // and its empty patch.
        const changed = title || when ? await updateListItem(id, patch) : undefined;
        return snooze ? snoozeListItem(id, snoozeEnd(snooze)) : changed;
      },
      line: ({ what }) => `Done, I updated it: ${what}${dueTold}${snoozeTold}.`,
    });
  },
};
