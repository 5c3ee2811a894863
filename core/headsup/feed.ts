/*
 * Reads headlines out of RSS and Atom text with patterns instead of an XML parser, so that a feed
 * with errors still yields what can be read. parseFeed cuts the text into items, and for each one
 * tagText, linkOf and dateOf pick out the fields. All text passes through a wider entity table
 * than the one for descriptions, which keeps typographic signs as they are. An item without a
 * title is dropped, while a missing link or date just leaves its field out.
 */
import { textHash } from '@/core/text';
import { decodeWith } from './description';

export interface Headline {
  id: string;
  title: string;
  /** The feed's name. */
  source: string;
  url?: string;
  at?: number;
}

/** Of the letters from U+00A0 on, in their order. */
const latinNames =
  `nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg
plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute
Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve
Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc
atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute
ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml`.split(/\s+/);

/**
 * A name's position gives its letter: "copy" is at 9, so it becomes 0xa9, and leaving out or
 * swapping a name would shift others. Later entries win, which turns nbsp into a plain space and
 * shy into nothing.
 */
const namedEntities = new Map([
  ...latinNames.map((name, at) => [name, String.fromCharCode(0xa0 + at)] as const),
  ...Object.entries({
    ...{ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ', shy: '' },
    ...{ ndash: '–', mdash: '—', hellip: '…', bull: '•', euro: '€', trade: '™', minus: '−' },
    ...{ lsquo: '‘', rsquo: '’', sbquo: '‚', ldquo: '“', rdquo: '”', bdquo: '„' },
    ...{ lsaquo: '‹', rsaquo: '›', OElig: 'Œ', oelig: 'œ', Scaron: 'Š', scaron: 'š', Yuml: 'Ÿ' },
    ...{ thinsp: ' ', ensp: ' ', emsp: ' ', zwj: '', zwnj: '', prime: '′', Prime: '″' },
  }),
]);

const decoded = (text: string) => decodeWith(namedEntities, text);

/**
 * The CDATA wrapper is removed before decoding, and one that is never closed runs to the end of
 * the text.
 */
const rssText = (text: string): string =>
  decoded(text.replace(/<!\[CDATA\[([\s\S]*?)(?:\]\]>|$)/g, '$1'));

/** The text of the first element with that name. */
function tagText(xml: string, name: string): string | undefined {
  // A self-closed element does not count as an opening, so the Atom form of a link falls through
  // to its href. The name must be followed by a space or the bracket, so "title" does not match a
  // longer name.
  const opening = new RegExp(`<${name}(?:\\s[^<>]*)?(?<!/)>`, 'i').exec(xml);
  if (!opening) return undefined;
  const content = xml.slice(opening.index + opening[0].length);
  const end = content.search(new RegExp(`</${name}\\s*>`, 'i'));
  // Without a closing tag the text could run into other fields, so it is treated as missing.
  if (end < 0) return undefined;
  // Tags are removed after the first decoding, so markup that was escaped once goes too. The
  // second decoding then turns "Caf&eacute;" into "Café".
  const text = rssText(content.slice(0, end)).replace(/<[^<>]*>/g, '');
  // Many feeds put HTML into their XML: "Caf&amp;eacute;".
  return decoded(text).replace(/\s+/g, ' ').trim();
}

function linkOf(item: string): string | undefined {
  const attributes = /<link\s([^<>]*)>/i.exec(item)?.[1] ?? '';
  const [, quoted, single] = /href\s*=\s*(?:"([^"]*)"|'([^']*)')/i.exec(attributes) ?? [];
  // RSS writes the address as text and Atom as an attribute. The text is tried first, and an empty
  // result becomes undefined, so that the id falls back to the title.
  return tagText(item, 'link') || rssText(quoted ?? single ?? '').trim() || undefined;
}

function dateOf(item: string): number | undefined {
  for (const name of ['pubDate', 'published', 'updated', 'dc:date']) {
    const text = tagText(item, name);
    // The first field with any text decides. If it can't be parsed, as with "soon", the NaN
    // becomes undefined and the other names are not tried.
    if (text) return Date.parse(text) || undefined;
  }
  return undefined;
}

/** The headlines of an RSS or Atom feed as it lists them. Feeds are often broken: no XML reader. */
export function parseFeed(text: string, fallbackName = 'News'): Headline[] {
  // The lookahead keeps longer names such as "items" from starting an item. What stands before the
  // first item holds the title of the feed.
  const [before = '', ...items] = text.split(/<(?:item|entry)(?=[\s>])/i);
  // Skips what precedes the channel or feed, so that no earlier title is taken; if neither is
  // found, the search gives -1 and the text is used from its start.
  const head = before.slice(Math.max(0, before.search(/<(?:channel|feed)/i)));
  const source = tagText(head, 'title') || fallbackName;
  return items.flatMap((rest) => {
    // Ends at the closing tag, or, where that is missing, at the next item, where the split above
    // already cut.
    const [item = ''] = rest.split(/<\/(?:item|entry)\s*>/i, 1);
    const title = tagText(item, 'title');
    if (!title) return [];
    const url = linkOf(item);
    const at = dateOf(item);
    // The id is built from the link, so a headline reworded later keeps its id as long as its
    // address stays the same.
    return [
      {
        id: `news:${textHash(url ?? title)}`,
        title,
        source,
        ...(url && { url }),
        ...(at !== undefined && { at }),
      },
    ];
  });
}
