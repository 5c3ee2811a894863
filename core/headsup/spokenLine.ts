import { relativeTime } from '@/core/text';
import { atTime } from './phrases';
import type { HeadsUp } from './store';

/** What a host says when none wrote a line of their own. */
export function headsUpLine({ kind, title, fact, start, at }: HeadsUp, now = Date.now()): string {
  switch (kind) {
    case 'cancelled': {
      const when = start === undefined ? '' : ` ${atTime(start, now)}`;
      return `Quick heads-up: ${title}${when} was just cancelled.`;
    }
    case 'urgent':
      return `Quick heads-up: ${fact.replace(/^An urgent/, 'an urgent')}`;
    case 'reminder':
      if (start === undefined) return `Heads-up: ${fact}`;
      // The fact holds the clock time as it was said when the reminder was made.
      return `Heads-up, ${fact.replace(
        ` starts ${atTime(start, at)}.`,
        () => ` starts ${relativeTime(start, now)}.`,
      )}`;
    default:
      return `Quick heads-up: ${fact}`;
  }
}
