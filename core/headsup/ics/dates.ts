import { isTimeZone, zoneOffsetMs } from '@/core/text';

/** "utc", "local", a time zone's name, or a zone that the calendar describes itself. */
export type IcsZone = string | { offsetAt: (wall: number) => number };

export interface IcsDate {
  /** The calendar's date and clock time, written as if it were UTC. */
  wall: number;
  allDay: boolean;
  zone: IcsZone;
}

/** What a calendar's name for a zone stands for. */
export type ZoneNames = (name: string) => IcsZone;
const asNamed: ZoneNames = (name) => name;

export function icsDateParts(
  value: string,
  params: Record<string, string | undefined> = {},
  zoneOf: ZoneNames = asNamed,
): IcsDate | undefined {
  const parts = /^(\d{4})(\d\d)(\d\d)(?:T(\d\d)(\d\d)(\d\d)?(Z)?)?$/.exec(value.trim());
  if (!parts) return undefined;
  const [year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0] = parts
    .slice(1, 7)
    .map((part) => Number(part ?? 0));
  const allDay = parts[4] === undefined || params.VALUE === 'DATE';
  const clock = allDay ? ([0, 0, 0] as const) : ([hour, minute, second] as const);
  const zone = allDay ? 'local' : parts[7] ? 'utc' : params.TZID ? zoneOf(params.TZID) : 'local';
  return { wall: Date.UTC(year, month - 1, day, ...clock), allDay, zone };
}

function zoneOffset(instant: number, zone: string): number {
  // Some programs write names of their own for a zone; the device's clock is the best guess.
  return isTimeZone(zone)
    ? zoneOffsetMs(instant, zone)
    : -new Date(instant).getTimezoneOffset() * 60_000;
}

export function wallToInstant(wall: number, zone: IcsZone): number {
  if (zone === 'utc') return wall;
  if (typeof zone === 'object') return wall - zone.offsetAt(wall);
  if (zone === 'local') {
    const date = new Date(wall);
    return new Date(
      date.getUTCFullYear(),
      date.getUTCMonth(),
      date.getUTCDate(),
      date.getUTCHours(),
      date.getUTCMinutes(),
      date.getUTCSeconds(),
    ).getTime();
  }
  // The second look is right where the clocks change between the two.
  return wall - zoneOffset(wall - zoneOffset(wall, zone), zone);
}

/** What the clocks of a zone show at an instant. */
export function instantToWall(at: number, zone: IcsZone): number {
  const near = 2 * at - wallToInstant(at, zone);
  // The second look is right where the clocks change between the two.
  return at + near - wallToInstant(near, zone);
}

export function icsInstant(
  value: string,
  params?: Record<string, string | undefined>,
  zoneOf?: ZoneNames,
): { at: number; allDay: boolean } | undefined {
  const date = icsDateParts(value, params, zoneOf);
  return date && { at: wallToInstant(date.wall, date.zone), allDay: date.allDay };
}

/** "PT1H30M", "P1D", "P2W". */
export function icsDuration(value: string): number | undefined {
  const [, weeks, days, hours, minutes, seconds] =
    /^\+?P(?:(\d+)W)?(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?)?$/.exec(value.trim()) ?? [];
  const of = (count = '0', unit: number) => Number(count) * unit;
  const lasts =
    of(weeks, 604_800) + of(days, 86_400) + of(hours, 3_600) + of(minutes, 60) + of(seconds, 1);
  return lasts ? lasts * 1_000 : undefined;
}
