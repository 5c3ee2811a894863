/*
 * Settles who speaks after the last line, trying first what needs no model: a host addressed in
 * the text, then the only other host when the line is marked as a question. Otherwise it gathers
 * the recent talk and, unless that touches the listener, puts it to the decision model.
 */
import { activeDecisionConnection, decide } from '@/core/brains';
import type { Host } from '@/core/db';
import { addressedHostInLine, asksSomething } from '../parse/addressed';
import { heardLines } from '../showMemory/brief';
import { isShareableShowText, mentionsListenerDetails } from '../showMemory/publicTalk';
import type { BreakLine, BreakPacket } from '../types';

/** Who answers the last line: a host, nobody, or whoever picks it up in a later break. */
export async function nextSpeaker(
  hosts: readonly Host[],
  packet: BreakPacket,
  lines: readonly BreakLine[],
  signal?: AbortSignal,
): Promise<Host | 'defer' | undefined> {
  const last = lines.at(-1);
  const others = hosts.filter(({ id }) => id !== last?.hostId);
  const [first] = others;
  if (!last || !first) return undefined;
  const asks = last.showCue === 'ask';
  const addressed = addressedHostInLine(last.text, others);
  if (addressed) return addressed;
  if (asks && others.length === 1) return first;

  // An entry counts only if each host of this break spoke it or was in its audience, so nobody
  // reacts to talk they missed.
  const history = (packet.showBrief?.history ?? []).filter(({ speaker, audience }) =>
    hosts.every(({ id }) => id === speaker || audience.includes(id)),
  );
  const heard = [...history, ...heardLines(lines, hosts)].slice(-8);
  // The decision model may run elsewhere: it hears only what is the hosts' own.
  const isPrivate =
    lines.some(({ items, asks: listAsks }) => items?.length || listAsks?.length) ||
    heard.some(({ text }) => !isShareableShowText(text) || mentionsListenerDetails(text, packet));
  // This ends the talk even when the last line asks something.
  if (isPrivate) return undefined;

  try {
    const connection = await activeDecisionConnection();
    if (connection.kind === 'off') {
      if (asks) return 'defer';
      // With no model, an opening line that asks nothing gets one reply; from two lines on the
      // talk ends.
      return lines.length === 1 && !asksSomething(last.text) ? first : undefined;
    }
    const decision = await decide(
      connection,
      {
        candidates: others.map(({ name }) => name),
        heard: heard.map(({ name, text }) => ({
          name: name.slice(0, 100),
          text: text.slice(0, 600),
        })),
      },
      signal,
    );
    // Candidates count from zero: with Leo and Nia as the others, "h1" is Nia. A reply of another
    // form gives NaN as the index, so nobody goes on.
    return decision === 'defer' ? decision : others[Number(/^h(\d+)$/.exec(decision)?.[1])];
  } catch {
    // No decision ends the talk, never the break.
    return asks ? 'defer' : undefined;
  }
}
