const charsPerToken = 4.5;

/** The length in characters that a token budget allows. */
export const charsForTokens = (tokens: number): number => Math.round(tokens * charsPerToken);

/**
 * Shortens a reply that was stopped at a limit, its own or the given one: back to its last whole
 * sentence or line, since half a sentence is said aloud. Only where there is none it ends at a word.
 */
export function cutReply(text: string, limit = text.length): string {
  const ends = text.matchAll(/[.!?…]["'”’»)\]]*(?=\s|$)|\S(?=[^\S\n]*\n)/g);
  let whole = 0;
  for (const { index, 0: end } of ends) {
    if (index + end.length > limit) break;
    whole = index + end.length;
  }
  if (whole) return text.slice(0, whole).trim();
  const words = text.slice(0, limit + 1).replace(/\s\S*$/, '');
  return words.slice(0, limit).trim();
}
