import { breather } from '@/core/flow';
import type { CalendarEvent } from '@/core/server';
import { icsDateParts } from './dates';
import { IcsProperties, icsEventDetails } from './details';
import { eventProperties, icsText } from './lines';
import { type IsListener, nobody } from './listener';
import { expandSeries, type LaterChange, LeftOut, type Series } from './series';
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

/**
 * All occurrences that overlap the window, sorted by start. `isListener` tells the listener from
 * their guests.
 */
export async function parseIcs(
  text: string,
  from: number,
  to: number,
  isListener: IsListener = nobody,
): Promise<CalendarEvent[]> {
  const breathe = breather();
  const zones = new IcsZones(text);
  const series: Series[] = [];
  /** Starts of series whose occurrence was moved, changed or cancelled on its own. */
  const replaced = new Map<string, LeftOut>();
  const changes = new Map<string, LaterChange[]>();

  for (const block of eventBlocks(text)) {
    await breathe();
    const properties = new IcsProperties();
    for (const property of eventProperties(block)) properties.add(property);
    const dates = ['DTSTART', 'DTEND', 'EXDATE', 'RDATE', 'RECURRENCE-ID'].flatMap((name) => [
      ...properties.all(name),
    ]);
    if (dates.some(({ params }) => zones.isNew(params.TZID))) await zones.learn(dates);

    const first = properties.first('DTSTART');
    const start = first && icsDateParts(first.value, first.params, zones.of);
    const uid = properties.value('UID') || String(start?.wall);
    const isCancelled = properties.value('STATUS') === 'CANCELLED';
    const event = start && !isCancelled ? { uid, start, properties } : undefined;
    const single = properties.first('RECURRENCE-ID');
    const instead = single && icsDateParts(single.value, single.params, zones.of);
    if (instead && single.params.RANGE?.toUpperCase() === 'THISANDFUTURE') {
      // With a rule of its own it is a series like any other, and ends the one before.
      const goesOn = !properties.first('RRULE');
      ofUid(changes, uid, () => []).push({ from: instead, to: goesOn ? event : undefined });
      if (goesOn) continue;
    } else if (instead) ofUid(replaced, uid, () => new LeftOut()).add(instead);
    if (event) series.push(event);
  }

  // Who was invited to a part of a series has only that part.
  const whole = new Set(series.filter(isWhole).map(({ uid }) => uid));
  for (const [uid, later] of changes)
    if (!whole.has(uid)) series.push(...later.flatMap(({ to }) => to ?? []));

  const events: CalendarEvent[] = [];
  for (const one of series) {
    await breathe();
    const [moved, later] = isWhole(one) ? [replaced.get(one.uid), changes.get(one.uid)] : [];
    for (const { event, times } of expandSeries(one, [from, to], zones.of, moved, later)) {
      if (times.length === 0) continue;
      const { uid, start, properties } = event;
      const location = icsText(properties.value('LOCATION'));
      const shared = {
        title: icsText(properties.value('SUMMARY')) || 'Busy',
        allDay: start.allDay,
        ...(location && { location }),
        source: 'ics' as const,
        ...icsEventDetails(properties, isListener),
      };
      for (const { start: at, end } of times)
        events.push({ id: `ics:${uid}:${at}`, start: at, end, ...shared });
    }
  }
  return events.sort((a, b) => a.start - b.start);
}

const isWhole = ({ properties }: Series) => !properties.first('RECURRENCE-ID');

function ofUid<Value>(map: Map<string, Value>, uid: string, make: () => Value): Value {
  const known = map.get(uid) ?? make();
  map.set(uid, known);
  return known;
}
