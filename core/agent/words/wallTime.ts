import { hourMs, minuteMs, type WallTime, wallParts, zoneOffsetMs } from '@/core/text';

const asUtc = ({ y, m, d, h, mi }: WallTime) => Date.UTC(y, m - 1, d, h, mi);

function fromUtc(time: number): WallTime {
  const date = new Date(time);
  return {
    y: date.getUTCFullYear(),
    m: date.getUTCMonth() + 1,
    d: date.getUTCDate(),
    h: date.getUTCHours(),
    mi: date.getUTCMinutes(),
  };
}

export const addDays = (wall: WallTime, n: number): WallTime =>
  fromUtc(asUtc({ ...wall, d: wall.d + n }));

/** 0 is Sunday. */
export const weekdayOf = (wall: WallTime): number => new Date(asUtc(wall)).getUTCDay();

export const daysInMonth = (y: number, m: number): number =>
  new Date(Date.UTC(y, m, 0)).getUTCDate();

const two = (n: number) => String(n).padStart(2, '0');

export const isoDay = ({ y, m, d }: Pick<WallTime, 'y' | 'm' | 'd'>): string =>
  `${String(y).padStart(4, '0')}-${two(m)}-${two(d)}`;

/** The instant at which the clocks of a zone show that time. */
export function zonedTime(wall: WallTime, zone: string): number {
  const utc = asUtc(wall);
  const candidates = [-14, 0, 14].map((hours) => utc - zoneOffsetMs(utc + hours * hourMs, zone));
  const fitting = candidates.filter((time) => asUtc(wallParts(time, zone)) === utc);
  // An hour that comes twice means its first turn. One that is skipped in spring is read by the
  // clock before the change, so 2:30 becomes 3:30.
  return fitting.length ? Math.min(...fitting) : (candidates[0] ?? utc);
}

export function isoWithOffset(time: number, zone: string): string {
  const { h, mi, ...day } = wallParts(time, zone);
  const minutes = Math.round(zoneOffsetMs(time, zone) / minuteMs);
  const ahead = Math.abs(minutes);
  const offset = `${minutes < 0 ? '-' : '+'}${two(Math.floor(ahead / 60))}:${two(ahead % 60)}`;
  return `${isoDay(day)}T${two(h)}:${two(mi)}:00${offset}`;
}
