import { dayKey, dayMs, formatTime, relativeTime } from './time';
import { capitalized } from './words';

const monthDay = { month: 'long', day: 'numeric' } as const;

/** "Budget review in ten minutes", "Budget review, happening now". */
export function eventPhrase(
  event: { title: string; start: number; end?: number; allDay?: boolean },
  now: number,
  locale?: string,
): string {
  const { title, start, end = start, allDay } = event;
  const isRunning = start <= now && now < end;
  if (!isRunning) return `${title} ${relativeTime(start, now, allDay, locale)}`;
  if (!allDay) return `${title}, happening now`;
  // A journey that began on Friday isn't "on Friday" any more.
  const last = end - 1;
  if (dayKey(last) === dayKey(now)) return `${title} today`;
  const day = last - now < 6 * dayMs ? ({ weekday: 'long' } as const) : monthDay;
  return `${title} until ${formatTime(last, day, locale)}`;
}

/** "Hale, Robin (External)", as offices write it, is Robin Hale; "Hale & Sons, Inc." stays. */
const lastNameFirst =
  /^(\p{L}[\p{L}\p{M}'’-]*(?: \p{L}[\p{L}\p{M}'’-]*)?), (?!(?:Inc|Ltd|Corp|Co|Jr|Sr)\b)(\p{Lu}\p{Ll}[\p{L}\p{M}'’-]*(?: \p{L}[\p{L}\p{M}'’-]*\.?)?)(?: *[([].*)?$/u;

/** "Booking.com" is a name, and no link to leave out. */
const nameWithEnding = /^([\p{L}\p{N}-]+)\.(?:com|net|org|io|app|co\.uk)$/iu;

export const personName = (name: string): string =>
  name.trim().replace(lastNameFirst, '$2 $1').replace(nameWithEnding, '$1');

/** What one calls somebody: "Ana", but "Dr. Wong". */
export const firstName = (name: string): string =>
  /^(?:(?:dr|mrs?|ms|prof)\.? )?\S+/i.exec(personName(name))?.[0] ?? '';

/** Who a mail is from, without the address: it is spoken aloud. */
export function senderName(from: string): string {
  const name = personName(from.replace(/<[^>]*>?/g, '').replaceAll('"', ''));
  if (name && !name.includes('@')) return name;
  const domain = /@([\w.-]+)/.exec(from)?.[1]?.split('.').filter(Boolean) ?? [];
  // In "shop.co.uk" the word before the country's ending names nobody.
  const shared =
    domain.length > 2 && /^(?:com?|org|net|ac|gov|edu)$/.test(domain.at(-2) ?? '') ? 1 : 0;
  const company = domain.at(-2 - shared);
  return company ? capitalized(company) : 'someone';
}

/** "Re: Fwd: [EXT] Re:", which mail programs and mailing lists put before a subject. */
const marks =
  /^(?:\s*(?:(?:re|fwd?|aw|wg|sv|antw|tr|rv)(?:\[\d+\])?\s*:|\[[^[\]]*\]|\{[^{}]*\}))+/i;

/** A subject as it was written first. */
export const withoutMarks = (subject: string): string => subject.replace(marks, '').trim();

const year = /^\W*(?:19|20)\d\d\W*$/;

/** "48213987", "#12", "(a1b2c3d)" and "GL-20391-AA", but not "Q3", "2026" or "9:30-11:30". */
function isCode(word: string): boolean {
  const digits = word.match(/\d/g)?.length ?? 0;
  const mixed = digits > 0 && word.length >= 5 && /^[\p{Lu}\d/_-]+$/u.test(word);
  const commit = /^\W*(?=[a-f]*\d)(?=\d*[a-f])[\da-f]{7,40}\W*$/.test(word);
  return (
    word.startsWith('#') ||
    mixed ||
    commit ||
    (digits >= 4 && !word.includes(':') && !year.test(word))
  );
}

/** Where a sentence is cut, it doesn't end with one of these, nor in an open bracket. */
const danglingWords =
  /(?:[ ,]+(?:\([^)]*|an?|the|of|in|on|at|by|to|for|from|with|and|or|your|our|my|is|are))+$/i;

/** The first words of a subject as one says them. */
export function subjectWords(subject: string, n = 7): string {
  const words = withoutMarks(subject)
    .replace(/[[\]{}<>|]/g, ' ')
    .split(/\s+/)
    .filter((word) => /[\p{L}\p{N}&]/u.test(word) && !isCode(word));
  if (words.length <= n) return words.join(' ');
  return `${words.slice(0, n).join(' ').replace(danglingWords, '')}...`;
}

/** It says itself what the mail is about, or asks for something. */
const statement =
  /^(?:you|we|i|it|they|please|add|ask|bring|call|check|complete|confirm|fix|get|join|let['’]?s|meet|pay|register|renew|review|save|send|sign|tell|update|vote|don['’]?t|see you|happy|thanks?|thank you|sorry|congrat\w*)\b|\b(?:is|are|was|were|has|have|will|can|needs?|shipped|arrived|expires?|failed)\b/i;
/** What stands before many subjects and tells nothing. */
const labels =
  /^(?:(?:(?:friendly )?reminder|urgent|important|action (?:required|needed)|fyi|notice|last chance|invitation)\W*(?:[:!]\s*|$))+|\(no subject\)/i;
const smallWord =
  /^(?:Your|You|We|It|They|The|This|That|There|An?|Our|My|All|New|One|Two|Three|Four|Five)\b/;

/** "Hey" and an empty subject say less than who wrote. */
export function emailPhrase({ from, subject }: { from: string; subject: string }): string {
  const mail = `a message from ${senderName(from)}`;
  const about = subjectWords(withoutMarks(subject).replace(labels, ''))
    .replace(/ \([^)]*$/, '')
    .replace(/(?<!\.)[.!?,:;]+$/, '');
  if ((about.match(/\p{L}/gu)?.length ?? 0) < 4) return mail;
  const said = about.replace(smallWord, (word) => word.toLowerCase());
  return statement.test(about) && !subject.includes('?')
    ? `${mail}, saying ${said}`
    : `${mail} about ${said}`;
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
