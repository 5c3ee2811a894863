import { dayKey, dayMs, dayWords, relativeTime, spokenTime } from '@/core/text';

/** From here on a weekday's name alone would mean this week's. */
const farMs = 6 * dayMs;

/** "3 PM", or "tomorrow at 3 PM". */
export function heardTime(time: number, now: number): string {
  const clock = spokenTime(time);
  if (dayKey(time) === dayKey(now)) return clock;
  if (time - now > farMs) return `on ${dayWords(time)} at ${clock}`;
  const phrase = relativeTime(time, now);
  // Around midnight: "in ten minutes" is soon out of date.
  return phrase.includes('at ') ? phrase : clock;
}

/** The same inside a sentence: "at 3 PM", but "tomorrow at 3 PM". */
export function atTime(time: number, now: number): string {
  const heard = heardTime(time, now);
  return /^(?:\d|noon)/.test(heard) ? `at ${heard}` : heard;
}

export function durationWords(ms: number): string {
  const minutes = Math.max(1, Math.round(ms / 60_000));
  if (minutes < 60) return `${minutes} minute${minutes === 1 ? '' : 's'}`;
  const hours = Math.round(minutes / 6) / 10;
  return `${hours} hour${hours === 1 ? '' : 's'}`;
}
