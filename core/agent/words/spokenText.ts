import { capitalized, monthNames, stripInvisible, weekdayNames } from '@/core/text';

/** Spoken or typed words in one spelling, which every pattern of this folder expects. */
export function normalizeSpoken(said: string): string {
  return stripInvisible(said)
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .replace(/[\u2010-\u2015]/g, '-')
    .replace(/(?<![a-z])([ap])(?:\.m\.?|m)(?![a-z])/g, '$1m')
    .replace(/(\d) *([ap]m)\b/g, '$1 $2')
    .replace(/[,!?]/g, ' ')
    .replace(/\s+/g, ' ')
    .replace(/\ba couple(?: of)? (?=min|hour|day|week)/g, '2 ')
    .replace(/\ba few (?=min)/g, '5 ')
    .replace(/\ba few (?=hour|day|week)/g, '3 ')
    .trim();
}

const numbers: Record<string, number> = {
  one: 1,
  two: 2,
  three: 3,
  four: 4,
  five: 5,
  six: 6,
  seven: 7,
  eight: 8,
  nine: 9,
  ten: 10,
  eleven: 11,
  twelve: 12,
  fourteen: 14,
  fifteen: 15,
  twenty: 20,
  'twenty-five': 25,
  thirty: 30,
  forty: 40,
  'forty-five': 45,
  fortyfive: 45,
  a: 1,
  an: 1,
  half: 0.5,
};

export const wordNumber = (word: string): number | undefined =>
  /^\d+(?:\.\d+)?$/.test(word) ? Number(word) : numbers[word];

/** A count before a unit: "20", "an", "half an". */
export const countToken = `\\d+(?:\\.\\d+)?|half an?|${Object.keys(numbers)
  .filter((word) => word !== 'half')
  .sort((a, b) => b.length - a.length)
  .join('|')}`;

/** "today's paper" names no day on which something is due. */
export const wordEnd = "(?![\\p{L}\\p{N}]|'\\p{L})";
export const wordStart = '(?<![\\p{L}\\p{N}])';

export const phrase = (source: string, flags = '') =>
  new RegExp(`${wordStart}(?:${source})${wordEnd}`, `u${flags}`);

export const hourWords = 'one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve';
/** Of the clock: "9", "9:30", "nine". */
export const clockToken = `\\d{1,2}(?::\\d\\d)?|${hourWords}`;

export const monthWords = monthNames
  .flatMap((name) => [name, name === 'september' ? 'sept|sep' : name.slice(0, 3)])
  .join('|');

const shortDays = ['mon', 'tues', 'tue', 'thurs', 'thu', 'fri'];
/** "Sun lotion" and "they sat down" are no days; "lunch sat at 3" is one. */
const wordsToo =
  '(?<!(?:the|a|an|my|your|some|in|i|we|they|he|she) )(?:sun|sat|wed)(?= (?:at|by|from|for|morning|afternoon|evening|night|noon|and|or|to)(?!\\p{L})| ?[^\\p{L} ]| ?$)';

/** A day of the week, long or short. */
export const weekdayWords = [...weekdayNames, ...shortDays, wordsToo].join('|');

/** "The 3rd floor" is no day. */
export const countedThings =
  ' (?:floor|street|avenue|grade|anniversary|birthday|place|row|period|round|edition|time|century)(?!\\p{L})';

/** 3/14, but not the half of "1/2 gallon of milk". */
export const monthSlashDay =
  '(?![1-3]/[2-8] (?:an? |of |cups?|gallons?|pounds?|lbs?|dozen|liters?|inch|miles?|tea|table|tsp|tbsp))(\\d{1,2})/(\\d{1,2})(?:/(\\d{4}|\\d\\d))?(?!/)';

export const weekdayIndex = (word: string): number =>
  weekdayNames.findIndex((name) => name.startsWith(word.slice(0, 3)));

const zones: [words: string[], zone: string][] = [
  [['et', 'est', 'edt', 'eastern'], 'America/New_York'],
  [['ct', 'cst', 'cdt', 'central'], 'America/Chicago'],
  [['mt', 'mst', 'mdt', 'mountain'], 'America/Denver'],
  [['pt', 'pst', 'pdt', 'pacific'], 'America/Los_Angeles'],
  [['utc', 'gmt'], 'UTC'],
  [['london time', 'uk time'], 'Europe/London'],
  [['paris time'], 'Europe/Paris'],
  [['berlin time'], 'Europe/Berlin'],
  [['tokyo time'], 'Asia/Tokyo'],
  [['india time'], 'Asia/Kolkata'],
  [['sydney time'], 'Australia/Sydney'],
];

/** The zone a phrase names: "3 pm eastern". "Central" alone may be a station. */
export function spokenZone(text: string): { zone: string; label: string } | undefined {
  for (const [words, zone] of zones) {
    const word = words.find((word) =>
      word.includes(' ')
        ? phrase(word).test(text)
        : /\d/.test(text) && phrase(`(?<=(?:\\d|am|pm|noon|o'?clock) )${word}`).test(text),
    );
    if (word) return { zone, label: word.length <= 3 ? word.toUpperCase() : capitalized(word) };
  }
  return undefined;
}
