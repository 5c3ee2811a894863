/** The first sentences of a text of several lines, as one line that fits a prompt. */
export function clipText(text: string | undefined, sentences = 2, length = 240): string {
  const line = (text ?? '')
    .split(/\n/)
    .map((part) => part.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
    .join('; ')
    .replaceAll(':;', ':');
  const clipped = line
    .split(/(?<=\p{Ll}{2}[.!?])\s+(?=\p{Lu})/u)
    .slice(0, sentences)
    .join(' ');
  if (clipped.length <= length) return clipped;
  // One character more than fits tells whether the last word is whole.
  return `${clipped
    .slice(0, length - 2)
    .replace(/\s+\S*$/, '')
    .slice(0, length - 3)}...`;
}

export function firstSentences(text: string, n = 2): string {
  return text
    .replace(/\s+/g, ' ')
    .trim()
    .split(/(?<=[.!?]) /)
    .slice(0, n)
    .join(' ');
}

/** The text a JSON answer carries, also while the answer is still coming in. */
export function textFromJson(json: string): string {
  try {
    const { text, description } = JSON.parse(json) ?? {};
    const value = text ?? description;
    return typeof value === 'string' ? value : '';
  } catch {
    // Stops before an escape that is cut in the middle.
    const cut = /"(?:text|description)"\s*:\s*"((?:[^"\\]|\\["\\/bfnrt]|\\u[\da-f]{4})*)/i.exec(
      json,
    );
    return cut ? JSON.parse(`"${cut[1]?.replace(/\p{Cc}/gu, ' ')}"`) : '';
  }
}
