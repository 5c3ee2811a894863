import { type DayPart, partOfDayWords } from '@/core/text';

/** Stands for the clock time until a line is on air: it is written minutes earlier. */
export const timeMark = '{TIME}';

const marks = /\{\{?\s*time\s*\}\}?|\[\s*time\s*\]|<\s*time\s*>/gi;

/** Brains write the mark in many ways: "[time]", "{{ Time }}". */
export const normalizeTimeMarks = (text: string) => text.replace(marks, timeMark);

/** Nobody says "this Monday early morning", and after midnight the night was yesterday's. */
export const partWithDay = (part: DayPart): string =>
  part === 'early-morning' || part === 'late-night' ? 'morning' : partOfDayWords[part];
