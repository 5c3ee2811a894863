/*
 * Prepares a written reply for speaking. The text is first divided among the hosts by their name
 * labels, and the text of a line can then be cut at sentence ends into pieces for the voice.
 */
import type { Host } from '@/core/db';
import { type BreakLine, cleanLine, speakersApart } from '@/core/radio';

const linesAtMost = 4;
/**
 * Stars around the name are allowed: `**Mia:** Hi there` gives `Mia` and `Hi there`.
 */
const label = /^\**(\p{Lu}[\p{L}\p{N} .'’-]{0,30}?)\**:\**\s*(.*)$/u;

/** A reply as lines of the hosts who say them. */
export function replyLines(
  text: string,
  lead: Pick<Host, 'id'>,
  hosts: readonly Pick<Host, 'id' | 'name'>[],
): BreakLine[] {
  const names = hosts.map(({ name }) => name);
  const lines: BreakLine[] = [];
  for (const line of speakersApart(text, names).split(/[\r\n]+/)) {
    const [, named = '', words = ''] = label.exec(line.trim()) ?? [];
    // A label that is no host's name, as in `Note: rain later`, stays part of the words, and the
    // lead says them.
    const host = hosts.find(({ name }) => name.toLowerCase() === named.toLowerCase());
    const said = cleanLine(host ? words : line, names)
      .replace(/\s+/g, ' ')
      .trim();
    if (!said) continue;
    const hostId = (host ?? lead).id;
    const last = lines.at(-1);
    if (last?.hostId === hostId) last.text += ` ${said}`;
    else lines.push({ hostId, text: said });
  }
  // Cut after merging, so neighbouring lines of one host count once.
  return lines.slice(0, linesAtMost);
}

/** A reply in pieces that a voice can speak one after the other; none is shorter than `least`. */
export function splitReply(text: string, least = 18): string[] {
  const pieces: string[] = [];
  let pending = '';
  const plain = text.replace(/\s+/g, ' ').trim();
  for (const sentence of plain.split(/(?<=[.!?])\s+(?=["'“\p{Lu}\d])/u)) {
    pending = pending ? `${pending} ${sentence}` : sentence;
    if (pending.length < least) continue;
    pieces.push(pending);
    pending = '';
  }
  // A short rest joins the piece before it. With none before it, it stands alone: `Hi!` still
  // gives one piece.
  if (pending) pieces.push([pieces.pop(), pending].filter(Boolean).join(' '));
  return pieces;
}
