/*
 * Turns the times, kinds and sources of list items into the words the rows show, and works out
 * when an item is due. One function finds the due moment, another judges it against `now`, and
 * both the due text and the grouping by day build on that judgement. Days are counted in the
 * listener's own time zone, and `now` is passed in so that one drawing uses a single moment.
 */
import type { ListItem } from '@/core/db';
import { isAllDay } from '@/core/memory';
import { dayMs, dayStart, formatTime, hourMs, minuteMs } from '@/core/text';

export const listKindLabels: Record<ListItem['kind'], string> = {
  todo: 'To do',
  waiting: 'Waiting',
  deadline: 'Deadline',
  bill: 'Bill',
  delivery: 'Delivery',
  invite: 'Invitation',
  prepare: 'To prepare',
};

/**
 * Counts calendar days, not spans of 24 hours: from 8:40 PM to 12:10 AM is one day. The rounding
 * takes care of clock changes, where midnights lie 23 or 25 hours apart: 23 / 24 is 0.96 and
 * rounds to 1.
 */
const daysFrom = (now: number, time: number) =>
  Math.round((dayStart(time) - dayStart(now)) / dayMs);

/** "Today", "Tomorrow", "Mon, Jan 5". */
function dayWord(time: number, now: number): string {
  // Decided before the year is compared, so December 31 seen from January 1 is "Yesterday" and not
  // a date with its year.
  const near = { 0: 'Today', 1: 'Tomorrow', [-1]: 'Yesterday' }[daysFrom(now, time)];
  if (near) return near;
  const sameYear = new Date(time).getFullYear() === new Date(now).getFullYear();
  return formatTime(time, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    ...(!sameYear && { year: 'numeric' }),
  });
}

/** "9 AM", "9:30 AM". */
const shortClock = (time: number): string =>
  formatTime(time, { hour: 'numeric', minute: '2-digit' }).replace(':00', '');

/**
 * Lowers only these three words at the start. "Mon, Jan 5" keeps its capital.
 */
const midSentence = (text: string) =>
  text.replace(/^(?:Today|Tomorrow|Yesterday)/, (word) => word.toLowerCase());

/** "tomorrow, 9 AM". */
export const whenText = (time: number, now: number): string =>
  `${midSentence(dayWord(time, now))}, ${shortClock(time)}`;

interface DueDay {
  at: number;
  /** Not only a day. */
  timed: boolean;
  overdue: boolean;
  /** It belongs to what the listener looks at today. */
  today: boolean;
}

/** The moment an item is due; a day counts from its midnight. */
function momentOf(item: ListItem): { at: number; timed: boolean } | undefined {
  const { remindAt, due } = item;
  // A reminder goes before the due day: an item due on January 8 with a reminder on the 5th counts
  // for the 5th.
  if (remindAt !== undefined) return { at: remindAt, timed: true };
  if (!due) return undefined;
  // Reads only the date at the start, so an all-day "2026-01-08T00:00:00Z" is January 8 wherever
  // the listener is. Without a match all three are undefined.
  const [, y, m, d] = (/^(\d{4})-(\d\d)-(\d\d)/.exec(due) ?? []).map(Number);
  const timed = !isAllDay(item);
  // Read by the platform, a bare date is midnight in London: a day early in America.
  const at = timed || !y || !m ? Date.parse(due) : new Date(y, m - 1, d).getTime();
  // Text that is no date, such as "soon", gives NaN and is treated as having no due moment.
  return Number.isNaN(at) ? undefined : { at, timed };
}

export function dueDay(item: ListItem, now: number): DueDay | undefined {
  const moment = momentOf(item);
  if (!moment) return undefined;
  const { at, timed } = moment;
  const days = daysFrom(now, at);
  // An item with a time is overdue as soon as that time has passed, one with only a day not until
  // the day is over. Finished items are never overdue.
  const overdue = item.status !== 'done' && (timed ? at < now : days < 0);
  return { at, timed, overdue, today: overdue || days === 0 };
}

export function dueText(
  item: ListItem,
  now: number,
): { text: string; overdue: boolean } | undefined {
  const due = dueDay(item, now);
  if (!due) return undefined;
  const { at, timed, overdue } = due;
  const base = dayWord(at, now) + (timed ? `, ${shortClock(at)}` : '');
  // Goes before the reminder wording, so a missed reminder reads "Overdue: yesterday, 9 AM".
  if (overdue) return { text: `Overdue: ${midSentence(base)}`, overdue };
  const text = item.remindAt === undefined ? base : `Reminder ${midSentence(base)}`;
  return { text, overdue };
}

const quarterHourMs = 15 * minuteMs;

export function snoozeChoices(now: number): { label: string; until: number }[] {
  const morning = (days: number) => {
    // Built from date parts so that it stays 9 AM across a clock change, which adding 24 hours
    // would not. A day past the end of the month rolls over: January 32 becomes February 1.
    const date = new Date(now);
    return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, 9).getTime();
  };
  // Rounds up to the next quarter hour: 8:40 PM plus three hours is 11:40 PM, which becomes 11:45
  // PM.
  const later = Math.ceil((now + 3 * hourMs) / quarterHourMs) * quarterHourMs;
  // "Later today" is left out once it would fall past midnight. "Next week" is the coming Monday:
  // on a Sunday (0) that is 8 % 7 = 1 day away, on a Saturday (6) 2 days, and on a Monday (1) the
  // sum is 0, so `|| 7` moves it a full week on.
  return [
    ...(daysFrom(now, later) === 0 ? [{ label: 'Later today', until: later }] : []),
    { label: 'Tomorrow', until: morning(1) },
    { label: 'Next week', until: morning((8 - new Date(now).getDay()) % 7 || 7) },
  ];
}

export function whoText({ who, kind }: ListItem): string | undefined {
  if (!who) return undefined;
  if (kind === 'waiting') return `Waiting on ${who}`;
  return `${kind === 'todo' || kind === 'prepare' ? 'With' : 'From'} ${who}`;
}

export function openSourceLabel({ source }: ListItem): string {
  const names: Partial<Record<typeof source.type, string>> = {
    email: 'Open the email',
    event: 'Open in Google Calendar',
    notion: 'Open in Notion',
    gtask: 'Open in Google Tasks',
  };
  return names[source.type] ?? 'Open';
}

/**
 * Takes the spaces around the dash along, so "Lunch — noon" becomes "Lunch, noon". Plain hyphens
 * stay.
 */
export const commaDashes = (text: string): string => text.replace(/\s*[—–]\s*/g, ', ');
