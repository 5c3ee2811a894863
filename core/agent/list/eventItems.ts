/*
 * Turns one calendar event into list proposals: an invitation still to be answered, and up to
 * three things to prepare from its dossier. The event's own text comes from outside, so it goes
 * through carefulCheck first, and the result decides the wording, the flags and whether steps are
 * taken over at all. Both kinds share the same due moment, person and flags.
 */
import type { CalendarEvent } from '@/core/headsup';
import type { ListProposal } from '@/core/memory';
import type { Dossier } from '@/core/research';
import { carefulCheck, hourMs, isReadOnlyCalendar, outsideText, wallParts } from '@/core/text';
import { isoDay } from '../words';

const prepareWithinMs = 48 * hourMs;
const answersInvitation =
  /\b(?:respond|reply|answer|rsvp|accept|decline)\b[^.]{0,40}\b(?:invit|rsvp)|\bresponse(?: status)?(?: as| is)? needs ?action/i;
const rawFields = /\b(?:needsAction|responseStatus|organizerSelf|attendeesOmitted|myResponse)\b/;

/** What an event of the calendar asks of the listener: an answer, and things to prepare. */
export function eventItems(
  event: CalendarEvent,
  dossier: Dossier | undefined,
  now: number,
  tz: string,
): ListProposal[] {
  const { id, title, organizer, start, end, allDay, link, source, myResponse } = event;
  // An event without an end counts as over once it has started.
  if ((end ?? start) < now) return [];
  const check = carefulCheck([title, organizer, event.description].filter(Boolean).join('\n'));
  const who =
    organizer && (carefulCheck(organizer).careful ? 'someone' : outsideText(organizer, 40));
  // A title that gives instructions is never quoted; the neutral words stand in, as they do for an
  // empty title.
  const name = (!check.instructs && outsideText(title, 60)) || 'an invitation';
  const shared = {
    due: allDay ? isoDay(wallParts(start, tz)) : new Date(start).toISOString(),
    dueAllDay: !!allDay,
    ...(who && { who }),
    ...(check.careful && { flags: { careful: true, why: check.why } }),
  };
  const from = (label: string): ListProposal['source'] => ({
    type: 'event',
    id,
    link,
    label,
    ...(who && { from: who }),
  });

  const items: ListProposal[] = [];
  if (source === 'google' && !event.organizerSelf && myResponse === 'needsAction') {
    const what = check.careful
      ? `Check this invitation from ${who || 'someone'} before answering it`
      : `Answer the invitation: ${name}`;
    const label = `Invitation from ${who || 'someone'}`;
    items.push({ ...shared, what, kind: 'invite', source: from(label) });
  }

  // An event that is under way still passes, because its start minus now is negative.
  const mayPrepare =
    myResponse !== 'declined' &&
    start - now < prepareWithinMs &&
    !isReadOnlyCalendar(event) &&
    !check.instructs;
  if (!mayPrepare) return items;
  // The cut to three comes before the filter, so a rejected step is not replaced by the fourth.
  // Steps about answering would repeat the invite item above.
  const steps = (dossier?.prepare ?? [])
    .slice(0, 3)
    .filter(
      (step) =>
        !carefulCheck(step).careful && !answersInvitation.test(step) && !rawFields.test(step),
    );
  for (const step of steps) {
    const what = outsideText(step, 140);
    if (what) items.push({ ...shared, what, kind: 'prepare', source: from(`For ${name}`) });
  }
  return items;
}
