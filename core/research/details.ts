import type { CalendarEvent, EmailMessage } from '@/core/headsup';
import { attendeeAnswerWords, clipText, isReadOnlyCalendar, senderName } from '@/core/text';
import type { Dossier } from './types';

const isText = (part: string | number | false | undefined): part is string =>
  typeof part === 'string' && part !== '';

/** Who is invited and what they said, without the listener. */
export function guestList(event: CalendarEvent, max = 5): string | undefined {
  const guests = (event.attendees ?? []).filter((guest) => !guest.self);
  if (guests.length === 0) return event.organizer && `${event.organizer} (organizer)`;
  const shown = guests.slice(0, max).map(({ name, organizer, status }) => {
    const notes = [organizer && 'organizer', attendeeAnswerWords[status]].filter(Boolean);
    return `${name} (${notes.join(', ')})`;
  });
  // The invited number counts the listener, and the calendar names only the first guests.
  const more = (event.guests ?? guests.length + 1) - 1 - shown.length;
  return [...shown, ...(more > 0 ? [`and ${more} more`] : [])].join(', ');
}

/** The mails that brought an event or speak of it. */
export function relatedEmails(
  event: CalendarEvent,
  mails: readonly EmailMessage[],
): EmailMessage[] {
  const id = event.id.slice(event.id.lastIndexOf(':') + 1);
  // Occurrences of a Google series carry their date behind the id of the series.
  const seriesId = id.replace(/_\d{8}(?:T\d{6}Z)?$/, '');
  const title = event.title
    .toLowerCase()
    .replace(/^\s*(?:updated )?invitation:\s*/, '')
    .trim();
  return mails.filter(({ invite, subject }) => {
    const invited = invite?.eventId;
    if (invited && (invited === id || invited === seriesId || id.startsWith(`${invited}_`))) {
      return true;
    }
    if (invite?.uid && invite.uid === event.uid) return true;
    return title.length >= 6 && subject.toLowerCase().includes(title);
  });
}

/** The listener was invited and has not answered yet. */
export function isOpenInvitation({ invitation, myResponse = 'needsAction' }: CalendarEvent) {
  return Boolean(invitation) && myResponse === 'needsAction';
}

function eventNotes(event: CalendarEvent): string[] {
  const { organizer = 'someone', myResponse, video, recurrence, attachments } = event;
  return [
    isOpenInvitation(event)
      ? `${organizer} invited the listener and they have not answered yet`
      : myResponse === 'tentative' && 'the listener said maybe',
    video && `it is a ${video.provider} call (never read the link)`,
    recurrence && `it repeats ${recurrence}`,
    attachments?.length && `attached: ${attachments.slice(0, 2).join(', ')}`,
  ].filter(isText);
}

const toPrepare = (dossier: Dossier | undefined) => dossier?.prepare?.slice(0, 2).join('; ');

/** What a break's prompt says of an event, beyond its title and time. */
export function eventDetailLines(
  event: CalendarEvent,
  mails: readonly EmailMessage[] = [],
  dossier?: Dossier,
): string[] {
  const about = dossier?.about || clipText(event.description, 2, 220);
  const guests = guestList(event);
  const invited = (event.guests ?? 0) > 1 ? ` (${event.guests} invited)` : '';
  const notes = eventNotes(event);
  const prepare = isReadOnlyCalendar(event) ? undefined : toPrepare(dossier);
  const mail = relatedEmails(event, mails).find(({ body, invite }) => body && !invite);
  return [
    about && `WHAT IT IS ABOUT: ${about}`,
    guests && `WHO: ${guests}${invited}.`,
    notes.length > 0 && `ALSO: ${notes.join('; ')}.`,
    prepare
      ? `TO PREPARE: ${prepare}.`
      : mail && `RELATED EMAIL from ${senderName(mail.from)}: ${clipText(mail.body, 2, 200)}`,
  ].filter(isText);
}

function invitationLine({ method, answer, title }: NonNullable<EmailMessage['invite']>): string {
  const what =
    method === 'cancel'
      ? 'cancellation'
      : method === 'reply'
        ? `answer (${answer || 'replied'})`
        : 'invitation';
  return `It is a calendar ${what}${title ? ` for ${title}` : ''}.`;
}

/** What a break's prompt says of a mail, beyond its sender and subject. */
export function emailDetailLines(mail: EmailMessage, dossier?: Dossier): string[] {
  const says = dossier?.about || clipText(mail.body, 2, 220);
  const prepare = toPrepare(dossier);
  const { threadSize = 0 } = mail;
  return [
    says && `WHAT IT SAYS: ${says}`,
    mail.invite && invitationLine(mail.invite),
    threadSize > 2 && `It is part of a conversation of ${threadSize} messages.`,
    prepare && `TO DO: ${prepare}.`,
  ].filter(isText);
}

/** What a break's prompt says of a headline whose article was read. */
export function articleLine(dossier: Dossier | undefined): string[] {
  return dossier?.by === 'ai' && dossier.about ? [`WHAT THE ARTICLE SAYS: ${dossier.about}`] : [];
}
