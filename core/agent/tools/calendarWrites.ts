/*
 * Builds the payloads for adding, changing and deleting events on the listener's Google Calendar.
 * The model's arguments are checked against what the listener was heard to say, and a title, place
 * or note that is not in those words is refused or left out. Changing and deleting first resolve
 * the event to a calendar and an event id, then check the rest. Each check ends the call through
 * refuse, and the code after it relies on refuse not returning.
 */
import type { ToolArgs } from '@/core/brains';
import type { CalendarEvent } from '@/core/headsup';
import { formatTime, hourMs, minuteMs, outsideText, wallParts } from '@/core/text';
import { googleCalendarEvents } from '../actions';
import type { Tool } from '../types';
import {
  argText,
  findByWords,
  isOnlyQuestion,
  isoWithOffset,
  mentionsAny,
  parseEventTime,
  refusals,
  saidMatches,
  titleFromSaid,
  zonedTime,
} from '../words';
import { googleWriteTool, type Payload, refuse } from './outsideWrite';
import { textParameters } from './parameters';
import { parseContext } from './parseContext';

/** Where Google keeps an event, by the id the app knows it by. */
export function splitEventId(id: string): { calendarId: string; eventId: string } | undefined {
  // Splits at the first colon: "team:abc12" is event "abc12" in calendar "team". An id without a
  // colon is looked for in the primary calendar, and one that starts with a colon gives undefined.
  const colon = id.indexOf(':');
  if (colon > 0) return { calendarId: id.slice(0, colon), eventId: id.slice(colon + 1) };
  return /^[\w-]{5,300}$/.test(id) ? { calendarId: 'primary', eventId: id } : undefined;
}

type EventTimes = Pick<CalendarEvent, 'start' | 'end' | 'allDay'>;

/**
 * `title` and `at` are known only when the event was among those fetched; an event given by a bare
 * id comes without them.
 */
interface OwnEvent {
  calendarId: string;
  eventId: string;
  title?: string;
  at?: EventTimes;
}

const whenOf = ({ start }: CalendarEvent) =>
  formatTime(start, { weekday: 'long', hour: 'numeric', minute: '2-digit' });

/** An event that the listener may change: their own, or one without guests. */
async function resolveOwnEvent(argument: unknown, heard: string): Promise<OwnEvent> {
  const words = argText(argument, 300);
  if (!words) {
    refuse(
      'Say which event (its id from calendar_search, or its words).',
      'Calendar (which event?)',
    );
  }
  // A failed fetch counts as no events, which leaves only the way by id further down.
  const events = await googleCalendarEvents().catch(() => []);
  // An event that doesn't say who organizes it still counts as the listener's own if it has no
  // guests, attendees or response.
  const own = events.filter(
    ({ organizerSelf, guests, attendees, myResponse }) =>
      organizerSelf || !(guests || attendees?.length || myResponse),
  );
  const found = findByWords(
    words,
    own,
    ({ id }) => id,
    ({ title }) => title,
  );
  if ('many' in found) {
    const titles = found.many.map((event) => `"${outsideText(event.title)}" (${whenOf(event)})`);
    refuse(
      `More than one event fits: ${titles.join(', ')}. Ask which one.`,
      'Calendar (which event?)',
    );
  }
  if ('one' in found) {
    const { id, title, start, end, allDay } = found.one;
    // Finding the event is not enough: its title must also occur in what was heard, even when the
    // model gave the exact id.
    if (!mentionsAny(title, heard)) refuse(refusals.notNamed, 'Calendar (not named)');
    const place = splitEventId(id);
    if (place) return { ...place, title, at: { start, end, allDay } };
  }
  // Words with a space in them can't be an id, so they end in the refusal below when no event
  // matched.
  const place = /\s/.test(words) ? undefined : splitEventId(words);
  // An event of somebody else's is theirs to change.
  const isOthers = events.some(({ id }) => id === words || id.endsWith(`:${words}`));
  // An id that belongs to a fetched event but was not matched among the listener's own is somebody
  // else's and is refused. An id that was not fetched at all goes through, without title or times.
  if (place && !isOthers) return place;
  return refuse(
    `None of the listener's own events in the next two weeks matches "${words}". Find it with calendar_search, or ask which one.`,
    'Calendar (not found)',
  );
}

interface EventTime extends Payload {
  allDay: boolean;
  start: string;
  end: string;
  timeZone: string;
}

function eventTimeArg({ start, end, minutes }: ToolArgs): EventTime {
  // Minutes count only as a number; given as text they are ignored.
  const found = parseEventTime(
    argText(start, 80),
    argText(end, 80) || undefined,
    typeof minutes === 'number' ? minutes : undefined,
    parseContext(),
  );
  if (!found.ok) {
    refuse(`${found.message} Nothing changed; ask for the day and time.`, 'Calendar (time?)');
  }
  const { when } = found;
  return { allDay: when.allDay, start: when.start, end: when.end, timeZone: when.tz };
}

