import { relativeTime } from './time';
import { capitalized } from './words';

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
  return company ? capitalized(company) : 'someone';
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
