/** Sentences with the spaces after them, so that they join to the same text again. */
export function sentencesOf(text: string): string[] {
  // The points of "3 p.m." end no sentence, unless the next one begins there.
  const sentence =
    /(?:(?<!\p{L})[ap]\.m(?:\.(?=\s*[,;:]|\s+\p{Ll}))?|[^.!?])*(?:[.!?]+["'”’]?|$)\s*/gu;
  return (text.match(sentence) ?? []).filter(Boolean);
}

export const tidy = (text: string) =>
  text
    .replace(/\s+/g, ' ')
    .replace(/ (?=[,!?]|\.(?!\.))/g, '')
    .trim();

export const endsSentence = (text: string) => /[.!?…]["'”’]?$/.test(text);

/** One text after another, with a full stop between them where there is none. */
export function joinTexts(...texts: string[]): string {
  return texts
    .filter(Boolean)
    .reduce((all, text) => (all ? `${all}${endsSentence(all) ? '' : '.'} ${text}` : text), '');
}
