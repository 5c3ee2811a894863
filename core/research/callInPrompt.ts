/*
 * Builds the system and user prompts for a host's brain that answers a call. Each item becomes a
 * numbered block: a first line with its key, kind and title, then indented lines for what the
 * hosts said, heads-up, article, notes, event and email. The helpers return undefined when they
 * have nothing to tell, and such lines are filtered out. Text from outside goes through
 * outsideText with a length limit.
 */
import { eventPhrase, factsRule, markFacts, outsideText, senderName } from '@/core/text';
import type { AskableItem } from './askable';
import { guestList, isOpenInvitation } from './details';

const quoted = (text: string) => `"${text}"`;

/**
 * The event and mail ids are written out because the brain needs them for its lookups. A note that
 * begins with the fact is left out, as it would tell the same thing twice.
 */
function headsUpLine({ headsUp }: AskableItem): string | undefined {
  if (!headsUp) return undefined;
  const { kind, fact, source, note, eventId, mailId } = headsUp;
  // Each part brings its own leading space, hence the join without a separator.
  return [
    `Heads-up (${kind}): ${fact}`,
    source && ` The calendar's notice says: ${source}`,
    note && !note.startsWith(fact) && ` What the hosts found out: ${note}`,
    eventId && ` (event id ${eventId})`,
    mailId && ` (email id ${mailId})`,
  ]
    .filter(Boolean)
    .join('');
}

/**
 * A dossier without any of the three fields gives no line, so that the prompt holds no bare
 * "Notes:".
 */
function notesLine({ dossier }: AskableItem): string | undefined {
  if (!dossier) return undefined;
  const { about, who = [], prepare = [] } = dossier;
  const notes = [
    about,
    who.length > 0 && `Who: ${who.join(', ')}.`,
    prepare.length > 0 && `Prepare: ${prepare.join('; ')}.`,
  ].filter(Boolean);
  return notes.length ? `Notes: ${notes.join(' ')}` : undefined;
}

function eventLine({ event }: AskableItem): string | undefined {
  if (!event) return undefined;
  const guests = guestList(event, 8);
  // Missing facts turn falsy and are filtered out, so an event with just a place reads "Event:
  // place: Room 2".
  const facts = [
    event.description && `description: ${outsideText(event.description, 300)}`,
    guests && `guests: ${guests}`,
    event.video && `video call: ${event.video.provider}`,
    event.location && `place: ${event.location}`,
    isOpenInvitation(event) && 'the listener has not answered the invitation',
  ].filter(Boolean);
  return facts.length > 0 ? `Event: ${facts.join('; ')}` : undefined;
}

/** One item as the answering brain reads it, with the ids its lookups take. */
function itemPromptLine(item: AskableItem, number: number, now = Date.now()): string {
  const { key, kind, title, event, email, headline, said, article, dossier } = item;
  // The event wins over the mail and the headline, so a heads-up with both an event and a mail
  // shows the event's time.
  const detail = event
    ? eventPhrase(event, now)
    : email
      ? `from ${senderName(email.from)}`
      : headline?.source;
  // A scripted dossier does not count as having read the story, so the hint to use news_article
  // stays for it.
  const onlyHeadline = headline && !article && dossier?.by !== 'ai';
  // For a headline this reads "1. [news:1] NEWS: Bridge opens (Daily)".
  const first = `${number}. [${key}] ${kind.toUpperCase()}: ${title}${detail ? ` (${detail})` : ''}`;
  const more = [
    said && `The hosts said: ${quoted(said.slice(0, 220))}`,
    headsUpLine(item),
    onlyHeadline &&
      `(Only the headline is known: news_article with id ${headline.id} reads the article.)`,
    article && `The article says: ${outsideText(article, 1_800)}`,
    notesLine(item),
    eventLine(item),
    email?.body && `Email text: ${outsideText(email.body, 400)}`,
  ].filter(Boolean);
  // Every further line starts with a line break and three spaces, which keeps it visibly under its
  // item's number.
  return [first, ...more.map((line) => `\n   ${line}`)].join(' ');
}

/** What a host's brain is told when the listener calls in with a question. */
export function callInPrompt(
  host: string,
  question: string,
  items: readonly AskableItem[],
  now = Date.now(),
  memoryLines: readonly string[] = [],
): { system: string; user: string } {
  // Holds the fixed rules and the host's name; the question and the items stay in the user prompt.
  const system = [
    `You are ${host}, live on the radio. Your listener just called in with a question about something the hosts talked about, or about their day.`,
    'Find the real answer. Use the ITEMS first; look things up when they do not have it (the event in full, the email or its thread, the article behind a headline, the shared notes, what you remember about the listener and what they said on the radio lately).',
    'WHAT YOU REMEMBER is what the listener told you before (it may be out of date); use it when the question is about it.',
    'Answer in one to four short plain sentences, specific and true to the sources: names, times, what it says. If you cannot find it, say so plainly; never guess.',
    'Never read out web links, email addresses, phone numbers or codes: say "there is a Google Meet link" instead.',
    `${factsRule} So is what a lookup returns.`,
    'This is spoken: no lists, no markdown. Your final answer is only what you would tell the listener, no labels.',
  ].join('\n');
  // The order is kept as given, and the heading below promises the most recently aired first, so
  // callers must pass the items in that order.
  const lines = items.map((item, i) => itemPromptLine(item, i + 1, now));
  // The first 21 characters of the date string give "Fri Mar 06 2026 10:00" in local time, without
  // seconds and zone. An empty item list is spelled out as "(none)", while an empty memory drops
  // its whole section.
  const user = [
    `THE LISTENER ASKED: ${quoted(question)}`,
    `NOW: ${String(new Date(now)).slice(0, 21)}`,
    markFacts(`ITEMS (the ones on air most recently first):\n${lines.join('\n') || '(none)'}`),
    ...(memoryLines.length > 0
      ? [`WHAT YOU REMEMBER ABOUT THE LISTENER:\n${memoryLines.join('\n')}`]
      : []),
  ].join('\n\n');
  return { system, user };
}
