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

const namedEntities = new Map(
  Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }),
);

const rssText = (text: string): string =>
  decodeWith(namedEntities, text.replace(/<!\[CDATA\[([\s\S]*?)(?:\]\]>|$)/g, '$1'));

/** The text of the first element with that name. */
function tagText(xml: string, name: string): string | undefined {
  const opening = new RegExp(`<${name}(?:\\s[^<>]*)?(?<!/)>`, 'i').exec(xml);
  if (!opening) return undefined;
  const content = xml.slice(opening.index + opening[0].length);
  const end = content.search(new RegExp(`</${name}\\s*>`, 'i'));
  if (end < 0) return undefined;
  return rssText(content.slice(0, end))
    .replace(/<[^<>]*>/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}

function linkOf(item: string): string | undefined {
  const attributes = /<link\s([^<>]*)>/i.exec(item)?.[1] ?? '';
  const [, quoted, single] = /href\s*=\s*(?:"([^"]*)"|'([^']*)')/i.exec(attributes) ?? [];
  return tagText(item, 'link') || rssText(quoted ?? single ?? '').trim() || undefined;
}

function dateOf(item: string): number | undefined {
  for (const name of ['pubDate', 'published', 'updated', 'dc:date']) {
    const text = tagText(item, name);
    if (text) return Date.parse(text) || undefined;
  }
  return undefined;
}

/** The headlines of an RSS or Atom feed as it lists them. Feeds are often broken: no XML reader. */
export function parseFeed(text: string, fallbackName = 'News'): Headline[] {
  const [before = '', ...items] = text.split(/<(?:item|entry)(?=[\s>])/i);
  const head = before.slice(Math.max(0, before.search(/<(?:channel|feed)/i)));
  const source = tagText(head, 'title') || fallbackName;
  return items.flatMap((rest) => {
    const [item = ''] = rest.split(/<\/(?:item|entry)\s*>/i, 1);
    const title = tagText(item, 'title');
    if (!title) return [];
    const url = linkOf(item);
    const at = dateOf(item);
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
