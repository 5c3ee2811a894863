/*
 * Puts clock times, dates and time zones into words that a host can say. Dates are formatted from
 * a UTC midnight in UTC, so the device's own zone can't move them to another day. The note on
 * calendar zones builds on the rest: it reads one instant on two clocks and words both.
 */
import { formatTime, isTimeZone, type WallTime, wallParts, zoneOffsetMs } from '@/core/text';

/** "9 AM", "9:30 PM", "noon". */
export function clockWords(h: number, mi: number): string {
  // Expects hours from 0 to 23. Only full hours get a name: 0:00 is "midnight", but 0:30 is "12:30
  // AM".
  if (!mi && h % 12 === 0) return h ? 'noon' : 'midnight';
  return `${h % 12 || 12}${mi ? `:${String(mi).padStart(2, '0')}` : ''} ${h < 12 ? 'AM' : 'PM'}`;
}

const part = ({ y, m, d }: WallTime, options: Intl.DateTimeFormatOptions) =>
  formatTime(Date.UTC(y, m - 1, d), { ...options, timeZone: 'UTC' });

/** "Monday, March 4", and the year where it isn't the one given. */
export function longDate(wall: WallTime, year?: number): string {
  const day = part(wall, { weekday: 'long', month: 'long', day: 'numeric' });
  return year === undefined || year === wall.y ? day : `${day}, ${wall.y}`;
}

export const monthWord = (wall: WallTime) => part(wall, { month: 'long' });

const utcNames = /^(?:etc\/)?(?:utc|gmt|uct|universal|zulu|greenwich)(?:[+-]0)?$/i;

/** A zone's name for a host to say: "New York". */
function zoneLabel(zone: string): string {
  if (utcNames.test(zone)) return 'UTC';
  // An Etc name can't be read out as it stands, since its sign is reversed: Etc/GMT+5 lies five
  // hours behind UTC. Intl gives the usual form, "GMT-5".
  if (!/^etc\//i.test(zone)) return zone.split('/').at(-1)?.replaceAll('_', ' ') ?? zone;
  try {
    const parts = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      timeZoneName: 'short',
    }).formatToParts();
    return parts.find(({ type }) => type === 'timeZoneName')?.value ?? zone;
  } catch {
    return zone;
  }
}

/** "3 PM New York time". */
function zoneClock(h: number, mi: number, zone: string): string {
  const label = zoneLabel(zone);
  const needsWord = label !== 'UTC' && !/^GMT(?:[+-]\d+(?::\d\d)?)?$/.test(label);
  return `${clockWords(h, mi)} ${label}${needsWord ? ' time' : ''}`;
}

const weekdayWord = (wall: WallTime) => part(wall, { weekday: 'long' });

/** Tells that an event's own zone differs from that of the listener's calendar; else nothing. */
export function calendarZoneNote(
  event: { start?: unknown; timeZone?: unknown; allDay?: boolean },
  calendarZone?: string,
): string {
  const { start, timeZone, allDay } = event;
  if (!calendarZone || allDay || typeof start !== 'string' || typeof timeZone !== 'string')
    return '';
  // The start needs its own offset, because a date-time without one would be read in the device's
  // zone.
  const at = Date.parse(start);
  if (Number.isNaN(at) || !isTimeZone(timeZone) || !isTimeZone(calendarZone)) return '';
  // Offsets are compared at the event's instant, not the names: Los Angeles and Phoenix agree in
  // summer and differ in winter.
  if (zoneOffsetMs(at, timeZone) === zoneOffsetMs(at, calendarZone)) return '';
  const [there, here] = [wallParts(at, timeZone), wallParts(at, calendarZone)];
  const day = there.d === here.d ? '' : ` on ${weekdayWord(here)}`;
  return `That is ${zoneClock(there.h, there.mi, timeZone)}, which is ${clockWords(here.h, here.mi)}${day} in your Google Calendar's time zone, ${zoneLabel(calendarZone)}.`;
}
