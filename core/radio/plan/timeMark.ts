/** Stands for the clock time until a line is on air: it is written minutes earlier. */
export const timeMark = '{TIME}';

const marks = /\{\{?\s*time\s*\}\}?|\[\s*time\s*\]|<\s*time\s*>/gi;

/** Brains write the mark in many ways: "[time]", "{{ Time }}". */
export const normalizeTimeMarks = (text: string) => text.replace(marks, timeMark);
