/*
 * Text from outside (mail, invitations, shared pages, what a brain wrote) on its way to a prompt, a
 * list or a host's mouth. It can be a single word of 50,000 letters, so a pattern for a run of
 * characters may only start where such a run starts: anything else takes seconds.
 */

export const stripInvisible = (text = '') =>
  text.replace(/[\u200b-\u200f\u202a-\u202e\u2060-\u2064\ufeff\u00ad]/g, '');

const emailAddress =
  /(?<![\p{L}\p{N}_.+-])[\p{L}\p{N}_.+-]+@[\p{L}\p{N}_-]+(?:\.[\p{L}\p{N}_-]+)+/gu;
const webLink = /(?:https?:\/\/|(?<![\p{L}\p{N}])www\.)[^\s<>"')\]]*/giu;
const bareDomain =
  /(?<![\p{L}\p{N}.-])[\p{L}\p{N}.-]+\.(?:com|net|org|io|co|ly|xyz|top|info|biz|ru|cn|me|link|click|app)(?![\p{L}\p{N}])(?:\/[^\s<>"')\]]*)?/giu;
const wordWithAt = /(?<!\S)\S*@\S*/g;

/** Without links and addresses, which hosts must never read aloud, and of a length a prompt can bear. */
export function cleanText(text: string | undefined, max = 160): string {
  const clean = stripInvisible(text)
    .replace(emailAddress, '')
    .replace(webLink, '')
    .replace(bareDomain, '')
    .replace(/(?<=\S )@(?= \S)/g, 'at')
    .replace(wordWithAt, '')
    .replace(/[<>{}[\]|`\\\s]+/g, ' ')
    .replace(/ ([,.;:!?])/g, '$1')
    .trim();
  if (clean.length <= max) return clean;
  return takeWords(clean, max).replace(/[,;:]$/, '');
}

/** The first characters of a text; an emoji on the edge is left out, not cut in half. */
export const takeCharacters = (text: string, max: number) =>
  text.slice(0, max).replace(/[\ud800-\udbff]$/, '');

/** The first words of a text: cut at a space, unless that loses much of it. */
export function takeWords(text: string, max: number): string {
  const cut = takeCharacters(text, max);
  const space = cut.lastIndexOf(' ');
  return space > max * 0.6 ? cut.slice(0, space) : cut;
}
