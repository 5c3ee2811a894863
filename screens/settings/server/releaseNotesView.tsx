/*
 * Draws release notes as React elements. The text is parsed into blocks, each block is mapped to
 * its element, and the parts inside it are mapped in turn. Text goes in as children and never as
 * HTML, so a tag typed in the notes shows up as characters.
 */
import { type ReactNode, useMemo } from 'react';
import { OutsideLink } from '@/components';
import { type Block, type Inline, parseReleaseNotes } from './releaseNotes';

/**
 * Parses again only when the notes change, not on every render. Notes without any block, such as
 * blank lines alone, draw nothing, not even the wrapper.
 */
export function ReleaseNotes({ notes }: { notes: string }) {
  const blocks = useMemo(() => parseReleaseNotes(notes), [notes]);
  if (!blocks.length) return null;
  return <div className="qn-release-notes">{blocks.map(drawBlock)}</div>;
}

/** The card's own title is an h3. */
const headings = { 1: 'h3', 2: 'h4', 3: 'h5' } as const;

// Notes never change their order: a block's place is its key.
function drawBlock(block: Block, at: number): ReactNode {
  switch (block.kind) {
    case 'heading': {
      const Heading = headings[block.level];
      return <Heading key={at}>{block.parts.map(drawInline)}</Heading>;
    }
    case 'paragraph':
      return <p key={at}>{block.parts.map(drawInline)}</p>;
    case 'code':
      return <pre key={at}>{block.text}</pre>;
    case 'list': {
      const List = block.ordered ? 'ol' : 'ul';
      return (
        <List key={at}>
          {block.items.map((parts, item) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: notes never change their order
            <li key={item}>{parts.map(drawInline)}</li>
          ))}
        </List>
      );
    }
  }
}

/**
 * Links carry addresses that parseInline has already limited to http and https.
 */
function drawInline(part: Inline, at: number): ReactNode {
  switch (part.kind) {
    case 'bold':
      return <strong key={at}>{part.text}</strong>;
    case 'italic':
      return <em key={at}>{part.text}</em>;
    case 'code':
      return <code key={at}>{part.text}</code>;
    case 'link':
      return (
        <OutsideLink key={at} href={part.url}>
          {part.text}
        </OutsideLink>
      );
    // A plain string in a list of children needs no key.
    default:
      return part.text;
  }
}
