import type { ListPacket } from '@/core/memory';
import { contentTokens } from '@/core/text';
import type { BreakLine } from '../types';

/** Your list lines as the prompt numbers them. */
export const taggedListLines = (lines: readonly string[]) =>
  lines.map((line, i) => `- [L${i + 1}] ${line.replace(/^- /, '')}`);

export const listTagRule =
  'Each YOUR LIST line starts with a tag like [L1]. When a line of yours brings up that item, put its tag at the very end of the line (it is never read out). Only tag a line that really brings the item up.';

const tag = 'L\\s*\\d{1,2}';
const tags = new RegExp(
  `[[({<]\\s*(?:(?:tag|item|list)s?\\s*:?\\s*)?(${tag}(?:(?:\\s*[,&/]\\s*|\\s+and\\s+|\\s+)${tag})*)\\s*[\\])}>]`,
  'gi',
);

const idsIn = (text: string, ids: readonly string[]) =>
  [...text.matchAll(/L\s*(\d{1,2})/gi)].flatMap(([, n]) => ids[Number(n) - 1] ?? []);

/** A line without its tags, which are never read out, and the items they name. */
export function stripItemTags(
  text: string,
  ids: readonly string[],
): { text: string; items: string[] } {
  const items = new Set<string>();
  const plain = text.replace(tags, (_, named: string) => {
    for (const id of idsIn(named, ids)) items.add(id);
    return ' ';
  });
  if (plain === text) return { text, items: [] };
  const tidied = plain
    .replace(/ +/g, ' ')
    .replace(/ (?=[,.!?;:])/g, '')
    .trim();
  return { text: tidied, items: [...items] };
}

/** The items a reply names beside a line. */
export function listItemTags(value: unknown, ids: readonly string[]): string[] {
  const named = Array.isArray(value) ? value : [value];
  return named.flatMap((entry) => {
    if (typeof entry !== 'string') return [];
    return ids.includes(entry) ? entry : idsIn(entry, ids);
  });
}

/** Words in so many items that they say nothing of which one is meant. */
const weakWords = new Set(
  contentTokens(
    'email message call meeting reminder list today tomorrow due send event task thing week morning time need make sure check invite deadline soon later want know think right good great',
  ),
);

/** Whether a text talks about an item; loosely, one telling word is enough. */
function speaksOf(text: string, item: string, loose: boolean): boolean {
  const said = new Set(contentTokens(text));
  const tokens = [...new Set(contentTokens(item))];
  const hits = tokens.filter((token) => said.has(token));
  const isTelling = hits.some((token) => token.length >= 3 && !weakWords.has(token));
  return isTelling && (loose || hits.length >= Math.min(2, tokens.length));
}

/** Ties Your list items to the lines that talk about them, tagged or not. */
export function tagLineItems(lines: readonly BreakLine[], list?: ListPacket): BreakLine[] {
  const ids = list?.ids ?? [];
  const items = lines.map((line) => (line.items ?? []).filter((id) => ids.includes(id)));
  ids.forEach((id, i) => {
    const about = list?.about[i];
    if (!about || items.some((found) => found.includes(id))) return;
    const matching = (loose: boolean) =>
      lines.flatMap(({ text }, at) => (speaksOf(text, about, loose) ? at : []));
    const strict = matching(false);
    const loosely = strict.length ? [] : matching(true);
    const one = loosely.find((at) => !items[at]?.length) ?? loosely[0];
    for (const at of one === undefined ? strict : [one]) items[at]?.push(id);
  });

  const asksAloud = (id: string) =>
    lines.some(({ text }, at) => text.includes('?') && items[at]?.includes(id));
  return lines.map(({ items: _, asks: __, ...line }, at) => {
    const own = [...new Set(items[at])];
    const asks = own.filter(
      (id) => list?.asks.includes(id) && (line.text.includes('?') || !asksAloud(id)),
    );
    return { ...line, ...(own.length && { items: own }), ...(asks.length && { asks }) };
  });
}
