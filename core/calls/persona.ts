/*
 * Writes the instructions that tell a host who they are and how to talk with the listener. The
 * mode picks the opening lines, and a voice call also gets a rule about goodbyes. The host's own
 * profile, the shared rules and a co-host, if there is one, follow in a fixed order, joined into
 * one text.
 */
import type { Host, Station } from '@/core/db';
import { listRule, memoryRule } from '@/core/memory';
import { hostProfile } from '@/core/radio';
import { factsRule } from '@/core/text';

/** A phone call is spoken; a chat is read while the music plays. */
export type CallMode = 'voice' | 'text';

/**
 * The profile stands behind a label such as `YOU:` here, so a list dash at its very start is cut.
 * Dashes further on stay.
 */
const profile = (host: Host, role: 'lead' | 'co-host') =>
  hostProfile(host, role).replace(/^- /, '');

/** Who the host is in a call or a chat, and how they talk there. */
export function callPersona(
  mode: CallMode,
  station: Pick<Station, 'name'>,
  host: Host,
  listener: string,
  coHost?: Host,
): string {
  const isVoice = mode === 'voice';
  // The two modes differ in what surrounds the words: the music is paused in a call and plays on
  // during a chat, and the host is told so.
  const lines = isVoice
    ? [
        `You are ${host.name}, a host on the radio station ${station.name}. ${listener} called the station and you are live on the phone with them right now. The music is paused while you talk.`,
        'Talk like a radio host on a phone call: warm, quick and natural, in your own style. Reply in one to three short sentences (under 45 words). Only when they ask for details, up to five. It is a conversation: one thing at a time, and a short question back is fine.',
        'This is spoken: no lists, no markdown, no emojis, no stage directions, no name labels.',
      ]
    : [
        `You are ${host.name}, a host on the radio station ${station.name}. ${listener} is messaging the hosts in the station's chat while the music plays.`,
        'Reply like a friendly host texting back: one to four short sentences, plain text, no markdown, no lists, no emojis, no em dashes, no name labels.',
      ];
  // Entries that don't apply are empty strings and are filtered out before the join: a chat
  // without a co-host loses two of them and leaves no blank lines. The two headings in capitals
  // are quoted by name, so their wording has to match the prompt that carries them.
  return [
    ...lines,
    `YOU: ${profile(host, 'lead')}`,
    'The facts below are fresh: answer from them at once, and look things up only for what they lack. Never make up facts, times or names: if you cannot find it, say so plainly.',
    'Never say you will check, look into or get back to something: answer now from the facts, or do the lookup first and then answer.',
    'Never say something was added, booked, scheduled, sent or done unless WHAT JUST HAPPENED or WHAT YOU OFFERED TO DO says it is done.',
    'Never read out web links, email addresses, phone numbers or codes.',
    isVoice
      ? 'Never say goodbye or end the call yourself: the listener hangs up when they are done.'
      : '',
    coHost ? `Your co-host ${coHost.name} is in the studio too. ${profile(coHost, 'co-host')}` : '',
    memoryRule,
    listRule,
    factsRule,
  ]
    .filter(Boolean)
    .join('\n');
}
