/*
 * Picks what of a context packet deserves research and returns it as one list sorted by priority.
 * Each item joins a scripted dossier, which gives it key, version, kind and title, with a JSON
 * text of the known facts for the research prompt. Events are scored by several conditions, while
 * mails and headlines get fixed priorities.
 */
import { longDateTime } from '@/core/brains';
import type { CalendarEvent, EmailMessage, Headline } from '@/core/headsup';
import type { ContextPacket } from '@/core/memory';
import { hourMs, isReadOnlyCalendar } from '@/core/text';
import { isOpenInvitation, relatedEmails } from './details';
import { emailDossier, eventDossier, newsDossier } from './scriptedDossiers';
import type { Dossier, ResearchItem } from './types';

/** What research reads of a context packet. */
export type ResearchPacket = Pick<ContextPacket, 'calendar' | 'email' | 'news'>;

/**
 * Adds to a base of 60. An unanswered invitation with a description that starts in two hours gets
 * 60 + 20 + 25 + 10 = 115; an all-day event of a read-only calendar twenty hours away gets 60 - 30
 * - 30 = 0. An event already under way has a negative distance and so counts as near.
 */
function eventPriority(event: CalendarEvent, now: number): number {
  const boosts: [unknown, number][] = [
    [event.start - now < 6 * hourMs, 20],
    [isOpenInvitation(event), 25],
    [event.description || event.guests || event.attendees?.length, 10],
    [event.allDay, -30],
    [isReadOnlyCalendar(event), -30],
  ];
  return boosts.reduce((sum, [applies, points]) => (applies ? sum + points : sum), 60);
}

/** JSON leaves out what a source does not say. */
function eventKnown(event: CalendarEvent, mails: readonly EmailMessage[]): string {
  const { id, title, start, allDay, location, calendar, description, organizer } = event;
  const { guests, attendees, myResponse, invitation, attachments, recurrence, links } = event;
  const related = relatedEmails(event, mails)
    .slice(0, 2)
    .map(({ id, from, subject, body, snippet }) => {
      // An empty body falls back to the snippet, and the cut bounds what each related mail adds to
      // the prompt.
      return { id, from, subject, text: (body || snippet || '').slice(0, 400) };
    });
  return JSON.stringify({
    id,
    title,
    start: allDay ? new Date(start).toDateString() : longDateTime(start),
    allDay,
    location,
    calendar,
    description,
    organizer,
    guests,
    attendees,
    myResponse,
    invitation,
    attachments,
    recurrence,
    links,
    video: event.video?.provider,
    relatedEmails: related.length > 0 ? related : undefined,
  });
}

function mailKnown(mail: EmailMessage): string {
  const { id, from, subject, at, body, snippet, threadSize, invite, links } = mail;
  return JSON.stringify({
    id,
    from,
    subject,
    at: longDateTime(at),
    ...(body ? { text: body } : { snippet }),
    messagesInThread: threadSize,
    invitation: invite,
    links,
  });
}

const item = (scripted: Dossier, known: string, priority: number): ResearchItem => {
  const { key, version, kind, title } = scripted;
  return { key, version, kind, title, known, priority, scripted };
};

/** What of a packet is worth knowing more about, the most pressing first. */
export function researchItems(packet: ResearchPacket, now = Date.now()): ResearchItem[] {
  const { calendar = [], email = [], news = [] } = packet;
  // Running events stay in, and one without an end is taken to last an hour.
  const events = calendar.filter(
    ({ start, end = start + hourMs }) => start <= now + 36 * hourMs && end >= now,
  );
  // The cut comes before the filter: just the first six mails are considered, however few of them
  // qualify.
  const mails = email.slice(0, 6).filter(({ important, invite }) => important || invite);
  const headlines = news.slice(0, 2).filter(({ url }) => url);
  // Events get the whole mail list, so a mail that is no item itself can still be found as
  // related. The sort is stable: at equal priority events stay before mails, and mails before
  // headlines.
  return [
    ...events.map((event) =>
      item(eventDossier(event, email, now), eventKnown(event, email), eventPriority(event, now)),
    ),
    ...mails.map((mail) => item(emailDossier(mail, now), mailKnown(mail), mail.invite ? 40 : 50)),
    ...headlines.map((headline) => {
      // The link stays out of the known facts; the id is what the news_article lookup takes.
      const { id, title, source }: Headline = headline;
      return item(newsDossier(headline, now), JSON.stringify({ id, title, source }), 30);
    }),
  ].sort((a, b) => b.priority - a.priority);
}
