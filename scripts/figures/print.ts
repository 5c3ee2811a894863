/**
 * Prints figures in aligned columns; the median is the middle value, or the upper of two, and 0
 * for none.
 */
export const print = (what: string, figure: string, limit = '', more = ''): void =>
  console.log(
    `  ${what.padEnd(48)}${figure.padStart(10)}${limit && `   (at most ${limit})`}${more}`,
  );

export const ms = (value: number): string => `${Math.round(value)} ms`;

export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;
