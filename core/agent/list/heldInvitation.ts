/*
 * Recognises mails about invitations that Google has kept out of the calendar, and finds which of
 * them a spoken sentence means. An invitation counts as held only if its mail points to an unknown
 * sender and no calendar event matches it. Matching scores each one by sender, title words and
 * numbers, and gives no answer rather than guess between equals.
 */
import type { CalendarEvent, EmailMessage } from '@/core/headsup';
import { carefulCheck, outsideText } from '@/core/text';
import { listTokens } from '../words';
import { withoutAddress } from './senders';

/** An invitation from someone new, which Google keeps out of the calendar. */
export interface HeldInvitation {
  mailId: string;
  sender: string;
  title?: string;
  address?: string;
}

const someoneNew = 'someone new';
const unknownSender = /^\s*invitation from an unknown sender\s*:?\s*/i;

export const heldInvitationSentence = ({ sender }: HeldInvitation): string =>
  `That invitation from ${sender} isn't in your calendar yet, because Google holds invitations from new senders. Open the email to answer it.`;

/**
 * Word order and repeats don't matter, but two titles without usable words are never the same.
 */
function sameTitle(a: string, b: string): boolean {
  const [left, right] = [new Set(listTokens(a)), new Set(listTokens(b))];
  return left.size > 0 && left.size === right.size && [...left].every((token) => right.has(token));
}

export function heldInvitation(
  { id, from, address, subject, invite }: EmailMessage,
  events: readonly CalendarEvent[],
): HeldInvitation | undefined {
  // A missing method passes as a request; cancellations and replies do not.
  if (!invite || (invite.method && invite.method.toLowerCase() !== 'request')) return undefined;
  if (!invite.unknownSender && !unknownSender.test(subject)) return undefined;
  // Without a title of its own, "Invitation from an unknown sender: Roof repair 12 @ Fri Mar 6"
  // gives "Roof repair 12".
  const title =
    invite.title ||
    subject
      .replace(unknownSender, '')
      .replace(/ @ .*$/s, '')
      .trim();
  const isThere = events.some(
    (event) =>
      (invite.eventId && event.id.endsWith(`:${invite.eventId}`)) ||
      (title && sameTitle(event.title, title)),
  );
  if (isThere) return undefined;
  const name = withoutAddress(from);
  // A bare address or a suspicious name is not repeated; the sender is then called "someone new".
  const known = name && !name.includes('@') && !carefulCheck(name).careful;
  return {
    mailId: id,
    sender: (known && outsideText(name, 40)) || someoneNew,
    ...(title && { title }),
    ...(address && { address: address.toLowerCase() }),
  };
}

/**
 * These words fit nearly any invitation, so they must not score when they happen to occur in a
 * title.
 */
const invitationWords = new Set(
  listTokens(`accept accepted decline declined invite invitation invited rsvp respond answer reply
meeting event yes no maybe going attend please the that this from new unknown sender`),
);
const thatInvitation = /\b(?:the|that|this|my|new) (?:invite|invitation)\b/i;
const numbersIn = (text: string) => new Set(text.match(/\d+/g));

/** Which of the held invitations the listener speaks of, and whether their words name it. */
export function matchHeldInvitation(
  said: string,
  invitations: readonly HeldInvitation[],
): { held: HeldInvitation; byWords: boolean } | undefined {
  const words = new Set(listTokens(said));
  const numbers = numbersIn(said);
  // Dropping the possessive lets "Ben's" match the sender Ben.
  const spoken = new Set(
    said
      .toLowerCase()
      .replace(/['‘’]s(?!\p{L})/gu, '')
      .match(/\p{L}+/gu),
  );
  const scored = invitations
    .map((held) => {
      const name = held.sender.toLowerCase().match(/\p{L}+/u)?.[0] ?? '';
      const named = name.length > 1 && name !== 'someone' && spoken.has(name);
      const { title = '' } = held;
      const shared = [...new Set(listTokens(title))].filter(
        (token) => words.has(token) && !invitationWords.has(token),
      );
      const sameNumbers = [...numbersIn(title)].filter((number) => numbers.has(number));
      // A name outweighs one shared title word but not two: 1.5 against 1 or 2.
      return { held, score: (named ? 1.5 : 0) + shared.length + sameNumbers.length };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score);

  const [best] = scored;
  // With nothing to go by, "accept the invitation" is enough only when a single one is held.
  if (!best) {
    const [only, ...others] = invitations;
    return only && !others.length && thatInvitation.test(said)
      ? { held: only, byWords: false }
      : undefined;
  }
  const { sender } = best.held;
  // A tie is settled only if all the tied invitations have the same named sender; the first in the
  // given order then wins, as the sort is stable. Ties between unnamed senders stay open.
  const equals = scored.filter(({ score }) => score === best.score);
  const oneSender = sender !== someoneNew && equals.every(({ held }) => held.sender === sender);
  return equals.length === 1 || oneSender ? { held: best.held, byWords: true } : undefined;
}
