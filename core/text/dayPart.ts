/**
 * Splits the day into six parts by the local hour and supplies the words and greetings that go
 * with them. fitsTimeOfDay takes such a part and tells whether a prepared line suits it.
 */
export type DayPart =
  'late-night' | 'early-morning' | 'morning' | 'afternoon' | 'evening' | 'night';

export function dayPart(date = new Date()): DayPart {
  const hour = date.getHours();
  if (hour < 5) return 'late-night';
  if (hour < 8) return 'early-morning';
  if (hour < 12) return 'morning';
  if (hour < 17) return 'afternoon';
  return hour < 21 ? 'evening' : 'night';
}

export function timeGreeting(date = new Date()): string {
  const hour = date.getHours();
  if (hour < 5) return 'Up late';
  if (hour < 12) return 'Good morning';
  return hour < 17 ? 'Good afternoon' : 'Good evening';
}

export const partOfDayWords: Record<DayPart, string> = {
  'early-morning': 'early morning',
  morning: 'morning',
  afternoon: 'afternoon',
  evening: 'evening',
  night: 'night',
  'late-night': 'late night',
};

/**
 * Night and late night are left out on purpose of the lookup: partOfDayGreeting falls back to its
 * night owl line for them.
 */
const greetings: Partial<Record<DayPart, string>> = {
  'early-morning': 'Good morning',
  morning: 'Good morning',
  afternoon: 'Good afternoon',
  evening: 'Good evening',
};

export const partOfDayGreeting = (part: DayPart) => greetings[part] ?? 'Hey there, night owl';

/**
 * Neither word list has a g flag, so repeated tests do not depend on each other.
 */
const morningWords = /\b(?:morning|rise|shine|sunrise|wake|breakfast|coffee|th(?:is|e) day)\b/i;
const nightWords = /\b(?:night|owls?|midnight|late|evening|moon|stars?|sleep)\b/i;

/** Whether a prepared line can be said now: no talk of coffee at night. */
export function fitsTimeOfDay(line: string, part: DayPart): boolean {
  // Afternoon is neither morning nor night, so it refuses the words of both lists. A line with
  // words from both, such as "coffee under the stars", fits no part at all.
  const morning = part === 'early-morning' || part === 'morning';
  const night = part === 'evening' || part === 'night' || part === 'late-night';
  return (morning || !morningWords.test(line)) && (night || !nightWords.test(line));
}
