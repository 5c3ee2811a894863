/** A text as it sounds: without case, marks and the form of its apostrophes. */
export const plainWords = (text: string) =>
  text
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .replace(/[^\p{L}\p{M}\p{N}']+/gu, ' ')
    .trim();
