/*
 * Builds the payloads for adding, editing, completing, deleting and moving a Google task.
 * Arguments from the brain are resolved to ids against the cached tasks and lists, and checked
 * against the listener's own words before a payload is returned. Whatever is missing, ambiguous or
 * not backed by those words ends in `refuse`, whose text tells the brain what to ask or try next.
 * No code here changes a task itself: the payload is handed to `googleWriteTool`, under the `type`
 * each tool declares.
 */
import { outsideText } from '@/core/text';
import { type GoogleTask, googleTasksCached } from '../actions';
import type { Tool, ToolCallContext } from '../types';
import {
  argText,
  findByWords,
  isOnlyQuestion,
  matchWords,
  mentionsAny,
  parseDue,
  refusals,
  saidMatches,
  titleFromSaid,
} from '../words';
import { taskWords } from './listTools';
import { googleWriteTool, type Payload, refuse } from './outsideWrite';
import { textParameters } from './parameters';
import { parseContext } from './parseContext';

const quoted = (text: string) => `"${outsideText(text)}"`;

const titleOf = ({ title }: { title: string }) => title;
const idOf = ({ id }: { id: string }) => id;

/**
 * Empty words give undefined, meaning no day was named, while words that can't be read as a day
 * are refused rather than dropped. The cut to ten characters keeps the day alone: 2030-05-03T09:00
 * becomes 2030-05-03.
 */
function taskDueArg(words: string): string | undefined {
  if (!words) return undefined;
  const due = parseDue(words, parseContext());
  if ('error' in due) {
    refuse(`${due.error} Nothing changed; ask for the day.`, 'Google Tasks (no day)');
  }
  return due.due.slice(0, 10);
}

/**
 * Gives undefined when no list is named, and the caller decides what that means: adding accepts
 * it, moving refuses it. Anything but a single match is refused with the titles of the lists.
 */
async function resolveTaskList(argument: unknown): Promise<string | undefined> {
  const name = argText(argument, 100);
  if (!name) return undefined;
  const { lists } = await googleTasksCached();
  // The word "list" is taken out first, so that "shopping list" is looked up as "shopping" and
  // can't match on the word "list" itself.
  const found = findByWords(name.replace(/\blist\b/gi, ' '), lists, idOf, titleOf);
  if ('one' in found) return found.one.id;
  const titles = lists.map(({ title }) => outsideText(title)).join(', ');
  return refuse(
    `There is no Google Tasks list called "${name}". The lists are: ${titles}.`,
    'Google Tasks (which list?)',
  );
}

type FoundTask = Pick<GoogleTask, 'listId' | 'title'> & { taskId: string };

/** The task the listener means. What they said decides, not only what the brain makes of it. */
async function resolveTask(
  argument: unknown,
  { heard, said }: Pick<ToolCallContext, 'heard' | 'said'>,
): Promise<FoundTask> {
  // An id and a description come through the same argument; `findByWords` gets both the ids and
  // the titles to compare with.
  const words = argText(argument, 200);
  if (!words) {
    refuse(
      'Say which task (its task_id from google_tasks, or its words).',
      'Google Tasks (which task?)',
    );
  }
  const { tasks } = await googleTasksCached();
  // Completed tasks are not candidates, so none of the tools that resolve a task here can change
  // one that is already done.
  const open = tasks.filter(({ status }) => status !== 'completed');
  const found = findByWords(words, open, idOf, titleOf);
  if ('one' in found) {
    const task = found.one;
    // A single match is not enough, even by id: the title must also be mentioned in what was
    // heard. Otherwise the brain could pick a task the listener never spoke of.
    if (!mentionsAny(task.title, heard)) refuse(refusals.notNamed, 'Google Tasks (not named)');
    // Rivals are looked for only when the latest words touch the title. If they don't, as with a
    // bare "yes", they can't tell tasks apart, and the mention in `heard` is what counts.
    const others = mentionsAny(task.title, said) ? equallyNamed(task, open, said) : [];
    if (others.length > 0) {
      const titles = [task, ...others.slice(0, 4)].map(({ title }) => quoted(title)).join(', ');
      refuse(
        `What the listener said fits more than one task: ${titles}. Ask which one. Nothing changed.`,
        'Google Tasks (which task?)',
      );
    }
    return { listId: task.listId, taskId: task.id, title: task.title };
  }
  if ('many' in found) {
    // The list title is added because tasks in different lists may have the same title.
    const titles = found.many.map(
      ({ title, listTitle }) => `${quoted(title)} (${outsideText(listTitle) || 'list'})`,
    );
    refuse(
      `More than one task fits: ${titles.join(', ')}. Ask which one.`,
      'Google Tasks (which task?)',
    );
  }
  // Up to eight open tasks are offered with their ids, so the next call can name one exactly.
  const some = open.slice(0, 8).map(({ title, id }) => `${quoted(title)} (${id})`);
  return refuse(
    `No open Google task matches "${words}".${some.length > 0 ? ` Some open tasks: ${some.join(', ')}.` : ''} Use one of these, read them all with google_tasks, or ask which one.`,
    'Google Tasks (not found)',
  );
}

