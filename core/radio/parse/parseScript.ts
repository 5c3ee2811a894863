/*
 * Each raw line found in the reply loses its item tags, then its show tags, and is cleaned last.
 * That order matters, because cleaning deletes short bracketed text and would take the tags with
 * it. Lines without anything to say are skipped before a host is chosen, so they do not use up a
 * turn.
 */
import type { Host } from '@/core/db';
import { hasLetterOrDigit } from '@/core/text';
import type { BreakLine } from '../types';
import { cleanLine } from './cleanLine';
import { hostLabel, matchHostName } from './hostNames';
import { listItemTags, stripItemTags } from './listTags';
import { findLines, isRefusal, type RawLine } from './replyLines';
import { readShowTags } from './showTags';

export const noLinesError = 'The brain did not write any lines';

type NamedHost = Pick<Host, 'id' | 'name'>;

/** Turns a brain's reply into the lines of a break. */
export function parseScript(
  reply: string,
  hosts: readonly NamedHost[],
  max = 10,
  listIds: readonly string[] = [],
): BreakLine[] {
  const [lead] = hosts;
  if (!lead) throw new Error('No hosts');
  const names = hosts.map(({ name }) => name);
  const label = hostLabel(names);
  const splitLabel = (text: string): RawLine => {
    const found = label.exec(text);
    return found ? { host: found[1], text: text.slice(found[0].length) } : { text };
  };

  const lines: BreakLine[] = [];
  let turn = -1;
  for (const raw of findLines(reply, splitLabel)) {
    const tagged = stripItemTags(raw.text, listIds);
    const { text: untagged, marks } = readShowTags(tagged.text);
    const text = cleanLine(untagged, names);
    if (!hasLetterOrDigit(text) || isRefusal(text)) continue;

    // A line without a known host goes to the one after the last speaker: with two hosts, turn 1
    // gives (1 + 1) % 2 = 0, the first again.
    const host = matchHostName(raw.host, hosts) ?? hosts[(turn + 1) % hosts.length] ?? lead;
    turn = hosts.indexOf(host);
    const items = [...new Set([...listItemTags(raw.tags, listIds), ...tagged.items])];
    const last = lines.at(-1);
    // Joined lines keep the items of both, but a later show mark replaces an earlier one of the
    // same kind. The limit is applied after joining.
    if (last?.hostId === host.id && hosts.length > 1) {
      const all = [...new Set([...(last.items ?? []), ...items])];
      Object.assign(last, {
        text: `${last.text} ${text}`,
        ...marks,
        ...(all.length && { items: all }),
      });
    } else {
      lines.push({ hostId: host.id, text, ...marks, ...(items.length && { items }) });
    }
  }
  if (!lines.length) throw new Error(noLinesError);
  return lines.slice(0, max);
}
