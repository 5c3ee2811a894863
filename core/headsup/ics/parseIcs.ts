import type { CalendarEvent } from '@/core/server';
import { dayMs, hourMs } from '@/core/text';
import { type IcsDate, icsDateParts, icsInstant, wallToInstant } from './dates';
import { IcsProperties, icsEventDetails } from './details';
import { icsText, parseIcsLine, unfoldIcs } from './lines';
import { expandRecurrence } from './recurrence';
import { createSlices } from './slices';

const opening = 'BEGIN:VEVENT';
const closing = 'END:VEVENT';

/** The text of each event. Cut out first, so that a long calendar is never unfolded in one go. */
function* eventBlocks(text: string): Generator<string> {
  for (let at = text.indexOf(opening); at >= 0; at = text.indexOf(opening, at + 1)) {
    if (at > 0 && text[at - 1] !== '\n') continue;
    const end = text.indexOf(`\n${closing}`, at);
    if (end < 0) return;
    yield text.slice(at + opening.length, end);
    at = end;
  }
}

interface Series {
  uid: string;
  start: IcsDate;
  properties: IcsProperties;
}

function durationOf({ start, properties }: Series): number {
  const last = properties.first('DTEND');
  const end = last && icsDateParts(last.value, last.params);
  if (!end) return start.allDay ? dayMs : hourMs;
  // A flight starts in one zone and ends in another.
  const lasts =
    end.zone === start.zone
      ? end.wall - start.wall
      : wallToInstant(end.wall, end.zone) - wallToInstant(start.wall, start.zone);
  return Math.max(0, lasts);
}

/** The starts that a series leaves out. */
function excludedStarts(properties: IcsProperties): number[] {
  return properties
    .all('EXDATE')
    .flatMap(({ value, params }) =>
      value.split(',').flatMap((date) => icsInstant(date, params)?.at ?? []),
    );
}

/** All occurrences that overlap the window, sorted by start. Works in slices. */
export async function parseIcs(text: string, from: number, to: number): Promise<CalendarEvent[]> {
  const slices = createSlices();
  const series: Series[] = [];
  /** Starts of series whose occurrence was moved, changed or cancelled on its own. */
  const replaced = new Map<string, Set<number>>();

  for (const block of eventBlocks(text)) {
    await slices();
    const properties = new IcsProperties();
    for (const line of unfoldIcs(block)) {
      const property = parseIcsLine(line);
      if (property) properties.add(property);
    }
    const first = properties.first('DTSTART');
    const start = first && icsDateParts(first.value, first.params);
    const uid = properties.value('UID') || String(start?.wall);
    const single = properties.first('RECURRENCE-ID');
    const instead = single && icsInstant(single.value, single.params);
    if (instead) replaced.set(uid, (replaced.get(uid) ?? new Set()).add(instead.at));
    if (start && properties.value('STATUS') !== 'CANCELLED')
      series.push({ uid, start, properties });
  }

  const events: CalendarEvent[] = [];
  for (const one of series) {
    await slices();
    const { uid, start, properties } = one;
    const duration = durationOf(one);
    const left = new Set(excludedStarts(properties));
    if (!properties.first('RECURRENCE-ID')) for (const at of replaced.get(uid) ?? []) left.add(at);
    const starts = expandRecurrence(start, properties.value('RRULE'), from - duration, to).filter(
      (at) => at + duration >= from && at <= to && !left.has(at),
    );
    if (starts.length === 0) continue;
    const location = icsText(properties.value('LOCATION'));
    const shared = {
      title: icsText(properties.value('SUMMARY')) || 'Busy',
      allDay: start.allDay,
      ...(location && { location }),
      source: 'ics' as const,
      ...icsEventDetails(properties),
    };
    for (const at of starts)
      events.push({ id: `ics:${uid}:${at}`, start: at, end: at + duration, ...shared });
  }
  return events.sort((a, b) => a.start - b.start);
}