/** Other tasks that the words just said fit as well: "the bill" is any of them. */
function equallyNamed(task: GoogleTask, open: readonly GoogleTask[], said: string): GoogleTask[] {
  // A set, so that a word said twice counts once; `hits` likewise counts the distinct words of a
  // title.
  const heard = new Set(matchWords(said));
  const hits = ({ title }: GoogleTask) =>
    new Set(matchWords(title).filter((word) => heard.has(word))).size;
  // "Buy milk" is not "Buy milk and eggs", however often one asks.
  const isWhole = ({ title }: GoogleTask) => matchWords(title).every((word) => heard.has(word));
  // A rival must share at least as many words as the found task, and a partly said title can't
  // rival a fully said one. For "buy milk", "Buy milk and eggs" also has two hits but isn't whole,
  // so "Buy milk" stands alone. For "the bill", "Gas bill" and "Water bill" have one hit each and
  // neither is whole, so the listener is asked.
  return open.filter(
    (other) =>
      other !== task &&
      hits(other) > 0 &&
      hits(other) >= hits(task) &&
      (isWhole(other) || !isWhole(task)),
  );
}

const taskParameter = "the task_id from google_tasks, or the task's words";
/**
 * Notes that don't match what was heard are left out without a refusal, so a doubtful note doesn't
 * stop the rest of the request.
 */
const notesOf = (value: unknown, heard: string) => {
  const notes = argText(value, 500);
  return notes && saidMatches(notes, heard) ? notes : undefined;
};

const add = googleWriteTool({
  name: 'google_task_add',
  title: 'Add a Google task',
  service: 'tasks',
  type: 'task.add',
  keywords: ['add', 'task', 'tasks', 'google', 'to do', 'todo', 'buy', 'remind'],
  description: "Add a task to the listener's Google Tasks (asks first). Use the listener's words.",
  parameters: textParameters(
    {
      title: "the task, in the listener's words",
      due: 'a due day ("Friday"); optional',
      notes: 'optional',
      list: 'a list name; optional (default: their first list)',
    },
    ['title'],
  ),
  async payload(args, { said, heard }) {
    // Asking about a task is not asking to add one, so this check comes before the arguments are
    // worked out.
    if (isOnlyQuestion({ said }, argText(args.title, 200))) {
      refuse(refusals.onlyQuestion, 'Google Tasks (a question)');
    }
    const title = titleFromSaid(args.title, heard, 'task');
    if (!title) refuse(refusals.notTheirWords, 'Google Tasks (not added)');
    // The day and the list can each still refuse here, in which case no payload comes about. A
    // missing day, note or list stays undefined.
    return {
      title: taskWords(title),
      due: taskDueArg(argText(args.due, 80)),
      notes: notesOf(args.notes, heard),
      listId: await resolveTaskList(args.list),
    };
  },
});

