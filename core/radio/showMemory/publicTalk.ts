/*
 * Decides which talk is about the show and which touches the listener. isPublicTalk judges the
 * plan of a break, mentionsListenerDetails holds a finished line against the packet's personal
 * data, and isShareableShowText checks a text by itself.
 */
import { checkCard } from '@/core/memory';
import { contentTokens } from '@/core/text';
import { holdsName } from '../parse/plainWords';
import type { BreakPacket, BreakPlan, Segment } from '../types';

/**
 * One item from outside this list, such as weather, makes the whole plan non-public.
 */
const publicSegments: readonly Segment[] = ['songs', 'funFacts', 'time'];
const publicKinds: readonly BreakPlan['kind'][] = ['regular', 'opening', 'stream'];

/** Talk among the hosts: nothing of the listener's life, nothing the listener asked for. */
export const isPublicTalk = (plan: BreakPlan): boolean =>
  publicKinds.includes(plan.kind) &&
  plan.items.every(({ segment }) => publicSegments.includes(segment)) &&
  !(plan.rundown || plan.callIn || plan.action || plan.focus) &&
  !(plan.notion || plan.memory || plan.followUp || plan.request);

export const isShareableShowText = (text: string) => checkCard(text).ok;

/** Everything in a packet that belongs to the listener. */
function listenerDetails(packet: Partial<BreakPacket>): (string | undefined)[] {
  // Absent parts of the packet add nothing. A new personal field has to be listed here, or lines
  // that repeat it go unnoticed.
  const { listener, memory, tracker, listAnswers } = packet;
  return [
    ...[listener?.name, listener?.callMe, listener?.about],
    ...(packet.email ?? []).flatMap((mail) => [
      mail.from,
      mail.address,
      mail.subject,
      mail.snippet,
      mail.body,
    ]),
    ...(packet.lifeEvents ?? []).map(({ title }) => title),
    ...(packet.calendar ?? []).flatMap((event) => [
      event.title,
      event.location,
      event.description,
      event.organizer,
    ]),
    ...(packet.notes ?? []),
    ...(memory ? [...memory.facts, ...memory.recently] : []),
    ...(tracker?.lines ?? []),
    ...(listAnswers?.lines ?? []),
    ...(packet.reminders ?? []).map(({ text }) => text),
  ];
}

/** Whether a line gives away anything of the listener's, word for word or in substance. */
export function mentionsListenerDetails(text: string, packet: Partial<BreakPacket>): boolean {
  const said = new Set(contentTokens(text));
  return listenerDetails(packet).some((detail) => {
    const known = detail?.trim();
    if (!known) return false;
    if (holdsName(text, known)) return true;
    const tokens = [...new Set(contentTokens(known))];
    const shared = tokens.filter((token) => said.has(token)).length;
    // Longer details need three shared words, two-word details both; a single word counts only
    // through holdsName. "We already love this harbor song." shares just "harbor" with "Lease for
    // the harbor flat" and passes.
    return tokens.length >= 2 && shared >= Math.min(3, tokens.length);
  });
}
