import type { DayPart } from './greeting';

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

const smallNumbers =
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const tens = ['', '', 'twenty', 'thirty', 'forty', 'fifty'];

/** A number from 0 to 59 in words. */
export function numberWords(n: number): string {
  const small = smallNumbers[n];
  if (small) return small;
  const unit = n % 10;
  const ten = tens[Math.floor(n / 10)] ?? String(n);
  return unit ? `${ten}-${smallNumbers[unit]}` : ten;
}

/** A list as one says it: "Ana, Ben and Carla". */
export function andList(names: readonly string[]): string {
  const last = names.at(-1) ?? '';
  return names.length > 1 ? `${names.slice(0, -1).join(', ')} and ${last}` : last;
}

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
  const offset = options.timeZone ? 0 : new Date(time).getTimezoneOffset() * 60_000;
  return format.format(time - offset).replace(/\u202f/g, ' ');
}

/** "3 PM", "3:30 PM". */
export function clockTime(time: number, locale = 'en-US'): string {
  const minute = new Date(time).getMinutes() ? '2-digit' : undefined;
  return formatTime(time, { hour: 'numeric', minute }, locale);
}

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
  const days = Math.round((dayStart(time) - dayStart(now)) / 86_400_000);
  const day =
    { 0: 'today', 1: 'tomorrow', [-1]: 'yesterday' }[days] ??
    `on ${formatTime(time, { weekday: 'long' }, locale)}`;
  if (dayWordsOnly) return day;

  const minutes = Math.round((time - now) / 60_000);
  if (minutes >= -9 && minutes <= 0) return 'right now';
  if (Math.abs(minutes) < 60) {
    const count = `${numberWords(Math.abs(minutes))} minute${minutes === 1 ? '' : 's'}`;
    return minutes > 0 ? `in ${count}` : `${count} ago`;
  }
  return `${days ? `${day} ` : ''}at ${clockTime(time, locale)}`;
}

/** "Budget review in ten minutes", "Budget review, happening now". */
export function eventPhrase(
  event: { title: string; start: number; end?: number; allDay?: boolean },
  now: number,
  locale?: string,
): string {
  const running = !event.allDay && event.start <= now && now < (event.end ?? event.start);
  return running
    ? `${event.title}, happening now`
    : `${event.title} ${relativeTime(event.start, now, event.allDay, locale)}`;
}

/** Who a mail is from, without the address: it is spoken aloud. */
export function senderName(from: string): string {
  const name = from
    .replace(/<[^>]*>?/g, '')
    .replaceAll('"', '')
    .trim();
  if (name && !name.includes('@')) return name;
  const domain = /@([\w.-]+)/.exec(from)?.[1]?.split('.').filter(Boolean) ?? [];
  // In "shop.co.uk" the word before the country's ending names nobody.
  const shared =
    domain.length > 2 && /^(?:com?|org|net|ac|gov|edu)$/.test(domain.at(-2) ?? '') ? 1 : 0;
  const company = domain.at(-2 - shared);
  return company ? company.charAt(0).toUpperCase() + company.slice(1) : 'someone';
}

export function subjectWords(subject: string, n = 7): string {
  const words = subject
    .replace(/^\s*(?:re|fwd?|aw):\s*/i, '')
    .replace(/[#[\]{}<>|]/g, ' ')
    .replace(/\d{4,}/g, '')
    .split(/\s+/)
    .filter(Boolean);
  return words.slice(0, n).join(' ') + (words.length > n ? '...' : '');
}

export function emailPhrase(mail: { from: string; subject: string }): string {
  return `a message from ${senderName(mail.from)} about ${subjectWords(mail.subject)}`;
}

export function weatherSentence(weather: {
  temperature: number;
  condition: string;
  place?: string;
  high?: number;
  low?: number;
  precipitationChance?: number;
}): string {
  const { temperature, condition, place, high, low, precipitationChance = 0 } = weather;
  return [
    `${temperature} degrees and ${condition}${place ? ` in ${place}` : ''}`,
    high !== undefined && low !== undefined && `high of ${high}, low of ${low}`,
    precipitationChance >= 30 && `${precipitationChance} percent chance of rain`,
  ]
    .filter(Boolean)
    .join(', ');
}

export const partOfDayWords: Record<DayPart, string> = {
  'early-morning': 'early morning',
  morning: 'morning',
  afternoon: 'afternoon',
  evening: 'evening',
  night: 'night',
  'late-night': 'late night',
};

const greetings: Partial<Record<DayPart, string>> = {
  'early-morning': 'Good morning',
  morning: 'Good morning',
  afternoon: 'Good afternoon',
  evening: 'Good evening',
};

export const partOfDayGreeting = (part: DayPart) => greetings[part] ?? 'Hey there, night owl';

const morningWords = /\b(?:morning|rise|shine|sunrise|wake|breakfast|coffee|th(?:is|e) day)\b/i;
const nightWords = /\b(?:night|owls?|midnight|late|evening|moon|stars?|sleep)\b/i;

/** Whether a prepared line can be said now: no talk of coffee at night. */
export function fitsTimeOfDay(line: string, part: DayPart): boolean {
  const morning = part === 'early-morning' || part === 'morning';
  const night = part === 'evening' || part === 'night' || part === 'late-night';
  return (morning || !morningWords.test(line)) && (night || !nightWords.test(line));
}
