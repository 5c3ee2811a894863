export const print = (what: string, figure: string, limit = ''): void =>
  console.log(`  ${what.padEnd(44)}${figure.padStart(10)}${limit && `   (at most ${limit})`}`);

export const ms = (value: number): string => `${Math.round(value)} ms`;

export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;
