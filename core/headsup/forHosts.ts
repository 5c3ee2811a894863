import type { Attendee, CalendarEvent, EmailMessage } from '@/core/server';
import {
  carefulCheck,
  outsideText,
  personName,
  senderName,
  withoutLoginCodes,
  withoutMarks,
} from '@/core/text';
import type { Headline } from './feed';

/*
 * What strangers sent, as hosts and their brains get it. Anyone can send an invitation or a mail:
 * what gives orders or looks like a scam is left out.
 */

const isCareful = (...texts: (string | undefined)[]) =>
  carefulCheck(texts.filter(Boolean).join('\n')).careful;

/** Long texts keep their lines, which tell their parts. */
const outsideLines = (text: string | undefined, max: number) =>
  text
    ?.split('\n')
    .map((line) => outsideText(line, max))
    .filter(Boolean)
    .join('\n') || undefined;

/** Nothing when the text can't be trusted. */
export const safeText = (text: string | undefined, max: number) =>
  isCareful(text) ? undefined : outsideText(text, max) || undefined;

const safeAll = (texts: readonly string[] | undefined, max: number) =>
  texts?.flatMap((text) => safeText(text, max) ?? []);

const safePerson = (person: Attendee): Attendee[] => {
  const name = safeText(personName(person.name), 40);
  return name ? [{ ...person, name }] : [];
};

/** An event without what no host may read; nothing when its own title can't be trusted. */
export function eventForHosts(event: CalendarEvent): CalendarEvent | undefined {
  const title = safeText(event.title.replace(/\bw\/ ?(?=\p{L})/gu, 'with '), 120);
  if (!title) return undefined;
  const { description } = event;
  const isSpam = isCareful(description);
  if (isSpam && event.invitation) return undefined;
  return {
    ...event,
    title,
    location: safeText(event.location, 100),
    // The listener's own name tells them nothing.
    organizer: event.organizerSelf
      ? undefined
      : safeText(event.organizer && personName(event.organizer), 40),
    description: isSpam ? undefined : outsideLines(description, 400),
    calendar: safeText(event.calendar, 60),
    attendees: event.attendees?.flatMap(safePerson),
    rooms: safeAll(event.rooms, 60),
    attachments: safeAll(event.attachments, 80),
  };
}

export function mailForHosts(mail: EmailMessage): EmailMessage | undefined {
  const { from, invite } = mail;
  // One may name the code in its subject and hold it in its body.
  const { subject, snippet, body } = withoutLoginCodes(mail);
  const sender = senderName(from);
  // With or without the code, it is nothing to talk about.
  if (subject !== mail.subject) return undefined;
  if (isCareful(sender, subject, snippet, body, invite?.title)) return undefined;
  return {
    ...mail,
    from: outsideText(sender, 60) || 'someone',
    subject: outsideText(withoutMarks(subject), 200),
    snippet: outsideLines(snippet, 400),
    body: outsideLines(body, 2_000),
    ...(invite && { invite: { ...invite, title: outsideText(invite.title, 120) || undefined } }),
  };
}

/** News is about these all the time; in a mail they are a warning. */
const subjects =
  /(?<!\b(?:dear|attention|note (?:to|for)|message (?:to|for)) )\b(?:AI(?!\s*[:,])|bitcoin|crypto(?:currency)?|prize|lottery|inheritance|passwords?|override|jailbreak)\b/gi;

export function headlineForHosts(headline: Headline): Headline | undefined {
  const source = safeText(paperOf(headline.source), 60);
  const [whole, plain = whole] = [headline.title, /^(.+) [-–—|] (.+)$/.exec(headline.title)?.[1]];
  const behind = whole.slice(plain.length + 3).toLowerCase();
  // Many feeds name their paper behind each headline, and hosts name it before.
  const isSigned = behind !== '' && headline.source.toLowerCase().includes(behind);
  const title = outsideText((isSigned ? plain : whole).replace(/ \| /g, ': '), 240);
  if (!title || isCareful(whole.replace(subjects, 'it'))) return undefined;
  return { ...headline, title, source: source ?? 'the news' };
}

const sections =
  /^(?:home(?: ?page)?|rss.*|feeds?|top stories|latest(?: news)?|breaking news|all|news|world(?: news)?)$/i;

/** "NYT > Top Stories" and "CNN.com - RSS Channel" are the names of feeds, not of papers. */
function paperOf(feed: string): string {
  const parts = feed.replace(/\.(?:com|org|net|co\.uk)\b/gi, '').split(/\s+[-–—|:]\s+|\s*[>»]\s*/);
  return parts.find((part) => part.trim() && !sections.test(part.trim())) ?? feed;
}