/** "Move it to Friday" keeps the time of the day, and how long it lasts. */
function keepAllDayLength(time: EventTime, old: EventTimes | undefined, args: ToolArgs): EventTime {
  const saysWholeDay = /\b(?:all[- ]day|whole day)\b/i.test(argText(args.start, 80));
  // The new time stands as it is unless it names just a day and the old event had an hour. An
  // event from 15:00 to 15:45 on Tuesday, moved to "Friday", becomes Friday 15:00 to 15:45.
  if (!time.allDay || !old || old.allDay || argText(args.end) || saysWholeDay) return time;
  const { timeZone } = time;
  const { h, mi } = wallParts(old.start, timeZone);
  const [y = 0, m = 0, d = 0] = time.start.split('-').map(Number);
  // Rebuilt from the hour on the clock and not by adding days, so 3 PM stays 3 PM when the clocks
  // change in between.
  const start = zonedTime({ y, m, d, h, mi }, timeZone);
  // An event without an end counts as an hour long, and the result never lasts less than 15
  // minutes.
  const lasts = Math.max(15 * minuteMs, (old.end ?? old.start + hourMs) - old.start);
  return {
    allDay: false,
    start: isoWithOffset(start, timeZone),
    end: isoWithOffset(start + lasts, timeZone),
    timeZone,
  };
}

/** A place or a note that the listener gave: a mail's link must not get into an event. */
const heardText = (value: unknown, heard: string, max: number) => {
  // What was not heard is left out silently: the event is still made, only without that place or
  // note.
  const text = argText(value, max);
  return text && saidMatches(text, heard) ? text : undefined;
};

const eventParameter = 'the event id from calendar_search, or its words';
const endParameters = {
  end: 'when it ends; optional',
  minutes: { type: 'number', description: 'how long, in minutes; optional (default 60)' },
};

const add = googleWriteTool({
  name: 'calendar_add',
  title: 'Add an event',
  service: 'calendar',
  type: 'calendar.add',
  keywords: [
    ...['add', 'book', 'schedule', 'put', 'calendar', 'event', 'meeting', 'appointment'],
    ...['lunch', 'dinner'],
  ],
  description:
    "Put an event on the listener's Google Calendar (asks first; nobody is invited). Use the listener's words.",
  parameters: textParameters(
    {
      title: "the event, in the listener's words",
      start: 'when it starts: words ("Friday at 3 PM", "tomorrow") or an ISO day or time',
      ...endParameters,
      location: 'optional',
      notes: 'optional',
    },
    ['title', 'start'],
  ),
  payload(args, { said, heard }) {
    // Comes first, so a mere question about an event is answered as such before its title or time
    // can cause another refusal.
    if (isOnlyQuestion({ said }, argText(args.title, 120))) {
      refuse(refusals.onlyQuestion, 'Calendar (a question)');
    }
    const title = titleFromSaid(args.title, heard, 'event');
    if (!title) refuse(refusals.notTheirWords, 'Calendar (not added)');
    return {
      title,
      ...eventTimeArg(args),
      location: heardText(args.location, heard, 200),
      notes: heardText(args.notes, heard, 500),
    };
  },
});

const update = googleWriteTool({
  name: 'calendar_update',
  title: 'Move or change an event',
  service: 'calendar',
  type: 'calendar.update',
  keywords: [
    ...['move', 'reschedule', 'rename', 'change', 'push', 'earlier', 'later', 'event', 'meeting'],
    'appointment',
  ],
  description:
    "Move one of the listener's own events to another time, rename it or change its place (asks first; when it has guests, Google tells them).",
  parameters: textParameters(
    {
      event: eventParameter,
      title: 'new title; optional',
      start: 'new start ("Friday at 3 PM"); optional',
      ...endParameters,
      location: 'new place; optional',
    },
    ['event'],
  ),
  async payload(args, { heard }) {
    const { calendarId, eventId, at } = await resolveOwnEvent(args.event, heard);
    // Holds only what is to change, so a field that is absent here was not asked for.
    const changes: Payload = {};
    if (argText(args.title)) {
      const title = titleFromSaid(args.title, heard, 'event');
      if (!title) refuse(refusals.notTheirWords, 'Calendar (not changed)');
      changes.title = title;
    }
    // Copies all four time fields together, so a new start never goes out with the old end.
    if (argText(args.start)) Object.assign(changes, keepAllDayLength(eventTimeArg(args), at, args));
    const location = heardText(args.location, heard, 200);
    if (location) changes.location = location;
    // Also reached when the only change was a place that the listener never said, as heardText has
    // dropped it by then.
    if (Object.keys(changes).length === 0) {
      refuse(
        'Say what to change: the time, the title or the place.',
        'Calendar (nothing to change)',
      );
    }
    return { calendarId, eventId, ...changes };
  },
});

const remove = googleWriteTool({
  name: 'calendar_delete',
  title: 'Delete or cancel an event',
  service: 'calendar',
  type: 'calendar.delete',
  keywords: ['cancel', 'delete', 'remove', 'clear', 'event', 'meeting', 'appointment'],
  description:
    "Delete one of the listener's own events (asks first; when it has guests, Google tells them it is cancelled).",
  parameters: textParameters({ event: eventParameter, title: 'its title, when you give an id' }, [
    'event',
  ]),
  async payload(args, { heard }) {
    const { calendarId, eventId, title: known } = await resolveOwnEvent(args.event, heard);
    // The title on the calendar wins over the one the model gives, which serves only for an id
    // that was not among the fetched events.
    const title = known ?? argText(args.title, 200);
    // For such an id resolveOwnEvent had no title to compare, so this is the only check that the
    // listener named the event.
    if (!mentionsAny(title, heard)) refuse(refusals.notNamed, 'Calendar (not named)');
    return { calendarId, eventId, title };
  },
});

export const calendarWrites: readonly Tool[] = [add, update, remove];
