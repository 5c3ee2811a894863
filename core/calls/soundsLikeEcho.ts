const longWords = (text: string): string[] =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}'\s]/gu, ' ')
    .split(/\s+/)
    .filter(({ length }) => length > 2);

/** Whether what was heard is the host's own line, coming back through the microphone. */
export function soundsLikeEcho(heard: string, spoken: string): boolean {
  const words = longWords(heard);
  const own = new Set(longWords(spoken));
  return words.filter((word) => own.has(word)).length >= words.length * 0.6;
}
