/*
 * Turns an action into what a host says about it: the question before it runs, the report once it
 * is done, or the reason it failed. The functions change nothing; they read only the action, the
 * calendar's zone and, for the year, the clock. Summary, titles and error text go through `spoken`
 * first, which makes an empty string of anything that is not text, so the sentences are built to
 * close up around a missing part.
 */
import type { ServerAction } from '@/core/radio';
import { isTimeZone, outsideText, wallParts } from '@/core/text';
import { calendarZoneNote, clockWords, longDate } from '../words';

/** Names and titles may be a stranger's: no host reads out their links. */
const spoken = (value: unknown, max = 120): string =>
  typeof value === 'string' ? outsideText(value, max) : '';

/** "Friday, March 6, from noon to 1 PM". */
function spokenEventTime({ start, end, allDay, timeZone }: Record<string, unknown>): string {
  const zone = typeof timeZone === 'string' && isTimeZone(timeZone) ? timeZone : 'UTC';
  const isDay = typeof start === 'string' && /^\d{4}-\d\d-\d\d$/.test(start);
  const thisYear = wallParts(Date.now(), zone).y;
  // `Date.parse` reads a bare date as midnight UTC, so the day must be taken in UTC too. In New
  // York's zone 2026-03-06 would be read out as March 5.
  if (allDay && isDay) {
    return `${longDate(wallParts(Date.parse(start), 'UTC'), thisYear)}, all day`;
  }
  const [from, to] = [Date.parse(String(start)), Date.parse(String(end))];
  // A missing start becomes "undefined", which does not parse; the empty result makes `doneLine`
  // leave out the "for …" part.
  if (Number.isNaN(from)) return '';
  const clock = (time: number) => {
    const { h, mi } = wallParts(time, zone);
    return clockWords(h, mi);
  };
  // Without a readable end the time is a single moment: "at noon" instead of "from noon to 1 PM".
  const until = Number.isNaN(to) ? '' : ` to ${clock(to)}`;
  return `${longDate(wallParts(from, zone), thisYear)}, ${until ? 'from' : 'at'} ${clock(from)}${until}`;
}

/** What is asked before anything happens. */
export function readBackLine(action: ServerAction, calendarZone?: string): string {
  const summary = spoken(action.summary, 300);
  const others = spoken(action.others) || 'The organizer will see your answer.';
  // The summary may already say who else is told. The final full stop is left out of the
  // comparison, so the sentence is also found where the summary goes on after it, and is not said
  // twice.
  const isTold = summary.includes(others.replace(/\.$/, ''));
  return [
    `Just to check: ${summary}`,
    action.level === 3 && !isTold ? others : '',
    action.type === 'calendar.add' ? calendarZoneNote(action.payload, calendarZone) : '',
    'Should I go ahead? Just say yes or no.',
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * Says what was done. The title comes from the payload, or else from the first quoted text of 1 to
 * 120 characters in the summary: `Delete "Lunch"` gives Lunch. With neither, the line says "it".
 */
export function doneLine(action: ServerAction, calendarZone?: string): string {
  const { type, payload, result, level } = action;
  const name = spoken(/"([^"]{1,120})"/.exec(action.summary)?.[1]);
  const title = spoken(payload.title) || name || 'it';
  const guests = level === 3 ? ' Google told your guests.' : '';
  switch (type) {
    case 'calendar.add': {
      const note = calendarZoneNote(payload, calendarZone);
      const when = spokenEventTime(payload);
      return `Done. ${title} is on your Google Calendar${when && ` for ${when}`}.${note && ` ${note}`}`;
    }
    case 'task.add':
      return `Done. ${title} is in your Google Tasks.`;
    case 'task.complete':
      return `Done. ${title} is marked complete in Google Tasks too.`;
    case 'task.edit':
      return `Done. I updated ${title} in Google Tasks.`;
    case 'task.delete':
      return `Done. ${title} is deleted from your Google Tasks.`;
    case 'task.move':
      return `Done. I moved ${title} to your other list.`;
    case 'calendar.update':
      return `Done. I changed ${name || 'the event'} on your Google Calendar.${guests}`;
    case 'calendar.delete':
      return `Done. ${title} is off your Google Calendar.${guests}`;
    case 'notion.add': {
      const page = spoken(result?.pageTitle);
      return `Done. It is on your Notion page${page && ` "${page}"`}.`;
    }
    case 'invite.respond': {
      const meeting = name || 'the meeting';
      // Only the two clear answers are matched; whatever else the payload holds is told as a
      // maybe.
      if (payload.response === 'accepted') return `Done. I said you are going to ${meeting}.`;
      return payload.response === 'declined'
        ? `Done. I said you can not make it to ${meeting}.`
        : `Done. I said you might come to ${meeting}.`;
    }
  }
}

/** Nothing given: the server could not be reached. */
export function failedLine(action?: ServerAction): string {
  if (!action) {
    return 'I could not reach Tembrel just now, so nothing changed. You can tap the card when you are back online.';
  }
  if (action.status === 'expired') {
    return 'That question timed out, so nothing changed. Ask me again any time.';
  }
  // A dash between clauses becomes a comma: "It is gone — nothing changed" is said as "It is gone,
  // nothing changed". An error without a message leaves this empty and gets the general line.
  const why = spoken(action.error?.message, 200).replace(/\s*—\s*/g, ', ');
  return why
    ? `Sorry, that did not work: ${why}`
    : 'Sorry, that did not work, so nothing changed. Try again in a minute.';
}
