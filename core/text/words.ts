const smallNumbers =
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const tens = ['', '', 'twenty', 'thirty', 'forty', 'fifty'];

/** A number from 0 to 59 in words. */
export function numberWords(n: number): string {
  const small = smallNumbers[n];
  if (small) return small;
  const unit = n % 10;
  const ten = tens[Math.floor(n / 10)] ?? String(n);
  return unit ? `${ten}-${smallNumbers[unit]}` : ten;
}

/** A list as one says it: "Ana, Ben and Carla". */
export function andList(names: readonly string[]): string {
  const last = names.at(-1) ?? '';
  return names.length > 1 ? `${names.slice(0, -1).join(', ')} and ${last}` : last;
}

export const firstWord = (text: string): string => text.trim().split(/\s+/)[0] ?? '';

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** Mid-sentence, a text starts small; "PTA meeting" stays as it is. */
export const lowerFirst = (text: string): string =>
  text.replace(/^\p{Lu}(?=\p{Ll})/u, (letter) => letter.toLowerCase());

/** Without its last punctuation, to go on in another sentence. */
export const withoutStop = (text: string): string =>
  text.trim().replace(/(?<![.!?\s])[.!?\s]+$/, '');
