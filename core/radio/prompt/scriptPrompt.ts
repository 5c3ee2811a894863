/*
 * Assembles the one request that has a brain write a complete break. The system text holds what
 * governs the writing: hosts, rules, forbidden topics and output format. The user text holds the
 * facts, continuity and recent breaks from contextBlocks, followed by the task. Absent blocks are
 * dropped by joinBlocks.
 */
import type { Host, Station } from '@/core/db';
import { markFacts } from '@/core/text';
import { showContinuityBlock } from '../showMemory/brief';
import type { BreakPacket, BreakPlan } from '../types';
import { factsBlock, recentBreaksBlock } from './facts';
import { freshCatchphrases, hostProfile, neverMentionList, wordsPerLine } from './hostProfile';
import { speakingRules } from './rules';
import { breakTask } from './task';

export interface Prompt {
  system: string;
  user: string;
}

/**
 * Accepts false and undefined so that callers can pass a condition directly; what remains is
 * separated by a blank line.
 */
export const joinBlocks = (...blocks: (string | false | undefined)[]) =>
  blocks.filter(Boolean).join('\n\n');

/**
 * An empty list gives false, which joinBlocks leaves out, so no bare heading appears.
 */
export const neverBlock = (topics: readonly string[]) =>
  topics.length > 0 && `NEVER MENTION: ${topics.join(', ')}.`;

/** What every prompt of a break tells, whoever writes it. */
export const contextBlocks = (
  station: Station,
  hosts: readonly Host[],
  plan: BreakPlan,
  packet: BreakPacket,
) =>
  joinBlocks(
    markFacts(factsBlock(plan, packet, station)),
    showContinuityBlock(packet.showBrief, hosts),
    `RECENT BREAKS (already on air, out of date: do not repeat them or reuse their facts):\n${recentBreaksBlock(packet, hosts)}`,
  );

/** One request that writes the whole break. */
export function scriptPrompt(
  station: Station,
  hosts: readonly Host[],
  plan: BreakPlan,
  packet: BreakPacket,
): Prompt {
  // Stale catchphrases go first, then the order of the hosts sets the roles: index 0 leads and the
  // rest are co-hosts.
  const profiles = freshCatchphrases(hosts, packet).map((host, i) =>
    hostProfile(host, i ? 'co-host' : 'lead'),
  );
  // An example of the JSON, not its length: it shows at most two hosts, as in
  // {"lines":[{"host":"Maya","text":"..."}]}, while plan.lines sets the number of lines.
  const shape = {
    lines: hosts.slice(0, 2).map(({ name }) => ({ host: name, text: '...' })),
  };
  return {
    system: joinBlocks(
      `You write the spoken script for a live break on the music radio station ${station.name} (${station.frequency} FM).`,
      `HOSTS:\n${profiles.join('\n')}`,
      `RULES:\n${speakingRules(packet, wordsPerLine(station), plan)}`,
      neverBlock(neverMentionList(hosts, packet)),
      `OUTPUT: JSON only, exactly ${plan.lines} lines in total, in this shape: ${JSON.stringify(shape)}`,
    ),
    user: joinBlocks(
      contextBlocks(station, hosts, plan, packet),
      `TASK: Write ${plan.lines} lines. ${breakTask(plan, hosts, packet)}`,
    ),
  };
}
