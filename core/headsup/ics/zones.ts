/*
 * Works out which zone a calendar's TZID stands for: a name the platform knows, or an object that
 * computes offsets from the file's own VTIMEZONE block. The constructor fills one map from the
 * blocks, learn adds names that no block explains, and lookups read the same map without waiting.
 * Learning therefore has to finish before the lookup, or such a name still comes back as 'local'.
 */
import { isTimeZone } from '@/core/text';
import type { IcsZone } from './dates';
import { type IcsProperty, parseIcsLine, unfoldIcs } from './lines';
import { seriesWalls } from './recurrence';

/** One rule of when a zone's clocks change, and to what. */
interface ClockChange {
  start: number;
  rule: string;
  offsetMs: number;
}

const opening = 'BEGIN:VTIMEZONE';
const closing = 'END:VTIMEZONE';

/** "+0530" and "-033045". */
function offsetOf(value: string): number | undefined {
  // "+0530" becomes (5 × 3600 + 30 × 60) × 1000 = 19,800,000 ms. Text of another form leaves the
  // sign undefined.
  const [, sign, hours, minutes, seconds = 0] =
    /^([+-])(\d\d)(\d\d)(\d\d)?$/.exec(value.trim()) ?? [];
  if (!sign) return undefined;
  const ms = (Number(hours) * 3_600 + Number(minutes) * 60 + Number(seconds)) * 1_000;
  return sign === '-' ? -ms : ms;
}

function wallOf(value: string): number {
  const [, y, m, d, h, mi, s] = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)/.exec(value) ?? [];
  // The wall time is counted as if it were UTC, so walls compare as plain numbers. A value without
  // a time gives NaN, and readZone drops that change.
  return Date.UTC(Number(y), Number(m) - 1, Number(d), Number(h), Number(mi), Number(s));
}

/** A zone as the calendar itself describes it: by the years' clock changes. */
function ownZone(changes: readonly ClockChange[]): IcsZone {
  const years = new Map<number, { at: number; offsetMs: number }[]>();
  const changesUntil = (year: number) => {
    let known = years.get(year);
    if (!known) {
      // The window begins a year early because the offset in force in January was usually set by a
      // change in the year before.
      const [from, to] = [Date.UTC(year - 1, 0), Date.UTC(year + 1, 0)];
      known = changes
        .flatMap(({ start, rule, offsetMs }) =>
          (rule ? seriesWalls(start, rule, from, to) : [start]).map((at) => ({ at, offsetMs })),
        )
        .sort((a, b) => a.at - b.at);
      years.set(year, known);
    }
    return known;
  };
  return {
    // A wall time before the first known change takes the offset of the first change in the block.
    offsetAt: (wall) =>
      (changesUntil(new Date(wall).getUTCFullYear()).findLast(({ at }) => at <= wall) ?? changes[0])
        ?.offsetMs ?? 0,
  };
}

function readZone(block: string): [name: string, zone: IcsZone] | undefined {
  let name = '';
  let area = '';
  const changes: ClockChange[] = [];
  for (const line of unfoldIcs(block)) {
    const { name: key, value } = parseIcsLine(line) ?? { name: '', value: '' };
    // Lines ahead of the first nested BEGIN belong to the zone itself and find no change to fill.
    const change = changes.at(-1);
    if (key === 'TZID') name = value.trim();
    else if (key === 'X-LIC-LOCATION') area = value.trim();
    else if (key === 'BEGIN') changes.push({ start: Number.NaN, rule: '', offsetMs: Number.NaN });
    else if (change && key === 'DTSTART') change.start = wallOf(value);
    else if (change && key === 'RRULE') change.rule = value;
    else if (change && key === 'TZOFFSETTO') change.offsetMs = offsetOf(value) ?? Number.NaN;
  }
  if (!name) return undefined;
  if (isTimeZone(area)) return [name, area];
  // NaN survives addition, so one test drops a change that lacks its start or its offset.
  const whole = changes.filter(({ start, offsetMs }) => !Number.isNaN(start + offsetMs));
  return whole.length > 0 ? [name, ownZone(whole)] : undefined;
}

/**
 * Turns a calendar's names for zones into zones. Outlook has names of its own, and files describe
 * what they mean by them.
 */
export class IcsZones {
  readonly #known = new Map<string, IcsZone>();

  constructor(text: string) {
    for (let at = text.indexOf(opening); at >= 0; at = text.indexOf(opening, at + 1)) {
      const end = text.indexOf(closing, at);
      // A block without its end stops the reading; zones found before it stay.
      if (end < 0) return;
      const [name, zone] = readZone(text.slice(at + opening.length, end)) ?? [];
      if (name && zone) this.#known.set(name, zone);
      at = end;
    }
  }

  isNew(name: string | undefined): boolean {
    return name !== undefined && !this.#known.has(name) && !isTimeZone(name);
  }

  /** Learns a name that stands in no block of the file, by the published table of Windows names. */
  async learn(properties: readonly IcsProperty[]): Promise<void> {
    for (const { params } of properties) {
      const name = params.TZID;
      if (!name || !this.isNew(name)) continue;
      // "/mozilla.org/20050126_1/Europe/Berlin"
      const area = /[A-Za-z_]+\/[A-Za-z_]+(?:\/[A-Za-z_]+)?$/.exec(name)?.[0] ?? '';
      const { windowsZone } = await import('./windowsZones');
      // Storing even 'local' makes isNew false, so the name is not looked up again.
      this.#known.set(name, isTimeZone(area) ? area : (windowsZone(name) ?? 'local'));
    }
  }

  /**
   * A name the platform knows wins over a block of the same name.
   */
  readonly of = (name: string): IcsZone =>
    (isTimeZone(name) ? name : this.#known.get(name)) ?? 'local';
}
