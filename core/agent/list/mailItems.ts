/*
 * Turns one mail into list proposals, taking the first case that fits. A held invitation comes
 * first, then a warning for suspicious text, then steps from the dossier, then a bill or delivery,
 * and last a sentence in which a person asks for something. Dates count from when the mail was
 * sent, and most mails yield nothing.
 */
import type { CalendarEvent, EmailMessage } from '@/core/headsup';
import type { ListProposal } from '@/core/memory';
import type { Dossier } from '@/core/research';
import { carefulCheck, outsideText, stripInvisible } from '@/core/text';
import { dueFromText } from './dueFromText';
import { heldInvitation } from './heldInvitation';
import { firstNameOf, nameOf } from './senders';

const bill =
  /\b(?:bill|invoice|statement|amount due|payment due|due date|balance due|autopay|premium)\b/i;
const delivery =
  /\b(?:shipped|out for delivery|arriving|delivery (?:is )?(?:scheduled|expected)|has been delivered|tracking number|on its way|package)\b/i;
const ask =
  /\b(?:can you|could you|would you|please|need you to|do you mind|are you able to|let me know|reply by|by (?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|tomorrow|today|tonight|end of day|end of week|eod|noon|\d{1,2}(?::\d\d)? ?[ap]\.?m))\b/i;
const automated =
  /\bno-?reply\b|\bdo-?not-?reply\b|\bnotifications?\b|\bmailer\b|\bnewsletter\b|\bnews@|\bupdates@|\bmarketing\b/i;

/**
 * The split keeps the punctuation with its sentence and needs a space after it, so "3.50" stays
 * whole.
 */
const sentencesOf = (text = '') =>
  stripInvisible(text)
    .replace(/\s+/g, ' ')
    .split(/(?<=[.!?])\s/);

/** The sentence in which a mail asks for something. A snippet is the text's beginning, cut anywhere. */
function asked({ subject, snippet, body }: EmailMessage): string | undefined {
  // The subject is tried before the body, and the snippet serves only when there is no body. Very
  // long sentences are passed over.
  return [subject, body?.slice(0, 800) || snippet]
    .flatMap(sentencesOf)
    .map((sentence) => sentence.trim())
    .find((sentence) => sentence.length < 220 && ask.test(sentence));
}

/** What a mail asks of the listener. A mail that looks like a trap gives one warning, never a task. */
export function mailItems(
  mail: EmailMessage,
  {
    events,
    dossier,
    isKnown,
    tz,
  }: { events: readonly CalendarEvent[]; dossier?: Dossier; isKnown: boolean; tz: string },
): ListProposal[] {
  const { id, from, address, subject, snippet = '', body = '', important, at } = mail;
  const held = heldInvitation(mail, events);
  if (held) {
    const { sender } = held;
    return [
      {
        what: 'Invitation from someone new: answer it in the email',
        kind: 'invite',
        who: sender,
        source: sourceOf(id, `Invitation from ${sender}`, sender, held.address),
        flags: {
          careful: true,
          newSender: true,
          why: 'Google holds invitations from new senders: it is not in your calendar until you answer in the email',
        },
      },
    ];
  }
  // Other invitations are left to the calendar event, which would otherwise give a second item.
  if (mail.invite) return [];

  const text = [from, subject, snippet, body.slice(0, 800)].join('\n');
  const check = carefulCheck(text);
  // The bill test goes first, so an invoice that also mentions a package is a bill.
  const kind = bill.test(text) ? 'bill' : delivery.test(text) ? 'delivery' : undefined;
  const isPerson = !automated.test(from) && !automated.test(address ?? '');
  const steps = dossier?.prepare ?? [];
  // Being from a person is not enough: the mail must also be important or have prepared steps.
  const wish = isPerson && (important || steps.length) ? asked(mail) : undefined;
  // A suspicious mail from an automated sender that is not important gets no warning for that
  // alone, though a bill or delivery word, or a prepared step, still leads to one.
  const isTrap = check.careful && (isPerson || important);
  if (!kind && !wish && !steps.length && !isTrap) return [];

  const name = nameOf(from);
  const due = dueFromText(text, at, tz);
  // The flags are attached below only if the mail is careful or the sender is new, so the fallback
  // reason never reaches a known sender's plain mail.
  const flags = {
    ...(check.careful && { careful: true }),
    ...(!isKnown && { newSender: true }),
    why: check.why ?? 'from someone you have not emailed before',
  };
  const shared = {
    ...(due && { due: due.due, dueAllDay: due.allDay }),
    who: name,
    source: sourceOf(id, `Email from ${name}`, name, address),
    ...((check.careful || !isKnown) && { flags }),
  };
  // This return must stay ahead of the others: past it, the mail's own words are quoted in the
  // task.
  if (check.careful) {
    const what = `Check this email from ${name} before doing anything it asks`;
    return [{ ...shared, what, kind: 'todo' }];
  }

  const plainKind = due ? 'deadline' : 'todo';
  // Here the filter comes before the cut, so a rejected step makes room for the next one.
  const prepared = steps
    .filter((step) => !carefulCheck(step).careful)
    .slice(0, 2)
    .map((step) => outsideText(step, 140))
    .filter(Boolean);
  if (prepared.length)
    return prepared.map((what) => ({ ...shared, what, kind: kind ?? plainKind }));
  // If nothing of the subject is left after cleaning, the kind stands in, as in "City Water:
  // bill".
  if (kind) return [{ ...shared, what: `${name}: ${outsideText(subject, 110) || kind}`, kind }];
  if (!wish) return [];
  const what = `${firstNameOf(from) || name} asks: ${outsideText(wish, 130)}`;
  return [{ ...shared, what, kind: plainKind }];
}

const sourceOf = (id: string, label: string, from: string, address?: string) => ({
  type: 'email' as const,
  id,
  label,
  from,
  ...(address && { address: address.toLowerCase() }),
});
