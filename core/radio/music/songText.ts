import { wordRegex } from '@/core/text';

/** "R.E.M." and "R E M" are what one says for REM. */
const initials = /(?<![\p{L}\p{N}])\p{L}(?:[. ]\p{L}){2,}(?![\p{L}\p{N}])/gu;

/**
 * How titles and names are compared with what someone said: without accents, case, marks and what
 * stands in brackets. An apostrophe leaves no gap, since speech recognition drops it.
 */
export function songText(text: string): string {
  return text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]|['‘’]/g, '')
    .replace(/\([^)]*\)|\[[^\]]*\]/g, ' ')
    .replace(initials, (letters) => letters.replace(/[. ]/g, ''))
    .replaceAll('&', ' and ')
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .normalize('NFC')
    .trim();
}

/** Whether a name stands in a text as whole words; both are song texts. */
export const names = (text: string, name: string): boolean =>
  name.length >= 2 && text.includes(name) && ` ${text} `.includes(` ${name} `);

/** "A Lanterns song" and "by Lanterns" mean The Lanterns; the text is a song text. */
export const withThe = (text: string): string =>
  text.replace(/(?<!\S)(?:by|an?|some|any|more|another) (?!the )/g, '$&the ');

/** With straight quotes, and "put Dusk on" as "put on Dusk". */
export const plainWish = (text: string): string =>
  text
    .replace(/[‘’]/g, "'")
    .replace(
      /(?<!\S)put (?!on )(.{2,60}?) on(?=(?: (?:please|now|next|again|for (?:me|us)))*\W*$)/iu,
      'put on $1',
    )
    .trim();

/**
 * Takes filler words off the ends of a text, and only there: inside, as in "Dark Side of the Moon",
 * they belong to a name.
 */
export function trimmer(leading: readonly string[], trailing: readonly string[]) {
  const gap = '[^\\p{L}\\p{N}]*';
  const first = new RegExp(`^(?:${gap}${wordRegex(leading).source})+`, 'iu');
  const last = new RegExp(`(?:${wordRegex(trailing).source}${gap})+$`, 'iu');
  return (text: string): string => {
    const rest = text.replace(first, '');
    // "You and I" begins with its name.
    return (/^\W*and\s/i.test(rest) ? text : rest).replace(last, '');
  };
}
