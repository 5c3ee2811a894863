import { wordRegex } from '@/core/text';

const spaced = /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}]/u;

/** "Al" is not in "already"; scripts without spaces have no whole words. */
export function holdsName(text: string, name: string): boolean {
  if (!name || name.length > text.length) return false;
  return spaced.test(name) ? wordRegex([name]).test(text) : text.includes(name);
}

/** A text as it sounds: without case, marks and the form of its apostrophes. */
export const plainWords = (text: string) =>
  text
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .replace(/[^\p{L}\p{M}\p{N}']+/gu, ' ')
    .trim();
