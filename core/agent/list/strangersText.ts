import { carefulCheck, cleanText, firstWord } from '@/core/text';

const words =
  /(?<![\p{L}\p{N}$€£.,-])#?(?:\d{3,}(?: \d{3,})+|[\p{L}\p{N}][\p{L}\p{N}-]*)(?![\p{L}\p{N}])/gu;
const dateOrRange = /^(?:(?:19|20)\d\d(?:-\d\d){0,2}|\d{1,2}-\d{1,2})$/;

/** An invoice's number, a phone's, or a code to sign in with. */
const isFigure = (word: string) => word.replace(/\D/g, '').length > 3 && !dateOrRange.test(word);

/** What others wrote, as an item of Your list shows it: a host may read it aloud. */
export const strangersText = (text: string, max: number): string =>
  cleanText(
    text.replace(words, (word) => (isFigure(word) ? '' : word)),
    max,
  );

const withoutAddress = (from: string) =>
  from
    .replace(/<[^>]*>?/g, '')
    .replaceAll('"', '')
    .trim();

/** A sender's name where it can be said; a name may be a trap as well. */
export function nameOf(from: string): string {
  const name = withoutAddress(from);
  if (carefulCheck(name).careful) return 'an unknown sender';
  return strangersText(name, 40) || 'someone';
}

export function firstNameOf(from: string): string {
  const name = withoutAddress(from);
  return strangersText(name.includes('@') ? (name.split('@')[0] ?? '') : firstWord(name), 40);
}
