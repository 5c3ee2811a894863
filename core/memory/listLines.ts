import type { ListItem } from '@/core/db';
import {
  cleanText,
  clockTime,
  dayKey,
  dayMs,
  dayStart,
  dayWords,
  outsideText,
  withoutStop,
} from '@/core/text';
import { isAllDay, listItemDueAt } from './listItem';

/** Why a break speaks of an item. */
export type ListReason = 'reminder' | 'rundown' | 'careful' | 'looks-done' | 'overdue' | 'soon';

/** "today at 3 PM", "Friday, March 6"; empty without a due time. */
function dueWords(item: ListItem, now: number): string {
  const at = listItemDueAt(item);
  if (at === undefined) return '';
  // Noon, since a day may have 25 hours.
  const tomorrow = dayStart(now) + 1.5 * dayMs;
  const date =
    { [dayKey(now)]: 'today', [dayKey(tomorrow)]: 'tomorrow' }[dayKey(at)] ?? dayWords(at);
  return isAllDay(item) ? date : `${date} at ${clockTime(at)}`;
}

/** Where an item comes from, in the hosts' words. */
function sourcePhrase({ source }: ListItem): string {
  if (source.type === 'you') return 'they told you';
  if (source.type === 'gtask') return 'in their Google Tasks';
  return outsideText(source.label, 60)
    .replace(/^Email from/, 'an email from')
    .replace(/^Invitation from/, 'an invitation from');
}

interface LineParts {
  what: string;
  due: string;
  from: string;
  /** Why the item is suspicious. */
  flag: string;
  /** Why it may be done. */
  hint: string;
}

type Line = (parts: LineParts) => string;

const withDue = ({ due }: LineParts) => (due ? `, due ${due}` : '');
const onTheList =
  (heading: string): Line =>
  (parts) =>
    `${heading}: ${parts.what}${withDue(parts)} (${parts.from}).`;
const onYourList: Line = (parts) => `On your list: ${parts.what}${withDue(parts)}.`;

const lines: Record<ListReason, { prompt: Line; spoken: Line }> = {
  reminder: {
    prompt: ({ what }) => `REMINDER (they asked you to remind them about now): ${what}.`,
    spoken: ({ what }) => `Here is the reminder you asked for: ${what}.`,
  },
  overdue: {
    prompt: ({ what, due, from }) =>
      `FOLLOW UP: "${what}" was due ${due || 'already'} (${from}). Ask briefly if they got it done.`,
    spoken: ({ what, due }) =>
      `Did you get to this one? ${what}. It was due ${due || 'a little while ago'}.`,
  },
  'looks-done': {
    prompt: ({ what, hint }) => `LOOKS DONE: ${hint}. Ask if you should tick off "${what}".`,
    spoken: ({ what }) =>
      `This one might be done: ${what}. Call in and say done, and I will tick it off.`,
  },
  careful: {
    prompt: ({ what, from, flag }) =>
      `BE CAREFUL: ${from}${flag && ` (${flag})`} is about "${what}". Tell them to check it is real before doing anything; never present it as something to do.`,
    spoken: ({ from, flag }) =>
      `A quick word of caution: ${from} ${flag || 'looks unusual'}. Check it is real before you do anything.`,
  },
  rundown: { prompt: onTheList('ON THEIR LIST TODAY'), spoken: onYourList },
  soon: { prompt: onTheList('DUE SOON'), spoken: onYourList },
};

/** What the listener wrote down themselves may hold a number to call. */
const itemWords = ({ what, source }: Pick<ListItem, 'what' | 'source'>) =>
  source.type === 'you' || source.type === 'gtask' ? cleanText(what, 140) : outsideText(what, 140);

const parts = (item: ListItem, now: number): LineParts => ({
  what: withoutStop(itemWords(item)),
  due: dueWords(item, now),
  from: sourcePhrase(item),
  flag: item.flags?.why ?? '',
  hint: outsideText(item.suggestDone?.why, 120),
});

/** What the break's writer reads about an item. */
export const listLine = (item: ListItem, why: ListReason, now: number) =>
  lines[why].prompt(parts(item, now)).replace(/\s+/g, ' ');

/** What a host says about it when no brain writes the break. */
export const spokenListLine = (item: ListItem, why: ListReason, now: number) =>
  lines[why].spoken(parts(item, now));
