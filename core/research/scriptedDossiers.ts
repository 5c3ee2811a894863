/*
 * Builds dossiers from the bare fields of an event, a mail or a headline, without asking a brain.
 * The three exported builders return the same shape, marked as scripted, with a key for the item
 * and a version that tells whether it changed. Optional fields are left out instead of being set
 * to empty lists, so a reader can test for their presence.
 */
import type { CalendarEvent, EmailMessage, Headline, NamedLink } from '@/core/headsup';
import { attendeeAnswerWords, clipText, senderName } from '@/core/text';
import { isOpenInvitation, relatedEmails } from './details';
import type { Dossier } from './types';

/** Stands for the state of an event: researched again when it changes. */
function eventVersion(event: CalendarEvent): string {
  const { updated, start, title, description = '', guests = 0 } = event;
  // Without an update time, the visible parts make the version: start 5, title "Lunch", no
  // description and no guests give "5|Lunch|0|0".
  return updated ? String(updated) : [start, title, description.length, guests].join('|');
}

function eventWho({ organizer, attendees = [] }: CalendarEvent): string[] {
  // The organizer is dropped here because the line below puts that name first from its own field;
  // the listener is dropped too. At most eight others remain.
  const others = attendees
    .filter((guest) => !guest.self && !guest.organizer)
    .slice(0, 8)
    .map(({ name, status }) => `${name} (${attendeeAnswerWords[status]})`);
  return [...(organizer ? [`${organizer} (organizer)`] : []), ...others];
}

function plainAbout({ recurrence, calendar, location }: CalendarEvent): string {
  // Missing parts are filtered out before joining: a weekly event on a calendar named Work without
  // a location reads "A weekly event on the Work calendar."
  const parts = [
    recurrence ? `A ${recurrence} event` : 'An event',
    calendar && `on the ${calendar} calendar`,
    location && `at ${location}`,
  ];
  return `${parts.filter(Boolean).join(' ')}.`;
}

/**
 * `bare` marks filler, so that it is not taken for something a source said.
 */
const saidOr = (said: string, filler: string): Pick<Dossier, 'about' | 'bare'> =>
  said ? { about: said } : { about: filler, bare: true };

export function eventDossier(
  event: CalendarEvent,
  mails: readonly EmailMessage[],
  now: number,
): Dossier {
  const { video, links = [], link, attachments = [], description } = event;
  const related = relatedEmails(event, mails);
  const who = eventWho(event);
  // The order is the video call, up to three links of the event, then the calendar's own page.
  const found: NamedLink[] = [
    ...(video ? [{ url: video.url, label: video.provider }] : []),
    ...links.slice(0, 3),
    ...(link ? [{ url: link, label: 'Open in calendar' }] : []),
  ];
  // A missing description is raised only if no related mail could fill the gap.
  const questions = [
    ...(isOpenInvitation(event) ? ['The invitation is not answered yet.'] : []),
    ...(description || related.length > 0 ? [] : ['The event has no description.']),
  ];
  const prepare = attachments.slice(0, 3).map((name) => `Look at ${name}`);
  return {
    key: `calendar:${event.id}`,
    version: eventVersion(event),
    kind: 'calendar',
    title: event.title,
    ...saidOr(clipText(description), plainAbout(event)),
    ...(who.length > 0 && { who }),
    ...(prepare.length > 0 && { prepare }),
    ...(found.length > 0 && { links: found }),
    ...(questions.length > 0 && { questions }),
    sources: [
      'The calendar event',
      ...related.slice(0, 2).map(({ from }) => `Email from ${senderName(from)}`),
    ],
    by: 'scripted',
    at: now,
  };
}

export function emailDossier(mail: EmailMessage, now: number): Dossier {
  // The id serves as the version too, so a mail's version stays the same for as long as its id
  // does.
  const { id, from, subject, body, snippet, links = [] } = mail;
  const sender = senderName(from);
  return {
    key: `email:${id}`,
    version: id,
    kind: 'email',
    title: subject,
    ...saidOr(clipText(body || snippet), `A message from ${sender}.`),
    who: [sender],
    ...(links.length > 0 && { links: links.slice(0, 3) }),
    sources: ['The email'],
    by: 'scripted',
    at: now,
  };
}

/**
 * The key is the headline's id without a prefix. researchOne reads the first link here and permits
 * a web search for news only when there is none.
 */
export function newsDossier({ id, title, source, url }: Headline, now: number): Dossier {
  return {
    key: id,
    version: id,
    kind: 'news',
    title,
    about: `${source} headline: ${title}.`,
    ...(url && { links: [{ url, label: source }] }),
    sources: ['The headline'],
    by: 'scripted',
    at: now,
  };
}
