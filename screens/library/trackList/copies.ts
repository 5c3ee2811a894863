import { hideCopies, oncePer } from '@/core/music';

/**
 * A list without the songs of other devices that this one has too, and which devices those are.
 * Worked out once for each list, so the screens share it.
 */
export const useCopies = oncePer(hideCopies);

export function alsoOnText([first = 'another device', second, ...more]: readonly string[]): string {
  if (!second) return `Also on ${first}`;
  return more.length ? `Also on ${more.length + 2} devices` : `Also on ${first} and ${second}`;
}
