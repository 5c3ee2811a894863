/** A part of a line; parts never nest. */
export type Inline =
  | { kind: 'text' | 'bold' | 'italic' | 'code'; text: string }
  | { kind: 'link'; text: string; url: string };

/**
 * Text in parts and items has been through parseInline, while a code block keeps its lines as they
 * were written.
 */
export type Block =
  | { kind: 'heading'; level: 1 | 2 | 3; parts: Inline[] }
  | { kind: 'paragraph'; parts: Inline[] }
  | { kind: 'list'; ordered: boolean; items: Inline[][] }
  | { kind: 'code'; text: string };

/**
 * Bounds what one set of notes can make the page draw, however long they are.
 */
const maxBlocks = 400;

/**
 * Holds raw text until the block ends. Parsing waits for that, so a bold phrase that runs over a
 * line break is still found once the lines are joined.
 */
type OpenBlock =
  { kind: 'paragraph'; lines: string[] } | { kind: 'list'; ordered: boolean; items: string[] };

/** The little of Markdown that release notes need. Whatever else they hold stays plain text. */
export function parseReleaseNotes(notes: string): Block[] {
  const blocks: Block[] = [];
  let open: OpenBlock | undefined;
  // Turns the gathered text into a block, and does nothing when none is open. It has to run before
  // another block is pushed, or the two would swap places.
  const close = () => {
    if (open?.kind === 'paragraph')
      blocks.push({ kind: 'paragraph', parts: parseInline(open.lines.join(' ')) });
    else if (open) blocks.push({ ...open, items: open.items.map(parseInline) });
    open = undefined;
  };

  const lines = notes.replace(/\r\n?/g, '\n').split('\n');
  for (let at = 0; at < lines.length && blocks.length < maxBlocks; at++) {
    const line = lines[at] ?? '';
    const fence = /^\s{0,3}(```|~~~)/.exec(line)?.[1];
    if (fence) {
      close();
      // Only the same kind of fence ends the block, so ~~~ inside a ``` block is content. With no
      // closing fence, everything to the end of the notes is code.
      const end = lines.findIndex((one, i) => i > at && one.trimStart().startsWith(fence));
      const stop = end < 0 ? lines.length : end;
      blocks.push({ kind: 'code', text: lines.slice(at + 1, stop).join('\n') });
      // This is the closing fence itself; the loop's own step then moves past it.
      at = stop;
      continue;
    }
    // A blank line or a rule ends a block and draws nothing. The test must come before the one for
    // list items, which would take "* * *" for an item.
    if (!line.trim() || /^\s{0,3}([-*_])(?:\s*\1){2,}\s*$/.test(line)) {
      close();
      continue;
    }
    const heading = /^(#{1,6})\s+(.*)$/.exec(line);
    if (heading) {
      close();
      // Levels 4 to 6 are drawn as 3, so "#### Four" gets level 3.
      const level = Math.min(heading[1]?.length ?? 1, 3) as 1 | 2 | 3;
      blocks.push({ kind: 'heading', level, parts: parseInline(withoutClosingMarks(heading[2])) });
      continue;
    }
    const item = /^\s{0,6}(?:[-*+]|(\d{1,4})[.)])\s+(.*)$/.exec(line);
    if (item) {
      const ordered = item[1] !== undefined;
      // A switch between numbers and bullets starts a new list, even with no blank line between.
      if (open?.kind !== 'list' || open.ordered !== ordered) {
        close();
        open = { kind: 'list', ordered, items: [] };
      }
      open.items.push(item[2] ?? '');
      continue;
    }
    if (open?.kind === 'list' && /^\s/.test(line)) {
      // An open list has at least one item, since it is opened just before its first one is
      // pushed, so pop finds something to extend.
      open.items.push(`${open.items.pop()} ${line.trim()}`);
      continue;
    }
    if (open?.kind !== 'paragraph') {
      close();
      open = { kind: 'paragraph', lines: [] };
    }
    // A quote loses its mark and reads on as part of the paragraph.
    open.lines.push(line.trim().replace(/^>\s?/, ''));
  }
  close();
  // One round can add two blocks: with 399 done and a paragraph open, a heading closes the
  // paragraph and then adds itself, making 401.
  return blocks.slice(0, maxBlocks);
}

/**
 * Steps back over trailing hashes and spaces, so "One #" becomes "One".
 */
function withoutClosingMarks(text = ''): string {
  let end = text.length;
  while (end && /[#\s]/.test(text.charAt(end - 1))) end--;
  return text.slice(0, end);
}

/** Where two could start at the same place, the first one counts. */
const inlineForms = new RegExp(
  [
    /\[(?<label>[^\]\n]{1,300})\]\((?<url>[^)\s]{1,2000})\)/,
    /`(?<code>[^`\n]{1,500})`/,
    /\*\*(?<bold>[^*\n]{1,500})\*\*|__(?<strong>[^_\n]{1,500})__/,
    /(?<=^|[\s(])(?:\*(?<italic>[^\s*][^*\n]{0,500})\*|_(?<slanted>[^\s_][^_\n]{0,500})_)(?![\p{L}\p{N}_*])/u,
    /(?<address>https?:\/\/[^\s<>()]{1,2000}[^\s<>().,;:!?'"])/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'gu',
);

/**
 * Walks the matches from left to right and adds the text between them. Neighbouring text is
 * merged: for "[x](javascript:alert(1))" the match stops at the first closing bracket and comes
 * back as text, then the leftover ")" joins it, giving one part.
 */
export function parseInline(text: string): Inline[] {
  const parts: Inline[] = [];
  const add = (part: Inline) => {
    const last = parts.at(-1);
    if (part.kind !== 'text') parts.push(part);
    else if (last?.kind === 'text') last.text += part.text;
    else if (part.text) parts.push(part);
  };
  let from = 0;
  for (const match of text.matchAll(inlineForms)) {
    add({ kind: 'text', text: text.slice(from, match.index) });
    add(inlinePart(match));
    from = match.index + match[0].length;
  }
  add({ kind: 'text', text: text.slice(from) });
  return parts;
}

/**
 * One alternative matched, so the groups of the others are undefined. A link or bare address that
 * webAddress turns down comes back whole, as plain text, and nothing the writer typed is lost.
 */
function inlinePart({ 0: whole, groups = {} }: RegExpExecArray): Inline {
  const { label, code, bold, strong, italic, slanted, address } = groups;
  if (code) return { kind: 'code', text: code };
  if (bold || strong) return { kind: 'bold', text: bold || strong || '' };
  if (italic || slanted) return { kind: 'italic', text: italic || slanted || '' };
  const url = webAddress(groups.url ?? address);
  return url ? { kind: 'link', text: label ?? whole, url } : { kind: 'text', text: whole };
}

/** The address in its usual form, when it leads to the web and nowhere else. */
export function webAddress(text: string | undefined): string | undefined {
  // The URL constructor throws on what it can't parse, hence the check first. With no base given,
  // a relative address fails here too.
  if (!text || !URL.canParse(text)) return undefined;
  const { protocol, href } = new URL(text);
  return protocol === 'https:' || protocol === 'http:' ? href : undefined;
}
