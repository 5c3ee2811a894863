/** Where a brain glued one line object to the next, with straight or curly quotes. */
const quote = '["“”]?';
const key = (names: string) => `${quote}(?:${names})${quote}\\s*:\\s*${quote}`;

/** The mark for the time has braces of its own. */
export const between = '\\s*\\}\\s*,?\\s*\\{(?!TIME\\})\\s*';
const hostPart = `${key('host|speaker|name')}([^"“”,{}]{1,40})${quote}\\s*,`;
const textPart = `\\s*${key('text|line|says|content')}`;

/** The head of a line object: its host is the first group. */
export const objectHead = new RegExp(`^\\s*${hostPart}(?:${textPart})?`, 'i');
/** The whole seam, wherever it stands in a text. */
export const seam = new RegExp(`${quote}${between}(?:${hostPart})?(?:${textPart})?`, 'gi');
