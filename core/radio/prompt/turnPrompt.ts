/*
 * Builds what is sent to a brain when each host writes a single line at a time, instead of one
 * brain writing the whole break. turnPrompt gives the rules and the task for line number at,
 * counted from zero, and turnHistory gives the dialogue so far as a chat, which the prompt refers
 * to from the second line on. Since every line comes from a separate request, the small hint
 * functions tell each one what belongs to it and what it must leave to another line.
 */
import type { BrainMessage } from '@/core/brains';
import type { Host, Station } from '@/core/db';
import { requestIsNext } from '../plan/planBreak';
import { timeMark } from '../plan/timeMark';
import { heardLines } from '../showMemory/brief';
import type { BreakLine, BreakPacket, BreakPlan } from '../types';
import { freshCatchphrases, hostProfile, neverMentionList, wordsPerLine } from './hostProfile';
import { speakingRules } from './rules';
import { contextBlocks, joinBlocks, neverBlock, type Prompt } from './scriptPrompt';
import { breakTask } from './task';

/** A requested song is named once in a break; each host writes only one line of it. */
function requestNaming(plan: BreakPlan, packet: BreakPacket, at: number): string {
  if (!plan.request?.found) return '';
  if (plan.kind !== 'callin' || requestIsNext(plan, packet)) {
    return at === plan.lines - 1
      ? ' Name their requested song here (the only time in this break).'
      : ' Do not name the requested song in this line (the last line does).';
  }
  return at === 0
    ? ' Name their requested song here, once.'
    : ' Their requested song was already named: do not name it again.';
}

/** The music starts on the last words, so no earlier line may announce it. */
const nextSongHint = (plan: BreakPlan, { songAfter }: BreakPacket, at: number): string =>
  plan.intro && songAfter && at < plan.lines - 1
    ? ' Do not announce the next song (only the last line does).'
    : '';

function timeCheckHint({ topics, lines }: BreakPlan, at: number): string {
  if (!topics.includes('time')) return '';
  return at === lines - 1
    ? ` You give the time check here: write ${timeMark} where the time goes (it is put in on air), once.`
    : ' Do not say the time (the last line does).';
}

/** One request that writes the next line of a conversation. */
export function turnPrompt(
  station: Station,
  hosts: readonly Host[],
  speaker: Host,
  plan: BreakPlan,
  packet: BreakPacket,
  at: number,
): Prompt {
  // Falls back to the speaker as given if no profile comes back.
  const [profile = speaker] = freshCatchphrases([speaker], packet);
  const others = hosts
    .filter(({ id }) => id !== speaker.id)
    .map(({ name, tagline }) => `${name} (${tagline || 'co-host'})`);
  const isLast = at === plan.lines - 1;
  const last = isLast ? ` (the last line${plan.intro ? ': introduce the next song' : ''})` : '';
  // The opener sentence of breakTask is switched off with false: it speaks of all hosts, while
  // this request is for one of them.
  return {
    system: joinBlocks(
      `You are ${speaker.name}, a host on the music radio station ${station.name} (${station.frequency} FM), live on air.`,
      hostProfile(profile, speaker.id === hosts[0]?.id ? 'lead' : 'co-host'),
      others.length > 0 && `On the mic with you: ${others.join(', ')}.`,
      `RULES:\n${speakingRules(packet, wordsPerLine(station), plan)}`,
      neverBlock(neverMentionList([speaker], packet)),
      `OUTPUT: only the words ${speaker.name} says next, nothing else (no name label, no quotes).`,
    ),
    user: joinBlocks(
      contextBlocks(station, hosts, plan, packet),
      `THE BREAK PLAN: ${breakTask(plan, hosts, packet, false)}`,
      at ? 'Continue from the attributed dialogue in your chat.' : 'You open the break.',
      `Write line ${at + 1} of ${plan.lines}${last}. Reply to what was just said if anything was.${requestNaming(plan, packet, at)}${nextSongHint(plan, packet, at)}${timeCheckHint(plan, at)}`,
    ),
  };
}

/** The show so far as this host's own chat: their words, and what they heard. */
export function turnHistory(
  speaker: Pick<Host, 'id'>,
  hosts: readonly Pick<Host, 'id' | 'name'>[],
  { showBrief }: Pick<BreakPacket, 'showBrief'>,
  lines: readonly BreakLine[],
): BrainMessage[] {
  // Earlier breaks come before the lines of this one, and a host gets only what they said or were
  // in the audience for.
  const heard = [
    ...(showBrief?.history ?? []).filter(
      (entry) => entry.speaker === speaker.id || entry.audience.includes(speaker.id),
    ),
    ...heardLines(lines, hosts),
  ];
  const messages: BrainMessage[] = [];
  // Joins neighbours of the same role, so roles strictly alternate: two lines by co-hosts become
  // one user message of two rows.
  const add = (role: 'user' | 'assistant', content: string) => {
    const last = messages.at(-1);
    if (last?.role === role) last.content += `\n${content}`;
    else messages.push({ role, content });
  };
  // Keeps the chat from starting with an assistant message when the host spoke first.
  if (heard[0]?.speaker === speaker.id) add('user', 'Previously on this station:');
  for (const { speaker: id, name, text } of heard) {
    if (id === speaker.id) add('assistant', text);
    else add('user', `Heard ${name}: ${text}`);
  }
  return messages;
}
