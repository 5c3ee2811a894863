/*
 * Prepares a yes, no or maybe to an invitation in the listener's Google calendar. The answer must
 * agree with what the listener said, and the event must be an open invitation that they named or
 * clearly meant. If no event fits, the mail is searched for an invitation that is not in the
 * calendar yet, and only then does the ordinary refusal follow. The result is a payload for
 * `googleWriteTool`.
 */
import { type CalendarEvent, fetchEmail } from '@/core/headsup';
import { hourMs, outsideText } from '@/core/text';
import { googleCalendarEvents } from '../actions';
import {
  heldInvitation,
  heldInvitationSentence,
  matchHeldInvitation,
} from '../list/heldInvitation';
import type { Tool, ToolCallContext } from '../types';
import {
  argText,
  findByWords,
  inviteAnswerFromWords,
  mentionsAny,
  refusals,
  saidMatches,
} from '../words';
import { splitEventId } from './calendarWrites';
import { googleWriteTool, Refused, refuse } from './outsideWrite';
import { oneOf, textParameters } from './parameters';

/**
 * Maps the tool's words to the values compared with the listener's own answer and put into the
 * payload.
 */
const responses: Record<string, string> = { yes: 'accepted', no: 'declined', maybe: 'tentative' };

/** What others invited the listener to and is still to come. */
const openInvitations = (events: readonly CalendarEvent[]) =>
  events.filter(
    ({ source, organizerSelf, myResponse, attendees = [], start, end = start + hourMs }) =>
      source === 'google' &&
      !organizerSelf &&
      (myResponse !== undefined || attendees.some(({ self }) => self)) &&
      end > Date.now(),
  );

/**
 * The organizer counts as part of the name, both for finding the event and for checking that it
 * was mentioned, so "Anna's invitation" can do without the title.
 */
const titleAndSender = ({ title, organizer = '' }: CalendarEvent) => `${title} ${organizer}`;

/** Google keeps an invitation from somebody new out of the calendar until its mail is answered. */
async function refuseHeld(
  { env, heard }: ToolCallContext,
  events: readonly CalendarEvent[],
): Promise<void> {
  // Returning from here without a throw means that no held invitation explains the miss, and the
  // caller goes on to its own refusal.
  const { email } = env.connections;
  if (!email?.gmail) return;
  // Mail that can't be read counts as no mail, so the listener still gets the ordinary refusal
  // instead of an error.
  const mails = await fetchEmail(email).catch(() => []);
  const held = mails.flatMap((mail) => heldInvitation(mail, events) ?? []);
  const meant = matchHeldInvitation(heard, held);
  if (!meant) return;
  const line = heldInvitationSentence(meant.held);
  // Thrown rather than returned, to leave the payload at once. The 'said' effect carries the
  // sentence for the listener, while `content` tells the brain not to repeat it.
  throw new Refused({
    ok: false,
    content: {
      status: 'not_in_calendar',
      note: 'The app tells the listener why, word for word, right after your reply. Do not say it yourself and do not say you cannot accept it.',
    },
    what: 'Invitation (held in the mail)',
    effect: {
      kind: 'said',
      line,
      fact: `INVITATION ONLY IN THE MAIL: ${line} Nothing was answered.`,
    },
  });
}

export const inviteAnswer: Tool = googleWriteTool({
  name: 'invite_answer',
  title: 'Answer an invitation',
  service: 'calendar',
  type: 'invite.respond',
  level: 3,
  keywords: ['accept', 'decline', 'rsvp', 'maybe', 'invitation', 'invite', 'going', 'attend'],
  description:
    'Answer an invitation someone sent the listener: yes, no or maybe. Call it when they ask: it prepares the answer and the app asks them before it is sent (the organizer sees it).',
  parameters: textParameters(
    {
      event: "the invitation's event id, or its words",
      answer: oneOf(['yes', 'no', 'maybe'], 'the answer'),
      note: "a short note to the organizer in the listener's words; optional",
    },
    ['event', 'answer'],
  ),
  async payload(args, ctx) {
    const { heard } = ctx;
    const response = responses[argText(args.answer, 10).toLowerCase()];
    if (!response) refuse('Say the answer: yes, no or maybe.', 'Invitation (answer?)');
    // Earlier in a call they may have said yes to something else.
    const answers = heard.split('\n').flatMap((line) => inviteAnswerFromWords(line) ?? []);
    // The last answer wins: after a "yes" and a later "no", only 'declined' passes. With no answer
    // heard, `at(-1)` is undefined and the call is refused.
    if (answers.at(-1) !== response) {
      refuse(
        'Ask the listener whether they are going (yes, no or maybe). Nothing was answered.',
        'Invitation (answer not said)',
      );
    }
    // A failed calendar read looks like an empty calendar: no event is found, and the held mail is
    // still tried.
    const events = await googleCalendarEvents().catch(() => []);
    const open = openInvitations(events);
    const words = argText(args.event, 300);
    const found = findByWords(words, open, ({ id }) => id, titleAndSender);
    if ('many' in found) {
      const titles = found.many.map(({ title }) => `"${outsideText(title)}"`).join(', ');
      refuse(`More than one invitation fits: ${titles}. Ask which one.`, 'Invitation (which?)');
    }
    if (!('one' in found)) {
      // Has to come before the refusal below, which would otherwise hide the better explanation.
      await refuseHeld(ctx, events);
      const named = open.slice(0, 5).map(({ title, organizer, id }) => {
        const from = outsideText(organizer, 40);
        return `"${outsideText(title)}"${from && ` from ${from}`} (${id})`;
      });
      return refuse(
        named.length > 0
          ? `No invitation matches "${words.slice(0, 80)}". The open invitations are: ${named.join(', ')}. Use one of these, or ask which one.`
          : 'That invitation is not in the calendar, so it cannot be answered from here. Nothing was answered.',
        'Invitation (not found)',
      );
    }
    const event = found.one;
    // With a single open invitation, "accept the invitation" is clear enough without its title or
    // sender. With two or more, one of those must have been mentioned.
    const isOnlyOne = open.length === 1 && /\b(?:invit\w*|rsvp|meeting)\b/i.test(heard);
    if (!isOnlyOne && !mentionsAny(titleAndSender(event), heard)) {
      refuse(refusals.notNamed, 'Invitation (not named)');
    }
    const place = splitEventId(event.id);
    // An event id that can't be split gives no place to send the answer to.
    if (!place) refuse('That invitation cannot be answered from here.', 'Invitation (no id)');
    const note = argText(args.note, 300);
    // A note that doesn't match the listener's words is left out, and the answer goes on without
    // it.
    return { ...place, response, note: note && saidMatches(note, heard) ? note : undefined };
  },
});
