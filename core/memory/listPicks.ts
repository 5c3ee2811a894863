import type { ListItem } from '@/core/db';
import { cleanText, clockTime, dayKey, dayWords } from '@/core/text';
import { byListItemDue, isListItemOpen, isPlainDate, listItemDueAt } from './listItem';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

/** Why a break speaks of an item. */
type ListReason = 'reminder' | 'rundown' | 'careful' | 'looks-done' | 'overdue' | 'soon';

interface ListPick {
  item: ListItem;
  why: ListReason;
}

const isAllDay = ({ due, dueAllDay }: ListItem) => !!dueAllDay || (!!due && isPlainDate(due));

/** "today at 3 PM", "Friday, March 6"; empty without a due time. */
export function dueWords(item: ListItem, now: number): string {
  const at = listItemDueAt(item);
  if (at === undefined) return '';
  const date =
    { [dayKey(now)]: 'today', [dayKey(now + day)]: 'tomorrow' }[dayKey(at)] ?? dayWords(at);
  return isAllDay(item) ? date : `${date} at ${clockTime(at)}`;
}

/** Where an item comes from, in the hosts' words. */
export function sourcePhrase({ source }: ListItem): string {
  if (source.type === 'you') return 'they told you';
  if (source.type === 'gtask') return 'in their Google Tasks';
  return cleanText(source.label, 60)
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

const parts = (item: ListItem, now: number): LineParts => ({
  what: cleanText(item.what, 140),
  due: dueWords(item, now),
  from: sourcePhrase(item),
  flag: item.flags?.why ?? '',
  hint: cleanText(item.suggestDone?.why, 120),
});

/** What the break's writer reads about an item. */
export const listLine = (item: ListItem, why: ListReason, now: number) =>
  lines[why].prompt(parts(item, now)).replace(/\s+/g, ' ');

/** What a host says about it when no brain writes the break. */
export const spokenListLine = (item: ListItem, why: ListReason, now: number) =>
  lines[why].spoken(parts(item, now));

export interface ListMoment {
  now: number;
  /** A call-in hears only a reminder that is due. */
  callIn?: boolean;
  /** The break goes through the day ahead. */
  morning?: boolean;
  /** How often the hosts spoke of items in the last hour. */
  recentMentions?: number;
}

/** The items a break speaks of: few enough that the hosts never nag. */
export function pickListItems(
  items: readonly ListItem[],
  { now, callIn, morning, recentMentions = 0 }: ListMoment,
): ListPick[] {
  const open = items.filter((item) => isListItemOpen(item, now)).sort(byListItemDue);
  const quiet = (item: ListItem, window = 3 * hour) =>
    !item.mentions || item.mentions.lastAt < now - window;

  const picks: ListPick[] = open
    .filter(
      (item) =>
        item.remindAt !== undefined &&
        Math.abs(item.remindAt - now) <= 10 * minute &&
        quiet(item, 30 * minute),
    )
    .map((item) => ({ item, why: 'reminder' }));
  if (callIn) return picks.slice(0, 1);

  let budget = 4 - recentMentions;
  const limit = (morning ? 3 : 1) + (picks.length ? 1 : 0);
  const pick = (why: ListReason, candidates: ListItem[]) => {
    for (const item of candidates) {
      if (budget <= 0 || picks.length >= limit) return;
      if (picks.some((picked) => picked.item === item)) continue;
      picks.push({ item, why });
      budget--;
    }
  };

  const careful = open.filter(
    (item) =>
      item.flags?.careful &&
      item.source.type === 'email' &&
      !item.mentions &&
      item.createdAt > now - day,
  );
  const plain = open.filter(
    (item) => !item.flags?.careful && !item.flags?.newSender && quiet(item),
  );
  const dueIn = (item: ListItem) => (listItemDueAt(item) ?? Number.POSITIVE_INFINITY) - now;
  const overdue = plain.filter((item) => dueIn(item) < 0).reverse();
  const soon = plain.filter(
    (item) => dueIn(item) >= 0 && dueIn(item) <= (isAllDay(item) ? 36 : 6) * hour,
  );
  if (morning) {
    pick('overdue', overdue.slice(0, 1));
    pick('careful', careful.slice(0, 1));
    pick('rundown', soon.slice(0, 2));
  }
  pick('careful', careful.slice(0, 1));
  pick('looks-done', plain.filter((item) => item.suggestDone).slice(0, 1));
  pick('overdue', overdue.slice(0, 1));
  pick('soon', soon.slice(0, 1));
  return picks;
}
