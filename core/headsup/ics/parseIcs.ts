import type { CalendarEvent } from '@/core/server';
import { dayMs, hourMs } from '@/core/text';
import { type IcsDate, icsDateParts, icsDuration, wallToInstant, type ZoneNames } from './dates';
import { IcsProperties, icsEventDetails } from './details';
import { eventProperties, icsText } from './lines';
import { type IsListener, nobody } from './listener';
import { type Occurrence, occurrences } from './recurrence';
import { createSlices } from './slices';
import { IcsZones } from './zones';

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

/** Tells when an occurrence ends. A day stays a day when the clocks change in it. */
function endsOf({ start, properties }: Series, zoneOf: ZoneNames): (one: Occurrence) => number {
  const last = properties.first('DTEND');
  const end = last && icsDateParts(last.value, last.params, zoneOf);
  const said = end ? end.wall - start.wall : icsDuration(properties.value('DURATION'));
  if (start.allDay) {
    const days = Math.max(dayMs, said ?? 0);
    return ({ wall }) => wallToInstant(wall + days, start.zone);
  }
  // A flight starts in one zone and ends in another.
  const isFlight = end && end.zone !== start.zone;
  const lasts = isFlight
    ? wallToInstant(end.wall, end.zone) - wallToInstant(start.wall, start.zone)
    : (said ?? hourMs);
  return ({ at }) => at + Math.max(0, lasts);
}

/** Starts that a series leaves out. A date without a time means whatever starts on it. */
class LeftOut {
  readonly #instants = new Set<number>();
  readonly #days = new Set<number>();

  add({ wall, allDay, zone }: IcsDate): void {
    if (allDay) this.#days.add(wall);
    else this.#instants.add(wallToInstant(wall, zone));
  }

  has({ wall, at }: Occurrence): boolean {
    return this.#instants.has(at) || this.#days.has(Math.floor(wall / dayMs) * dayMs);
  }
}

/**
 * All occurrences that overlap the window, sorted by start. Works in slices. `isListener` tells the
 * listener from their guests.
 */
export async function parseIcs(
  text: string,
  from: number,
  to: number,
  isListener: IsListener = nobody,
): Promise<CalendarEvent[]> {
  const slices = createSlices();
  const zones = new IcsZones(text);
  const series: Series[] = [];
  /** Starts of series whose occurrence was moved, changed or cancelled on its own. */
  const replaced = new Map<string, LeftOut>();
  const leftOutOf = (uid: string) => {
    const known = replaced.get(uid) ?? new LeftOut();
    replaced.set(uid, known);
    return known;
  };

  for (const block of eventBlocks(text)) {
    await slices();
    const properties = new IcsProperties();
    for (const property of eventProperties(block)) properties.add(property);
    const dates = ['DTSTART', 'DTEND', 'EXDATE', 'RECURRENCE-ID'].flatMap((name) => [
      ...properties.all(name),
    ]);
    if (dates.some(({ params }) => zones.isNew(params.TZID))) await zones.learn(dates);

    const first = properties.first('DTSTART');
    const start = first && icsDateParts(first.value, first.params, zones.of);
    const uid = properties.value('UID') || String(start?.wall);
    const single = properties.first('RECURRENCE-ID');
    const instead = single && icsDateParts(single.value, single.params, zones.of);
    if (instead) leftOutOf(uid).add(instead);
    if (start && properties.value('STATUS') !== 'CANCELLED')
      series.push({ uid, start, properties });
  }

  const events: CalendarEvent[] = [];
  for (const one of series) {
    await slices();
    const { uid, start, properties } = one;
    const left = new LeftOut();
    for (const { value, params } of properties.all('EXDATE')) {
      for (const date of value.split(',')) {
        const parts = icsDateParts(date, params, zones.of);
        if (parts) left.add(parts);
      }
    }
    const moved = properties.first('RECURRENCE-ID') ? undefined : replaced.get(uid);
    const endOf = endsOf(one, zones.of);
    const first = { wall: start.wall, at: wallToInstant(start.wall, start.zone) };
    const lasts = endOf(first) - first.at;
    const found = occurrences(start, properties.value('RRULE'), from - lasts - hourMs, to)
      .filter((occurrence) => !left.has(occurrence) && !moved?.has(occurrence))
      .map((occurrence) => ({ start: occurrence.at, end: endOf(occurrence) }))
      .filter((occurrence) => occurrence.end >= from && occurrence.start <= to);
    if (found.length === 0) continue;
    const location = icsText(properties.value('LOCATION'));
    const shared = {
      title: icsText(properties.value('SUMMARY')) || 'Busy',
      allDay: start.allDay,
      ...(location && { location }),
      source: 'ics' as const,
      ...icsEventDetails(properties, isListener),
    };
    for (const { start: at, end } of found)
      events.push({ id: `ics:${uid}:${at}`, start: at, end, ...shared });
  }
  return events.sort((a, b) => a.start - b.start);
}
