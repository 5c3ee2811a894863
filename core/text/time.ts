import { numberWords } from './words';

export const minuteMs = 60_000;
export const hourMs = 60 * minuteMs;
export const dayMs = 24 * hourMs;

/** The local day of a moment, YYYY-MM-DD. */
export function dayKey(time: number): string {
  const day = new Date(time);
  const two = (n: number) => String(n).padStart(2, '0');
  return `${day.getFullYear()}-${two(day.getMonth() + 1)}-${two(day.getDate())}`;
}

export function dayStart(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

/** By day of the week, Sunday first. */
export const weekdayNames = [
  'sunday',
  'monday',
  'tuesday',
  'wednesday',
  'thursday',
  'friday',
  'saturday',
] as const;

export const monthNames = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
] as const;

/** The time as a host says it: "three fifteen", "noon". */
export function spokenClock(time: number): string {
  const date = new Date(time);
  const hours = date.getHours();
  const minutes = date.getMinutes();
  const hour = numberWords(hours % 12 || 12);
  if (minutes) return `${hour} ${minutes < 10 ? 'oh ' : ''}${numberWords(minutes)}`;
  return hours === 0 ? 'midnight' : hours === 12 ? 'noon' : `${hour} o'clock`;
}

const formats = new Map<string, Intl.DateTimeFormat>();

/** A local date or time as text, or that of the zone the options name. */
export function formatTime(
  time: number,
  options: Intl.DateTimeFormatOptions,
  locale = 'en-US',
): string {
  const key = locale + JSON.stringify(options);
  let format = formats.get(key);
  if (!format) {
    // Making a formatter is slow, so each is made once. One for the device's own zone would keep
    // that zone when the listener travels, so these read the local clock as if it were UTC.
    format = new Intl.DateTimeFormat(locale, { timeZone: 'UTC', ...options });
    formats.set(key, format);
  }
  const offset = options.timeZone ? 0 : new Date(time).getTimezoneOffset() * minuteMs;
  return format.format(time - offset).replace(/\u202f/g, ' ');
}

/** "3 PM", "3:30 PM". */
export function clockTime(time: number, locale = 'en-US'): string {
  const minute = new Date(time).getMinutes() ? '2-digit' : undefined;
  return formatTime(time, { hour: 'numeric', minute }, locale);
}

/** As a host says it: "12 PM" is noon. */
export const spokenTime = (time: number, locale?: string): string =>
  clockTime(time, locale).replace(/^12 PM$/, 'noon');

/** "Friday, March 6". */
export const dayWords = (time: number) =>
  formatTime(time, { weekday: 'long', month: 'long', day: 'numeric' });

/** "Friday, March 6, 2026". */
export const fullDate = (time: number) =>
  formatTime(time, { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' });

/** "in ten minutes", "tomorrow at 3 PM", or only the day. */
export function relativeTime(
  time: number,
  now: number,
  dayWordsOnly = false,
  locale = 'en-US',
): string {
  const days = Math.round((dayStart(time) - dayStart(now)) / dayMs);
  const day =
    { 0: 'today', 1: 'tomorrow', [-1]: 'yesterday' }[days] ??
    `on ${formatTime(time, { weekday: 'long' }, locale)}`;
  if (dayWordsOnly) return day;

  const minutes = Math.round((time - now) / minuteMs);
  if (minutes >= -9 && minutes <= 0) return 'right now';
  if (Math.abs(minutes) < 60) {
    const count = `${numberWords(Math.abs(minutes))} minute${minutes === 1 ? '' : 's'}`;
    return minutes > 0 ? `in ${count}` : `${count} ago`;
  }
  return `${days ? `${day} ` : ''}at ${spokenTime(time, locale)}`;
}
