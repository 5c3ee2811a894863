/*
 * Looks for a deadline in free text, counted from the moment the text was written. A clock time
 * after "by" wins and gives an exact start; failing that, the words after "due", "before" and the
 * like are tried one after another as a whole day.
 */
import { stripInvisible } from '@/core/text';
import { parseDueDay, parseWhen } from '../words';

const byClock =
  /\bby\s+(\d{1,2}(?::\d\d)?\s*[ap]\.?m\b\.?|noon\b)(?:\s+(today|tomorrow|on\s+\w+))?/i;
const byDay =
  /\b(?:due|by|before|until|deadline|expires?|arriving|arrives|delivered)\b([^.!?]{0,40})/gi;

/** When a text from outside wants something done, as read when it was written. */
export function dueFromText(
  text: string,
  at: number,
  tz: string,
): { due: string; allDay: boolean } | undefined {
  const plain = stripInvisible(text);
  const context = { now: at, tz };
  // With no day named, "by 5 pm" is read as "today at 5 pm".
  const [, clock, day = 'today'] = byClock.exec(plain) ?? [];
  const time = clock ? parseWhen(`${day} at ${clock}`, context) : undefined;
  if (time?.ok && !time.when.allDay) return { due: time.when.start, allDay: false };
  for (const [, words = ''] of plain.matchAll(byDay)) {
    const found = parseDueDay(words, context);
    if (found) return { due: found.date, allDay: true };
  }
  return undefined;
}
