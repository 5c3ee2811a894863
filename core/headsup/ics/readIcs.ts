import type { CalendarEvent } from '@/core/server';
import { currentListener } from './listener';
import { parseIcs } from './parseIcs';

/** The events of a calendar's text in a window; the listener stands apart from their guests. */
export const readIcs = async (text: string, from: number, to: number): Promise<CalendarEvent[]> =>
  parseIcs(text, from, to, await currentListener());
