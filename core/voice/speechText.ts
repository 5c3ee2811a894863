const marks = /\*{1,2}|__|`|(?<!\w)#+\s/g;
const squareBrackets = /\[[^\]]*\]/g;
/** "(laughs)": a cue, and nothing to read aloud. */
const cues = /\([^()]*(?:laugh|sigh|pause|music|sfx)[^()]*\)/gi;
const emoji = /\p{Extended_Pictographic}(?:\p{Emoji_Modifier}|\u200d|\ufe0f)*/gu;

/** A line as a voice reads it, without what only the eye understands. */
export const speechText = (text: string): string =>
  [marks, squareBrackets, cues, emoji]
    .reduce((line, pattern) => line.replace(pattern, ''), text)
    .replace(/\s+/g, ' ')
    .trim();