const edit = googleWriteTool({
  name: 'google_task_edit',
  title: 'Change a Google task',
  service: 'tasks',
  type: 'task.edit',
  keywords: ['rename', 'change', 'due', 'date', 'task', 'push', 'note'],
  description:
    'Rename a Google task, change or remove its due day, or replace its notes (asks first).',
  parameters: textParameters(
    {
      task: taskParameter,
      title: 'new title; optional',
      due: 'new due day, or "none" to remove it; optional',
      notes: 'new notes; optional',
    },
    ['task'],
  ),
  async payload(args, ctx) {
    const { listId, taskId } = await resolveTask(args.task, ctx);
    // Holds just the fields to change. A field that is absent here was not asked for, which is
    // different from a due day of null.
    const changes: Payload = {};
    // An absent title is fine, but one that is given and can't be traced to the listener's words
    // refuses the whole edit, including a valid new day.
    if (argText(args.title)) {
      const title = titleFromSaid(args.title, ctx.heard, 'task');
      if (!title) refuse(refusals.notTheirWords, 'Google Tasks (not changed)');
      changes.title = title;
    }
    const due = argText(args.due, 80);
    // Three outcomes: "none" gives null, which removes the day; "Friday" gives a date; an empty
    // argument leaves the key out.
    if (due) changes.due = /^(?:none|no|remove|clear)$/i.test(due) ? null : taskDueArg(due);
    const notes = notesOf(args.notes, ctx.heard);
    if (notes) changes.notes = notes;
    // Also reached when the only change was a note that `notesOf` dropped.
    if (Object.keys(changes).length === 0) {
      refuse(
        'Say what to change: the title, the due day or the notes.',
        'Google Tasks (nothing to change)',
      );
    }
    return { listId, taskId, ...changes };
  },
});

const complete = googleWriteTool({
  name: 'google_task_complete',
  title: 'Complete a Google task',
  service: 'tasks',
  type: 'task.complete',
  keywords: ['done', 'did', 'finished', 'mark', 'tick', 'check off', 'completed', 'task'],
  description: 'Mark a Google task as done (asks first).',
  parameters: textParameters({ task: taskParameter }, ['task']),
  // The title travels with the two ids, as it does for deleting and moving.
  payload: async (args, ctx) => ({ ...(await resolveTask(args.task, ctx)) }),
});

const remove = googleWriteTool({
  name: 'google_task_delete',
  title: 'Delete a Google task',
  service: 'tasks',
  type: 'task.delete',
  keywords: ['delete', 'remove', 'dismiss', 'take off', 'drop', 'task', 'clear'],
  description: 'Delete a Google task (asks first; Undo puts back a copy).',
  parameters: textParameters({ task: taskParameter }, ['task']),
  payload: async (args, ctx) => ({ ...(await resolveTask(args.task, ctx)) }),
});

const move = googleWriteTool({
  name: 'google_task_move',
  title: 'Move a Google task to another list',
  service: 'tasks',
  type: 'task.move',
  keywords: ['move', 'list', 'another list', 'task'],
  description: "Move a Google task to another of the listener's lists (asks first).",
  parameters: textParameters(
    { task: taskParameter, to_list: 'the list name or list_id to move it to' },
    ['task', 'to_list'],
  ),
  async payload(args, ctx) {
    const task = await resolveTask(args.task, ctx);
    const toListId = await resolveTaskList(args.to_list);
    // Without this, an empty list name would pass as undefined, since `resolveTaskList` treats it
    // as no list named.
    if (!toListId) refuse('Say which list to move it to.', 'Google Tasks (which list?)');
    // Both sides are ids by now, so the comparison holds however the list was worded.
    if (toListId === task.listId) {
      refuse('It is already in that list.', 'Google Tasks (same list)');
    }
    return { ...task, toListId };
  },
});

export const googleTaskWrites: readonly Tool[] = [add, edit, complete, remove, move];
