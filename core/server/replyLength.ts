const charsPerToken = 4.5;

/** The length in characters that a token budget allows. */
export const charsForTokens = (tokens: number): number => Math.round(tokens * charsPerToken);

/** Shortens a reply that was stopped at the limit: at a sentence's end when one lies late enough. */
export function cutReply(text: string, limit = text.length): string {
  const start = text.slice(0, limit);
  const sentences = /^[\s\S]*[.!?…]["'”’»)\]]*(?=\s|$)/.exec(start)?.[0].trim() ?? '';
  if (sentences.length >= limit * 0.4) return sentences;
  const words = text.slice(0, limit + 1).replace(/\s\S*$/, '');
  return words.slice(0, limit).trim();
}
