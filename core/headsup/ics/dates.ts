import { isTimeZone, zoneOffsetMs } from '@/core/text';

export interface IcsDate {
  /** The calendar's date and clock time, written as if it were UTC. */
  wall: number;
  allDay: boolean;
  /** "utc", "local" or a time zone's name. */
  zone: string;
}

export function icsDateParts(
  value: string,
  params: Record<string, string | undefined> = {},
): IcsDate | undefined {
  const parts = /^(\d{4})(\d\d)(\d\d)(?:T(\d\d)(\d\d)(\d\d)?(Z)?)?$/.exec(value.trim());
  if (!parts) return undefined;
  const [year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0] = parts
    .slice(1, 7)
    .map((part) => Number(part ?? 0));
  const allDay = parts[4] === undefined || params.VALUE === 'DATE';
  const clock = allDay ? ([0, 0, 0] as const) : ([hour, minute, second] as const);
  const zone = allDay ? 'local' : parts[7] ? 'utc' : params.TZID || 'local';
  return { wall: Date.UTC(year, month - 1, day, ...clock), allDay, zone };
}

function zoneOffset(instant: number, zone: string): number {
  // Some programs write names of their own for a zone; the device's clock is the best guess.
  return isTimeZone(zone)
    ? zoneOffsetMs(instant, zone)
    : -new Date(instant).getTimezoneOffset() * 60_000;
}

export function wallToInstant(wall: number, zone: string): number {
  if (zone === 'utc') return wall;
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

export function icsInstant(
  value: string,
  params?: Record<string, string | undefined>,
): { at: number; allDay: boolean } | undefined {
  const date = icsDateParts(value, params);
  return date && { at: wallToInstant(date.wall, date.zone), allDay: date.allDay };
}
