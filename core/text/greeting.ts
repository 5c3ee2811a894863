/**
 * Names the part of the day and picks a greeting, both from the date's local hour. The greeting
 * stays "Good evening" from 17 on, while the part turns to night at 21.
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
