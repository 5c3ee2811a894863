import { dayMs, hourMs } from '@/core/text';
import {
  type IcsDate,
  icsDateParts,
  icsDuration,
  instantToWall,
  wallToInstant,
  type ZoneNames,
} from './dates';
import type { IcsProperties } from './details';
import type { IcsProperty } from './lines';
import { type Occurrence, occurrences } from './recurrence';

/** An event as it stands in the calendar, with all its repeats. */
export interface Series {
  uid: string;
  start: IcsDate;
  properties: IcsProperties;
}

/** "This and following events" were changed, from one of them on. */
export interface LaterChange {
  from: IcsDate;
  /** What they became; nothing when they were cancelled. */
  to?: Series;
}

/** Starts that a series leaves out. A date without a time means whatever starts on it. */
export class LeftOut {
  readonly #instants = new Set<number>();
  readonly #days = new Set<number>();

  add({ wall, allDay, zone }: IcsDate): void {
    if (allDay) this.#days.add(wall);
    else this.#instants.add(wallToInstant(wall, zone));
  }

  has({ wall, at }: Occurrence): boolean {
    return this.#instants.has(at) || this.#days.has(dayOf(wall));
  }
}

const dayOf = (wall: number) => Math.floor(wall / dayMs) * dayMs;

/** Some programs name only the day of an occurrence that has a time. */
const atClockOf = (date: IcsDate, start: IcsDate): IcsDate =>
  date.allDay && !start.allDay
    ? { ...start, wall: dayOf(date.wall) + start.wall - dayOf(start.wall) }
    : date;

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

/** The dates of a property that lists them; of a period only its start. */
const listedDates = (properties: readonly IcsProperty[], zoneOf: ZoneNames): IcsDate[] =>
  properties.flatMap(({ value, params }) =>
    value
      .split(',')
      .flatMap((date) => icsDateParts(date.replace(/\/.*/, ''), params, zoneOf) ?? []),
  );

/** What of a series reads alike: all of it, or what lies between two changes of the rest. */
interface Part {
  event: Series;
  since: number;
  until: number;
  /** How much later these start than they would have. */
  shiftMs: number;
}

function partsOf(series: Series, changes: readonly LaterChange[]): Part[] {
  const { start, properties } = series;
  const rule = properties.first('RRULE');
  const later = changes
    .map(({ from, to }) => {
      const first = atClockOf(from, start);
      return { since: wallToInstant(first.wall, first.zone), to };
    })
    .sort((a, b) => a.since - b.since);
  const untilOf = (at: number) => later[at]?.since ?? Number.POSITIVE_INFINITY;
  const whole = { event: series, since: Number.NEGATIVE_INFINITY, until: untilOf(0), shiftMs: 0 };
  return [
    whole,
    ...later.flatMap(({ since, to }, at) => {
      if (!to) return [];
      if (rule) to.properties.add(rule);
      const shiftMs = to.start.wall - instantToWall(since, start.zone);
      return { event: to, since, until: untilOf(at + 1), shiftMs };
    }),
  ];
}

/** The occurrences that overlap the window, each group with the event that tells what they are. */
export function expandSeries(
  series: Series,
  [from, to]: readonly [from: number, to: number],
  zoneOf: ZoneNames,
  moved: LeftOut | undefined,
  changes: readonly LaterChange[] = [],
): { event: Series; times: { start: number; end: number }[] }[] {
  const { start, properties } = series;
  const left = new LeftOut();
  for (const date of listedDates(properties.all('EXDATE'), zoneOf)) left.add(date);
  const added = listedDates(properties.all('RDATE'), zoneOf).map((date) => {
    const { wall, zone } = atClockOf(date, start);
    return { wall, at: wallToInstant(wall, zone) };
  });

  return partsOf(series, changes).map(({ event, since, until, shiftMs }) => {
    const endOf = endsOf(event, zoneOf);
    const { wall, zone } = event.start;
    const first = { wall, at: wallToInstant(wall, zone) };
    const lasts = endOf(first) - first.at;
    const [earliest, latest] = [from - lasts - shiftMs - hourMs, to - shiftMs + hourMs];
    const ruled = occurrences(start, properties.value('RRULE'), earliest, latest);
    const all = new Map([...added, ...ruled].map((one) => [one.at, one]));
    const times = [...all.values()]
      .filter((one) => one.at >= since && one.at < until && !left.has(one) && !moved?.has(one))
      .map((one) => {
        if (event === series) return one;
        const wall = one.wall + shiftMs;
        return { wall, at: wallToInstant(wall, zone) };
      })
      .map((one) => ({ start: one.at, end: endOf(one) }))
      .filter((one) => one.end >= from && one.start <= to);
    return { event, times };
  });
}
