/*
 * Reads the cached Google Tasks and narrows them by status, list and words, without changing
 * anything. The ids it returns are what the writing tools take as their task or list argument, so
 * a brain can read first and then name one task exactly.
 */
import { outsideText } from '@/core/text';
import { googleTasksCached } from '../actions';
import type { Tool } from '../types';
import { argText, matchWords } from '../words';
import { googleWriteReady } from './availability';

/**
 * Limits the tasks handed over, not the count in `what`: with 55 matches, 40 are returned and "55
 * found" is reported.
 */
const tasksAtMost = 40;

export const googleTasks: Tool = {
  name: 'google_tasks',
  title: 'Read Google Tasks',
  group: 'Google Tasks',
  kind: 'read',
  core: true,
  keywords: ['task', 'tasks', 'to do', 'todo', 'list', 'lists'],
  description:
    "The listener's Google Tasks: their lists, and the tasks in them (open ones, and ones done in the last 3 days), with ids for changing them.",
  parameters: {
    type: 'object',
    properties: {
      list: { type: 'string', description: 'a list name to show only that list; optional' },
      query: { type: 'string', description: 'words to look for; optional' },
      done: { type: 'boolean', description: 'true to show done tasks too' },
    },
  },
  available: (env) => googleWriteReady(env, 'tasks'),
  async run(args) {
    const { lists, tasks } = await googleTasksCached();
    const list = argText(args.list, 80).toLowerCase();
    const asked = matchWords(argText(args.query, 120));
    const found = tasks.filter(({ status, listId, listTitle = '', title, notes = '' }) => {
      // Done tasks need a real `true`; the string "true" leaves them out.
      if (status === 'completed' && args.done !== true) return false;
      // A list fits by its full id or by any part of its title, whatever the case: "shop" finds
      // "Shopping".
      if (list && listId.toLowerCase() !== list && !listTitle.toLowerCase().includes(list)) {
        return false;
      }
      const words = matchWords(`${title} ${notes}`);
      // One shared word is enough: "milk eggs" finds "Buy milk". Notes are searched too, and an
      // empty query lets each task through.
      return asked.length === 0 || asked.some((word) => words.includes(word));
    });
    return {
      ok: true,
      content: {
        lists: lists.map(({ id, title }) => ({ list_id: id, title: outsideText(title) })),
        tasks: found.slice(0, tasksAtMost).map((task) => ({
          task_id: task.id,
          list_id: task.listId,
          list: task.listTitle && outsideText(task.listTitle),
          title: outsideText(task.title),
          due: task.due || undefined,
          done: task.status === 'completed' || undefined,
          notes: outsideText(task.notes, 160) || undefined,
        })),
      },
      what: `Google Tasks: ${found.length} found`,
    };
  },
};
