import { wallParts } from '@/core/text';
import { parseEventTime } from './eventTime';
import { saysClock } from './parseClock';
import { type DueDay, parseDueDay } from './parseDueDay';
import { type ParseContext, spokenStart, type TimeWindow } from './parseWhen';
import { normalizeSpoken } from './spokenText';
import { isoDay } from './wallTime';

/** When something is due, for the record and for a host's mouth. */
export interface DueTime {
  /** A day, YYYY-MM-DD, or an ISO time. */
  due: string;
  dueAllDay: boolean;
  /** A time of the day is one to be reminded at. */
  remindAt?: number;
  /** "Friday, March 6 at 3 PM". */
  spoken: string;
}

export type Due = DueTime | { error: string };

/** A reminder has no length worth telling, but the time needs one to be read. */
export const reminderMinutes = 15;

export const timedDue = ({ start, startMs }: TimeWindow, context: ParseContext): DueTime => ({
  due: start,
  dueAllDay: false,
  remindAt: startMs,
  spoken: spokenStart(startMs, context),
});

export const dayDue = ({ date, spoken }: DueDay): DueTime => ({
  due: date,
  dueAllDay: true,
  spoken,
});

/** The due day or time from a tool's argument. */
export function parseDue(words: string, context: ParseContext): Due {
  const said = words.trim();
  if (!said) return { error: 'No day was given.' };
  if (saysClock(normalizeSpoken(said)) || /\dT\d\d:\d\d/i.test(said)) {
    const time = parseEventTime(said, undefined, reminderMinutes, context);
    if (time.ok && !time.when.allDay) return timedDue(time.when, context);
    if (!time.ok && time.reason === 'past') return { error: time.message };
  }
  const today = isoDay(wallParts(context.now, context.tz));
  if (/^\d{4}-\d\d-\d\d$/.test(said) && said < today) {
    return { error: 'That day has already passed.' };
  }
  const day = parseDueDay(said, context);
  return day ? dayDue(day) : { error: `I could not tell which day "${said.slice(0, 40)}" is.` };
}
