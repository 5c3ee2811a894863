import { dayWords, formatTime } from '@/core/text';
import { isObject } from '../toolCalls';

/** What a brain reads of one tool result; longer ones crowd out the question. */
const resultLength = 3_500;

/** A tool's result as the brain reads it. */
export function clipToolResult(value: unknown): string {
  const text = typeof value === 'string' ? value : (JSON.stringify(value) ?? '');
  return text.length > resultLength ? `${text.slice(0, resultLength)}...(cut)` : text;
}

export const errorContent = (error: string): string => JSON.stringify({ error });

/** Short texts from a brain's JSON, where a list may come as one text or hold objects. */
export function cleanList(value: unknown, atMost: number, longest: number): string[] {
  const entries = Array.isArray(value) ? value : typeof value === 'string' ? [value] : [];
  return entries
    .map((entry: unknown) => {
      const texts = isObject(entry) ? Object.values(entry) : [entry];
      const text = texts.filter((part) => typeof part === 'string').join(', ');
      return text.replace(/\s+/g, ' ').trim().slice(0, longest).trim();
    })
    .filter(Boolean)
    .slice(0, atMost);
}

/** "Friday, March 6, 3:00 PM". Platforms differ in how they join the two, so they stand apart. */
export function longDateTime(time: number): string {
  return `${dayWords(time)}, ${formatTime(time, { hour: 'numeric', minute: '2-digit' })}`;
}

export function localTimeZone(): string | undefined {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || undefined;
  } catch {
    return undefined;
  }
}
