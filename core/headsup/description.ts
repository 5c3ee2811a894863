import type { NamedLink } from '@/core/server';
import { takeWords } from '@/core/text';

/*
 * Invitations and mails are written by anyone and can hold a single word of 50,000 letters. Every
 * pattern here ends at the next sign it could start at, so that none takes longer than one look.
 */

const namedEntities = new Map(
  Object.entries({
    amp: '&',
    lt: '<',
    gt: '>',
    quot: '"',
    apos: "'",
    nbsp: ' ',
    ndash: '-',
    mdash: ', ',
    hellip: '...',
    rsquo: "'",
    lsquo: "'",
    rdquo: '"',
    ldquo: '"',
  }),
);

const codePointEnd = 0x110000;

/** Decodes the numbered entities, and the named ones of the given table. */
export function decodeWith(names: ReadonlyMap<string, string>, text: string): string {
  return text.replace(
    /&(?:#(\d+)|#x([\da-f]+)|([a-z][a-z\d]*));/gi,
    (whole, decimal, hex, name) => {
      // "&Eacute;" is no "&eacute;", but "&AMP;" is "&amp;".
      if (name) return names.get(name) ?? names.get(name.toLowerCase()) ?? whole;
      const code = decimal ? Number(decimal) : Number.parseInt(hex, 16);
      return code > 0 && code < codePointEnd ? String.fromCodePoint(code) : whole;
    },
  );
}

export const decodeEntities = (text: string): string => decodeWith(namedEntities, text);

export const webAddress = /https?:\/\/[^\s<>"')\]]*/gi;

/** An address as it stands in a sentence. */
export const plainAddress = (link: string): string =>
  decodeEntities(link).replace(/(?<![.,;:])[.,;:]+$/, '');

export function cutOnWord(text: string, limit: number): string {
  if (text.length <= limit) return text;
  return `${takeWords(text, limit).replace(/[\s,;:]+$/, '')}...`;
}

/** The numbers and codes of a call, which nobody wants read aloud. */
const dialInNoise =
  /meeting id|passcode|password|pin[:#]|dial[- ]in|one tap|join by phone|find your local number|\+\d[\d ().-]{7}|more phone numbers|join with google meet|join zoom meeting|join on your computer|microsoft teams meeting|click here to join|learn more about meet|^#+$|^tel:/i;

const ruler = /^[-_=*~.]{3,}$/;
const invitationBlock = /-::~[:~]*::-?[\s\S]*?(?:-::~[:~]*::-?|$)/g;

export interface CleanText {
  text: string;
  links: NamedLink[];
}

const maxLinks = 6;
const labelWords = 4;

/** Plain text and its links, without markup, call numbers and the like. */
export function cleanDescription(value: string | undefined, max = 400): CleanText {
  const found: NamedLink[] = [];
  const plain = withoutTags((value ?? '').replace(invitationBlock, '\n'), found);
  const text = decodeEntities(plain)
    .split('\n')
    .map((line) => {
      const rest = line.replace(webAddress, (url) => {
        found.push({ url });
        return ' ';
      });
      const words = rest.replace(/[<>]/g, ' ').replace(/\s+/g, ' ').trim();
      // "Join", "Slides:" and "Zoom link:" say nothing without their address.
      return rest !== line && words.split(' ').length < labelWords ? '' : words;
    })
    .filter((line) => !dialInNoise.test(line) && !ruler.test(line))
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();

  const links = new Map<string, NamedLink>();
  for (const { url: raw, label } of found) {
    const url = plainAddress(raw);
    if (/^https?:\/\/./i.test(url) && !links.has(url))
      links.set(url, label && label !== url ? { url, label } : { url });
  }
  return { text: cutOnWord(text, max), links: [...links.values()].slice(0, maxLinks) };
}

function withoutTags(text: string, links: NamedLink[]): string {
  // Past the last closing bracket there is no tag, whatever opens there.
  const end = text.lastIndexOf('>') + 1;
  const markup = text.slice(0, end);
  if (!/<[a-z]/i.test(markup)) return text;
  const plain = markup
    .replace(/<(script|style|head)\b[\s\S]*?(?:<\/\1\s*>|$)/gi, ' ')
    .replace(
      /<a\b([^<>]*)>([\s\S]*?)(?:<\/a\s*>|(?=<a\b)|$)/gi,
      (_, attributes: string, content: string) => {
        const label = decodeEntities(content.replace(/<[^<>]*>/g, ''))
          .replace(/\s+/g, ' ')
          .trim()
          .slice(0, 80);
        const isNamed = label !== '' && !/^https?:/i.test(label);
        const [, quoted, single, bare] =
          /href\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))/i.exec(attributes) ?? [];
        const url = quoted ?? single ?? bare;
        if (url) links.push(isNamed ? { url, label } : { url });
        return isNamed ? label : ' ';
      },
    )
    .replace(/<br\b[^<>]*>|<\/(?:p|div|li|tr|h[1-6]|ul|ol|table)\s*>/gi, '\n')
    .replace(/<li\b[^<>]*>/gi, '\n- ')
    .replace(/<[/!a-z][^<>]*>/gi, ' ');
  return plain + text.slice(end);
}
