/*
 * Shortens a note about a Notion page to its first sentence: an optional label, up to two entries
 * split at semicolons, and a count of the others.
 */
import { lowerFirst } from '@/core/text';

/**
 * The lazy match after "edited" runs on past a comma inside the date, as in "Mar 1, 2026", until
 * the one before "says". The s flag lets the body span several lines.
 */
const notionNote = /^Your Notion page "(?<page>.+?)"(?:, edited .*?,)? says: (?<body>.*)$/s;

/** A note of the listener's notes page in a few words; nothing for any other note. */
export function notionPageGist(note: string): { page: string; what: string } | undefined {
  const { page, body } = notionNote.exec(note)?.groups ?? {};
  if (!page || body === undefined) return undefined;

  const plain = body
    .replace(/\([^()]*\)/g, '')
    .replace(/\s+/g, ' ')
    .trim();
  const label = /^([^:;.]{1,40}):\s*/.exec(plain);
  const [first = ''] = plain.slice(label?.[0].length ?? 0).split(/(?<=[.!?])\s/);
  const entries = first
    .split(';')
    .map((entry) => entry.trim().replace(/[.!?]+$/, ''))
    .filter(Boolean);
  if (!entries.length) return undefined;

  const told = entries
    .slice(0, 2)
    .map((entry) => (entry.length > 80 ? `${entry.slice(0, 77)}...` : entry));
  const left = entries.length - 2;
  const more = left > 0 ? `, plus ${left === 1 ? 'one' : left} more` : '';
  const heading = label?.[1] ? `${lowerFirst(label[1])}: ` : '';
  return { page, what: `${heading}${told.join(' and ')}${more}` };
}
