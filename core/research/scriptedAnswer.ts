/*
 * Answers a listener's question without a brain, from one item of the day. scriptedAnswer finds
 * the item meant, and answerFor tries its heads-up, event, email and dossier in that order. For an
 * event, the words of the question pick a handler from `eventQuestions`, with `about` as the
 * fallback. Replies are built by `found` or `missing`, so the caller can tell a fact from an
 * apology. The patterns are in lower case, which is why the question is lowered before it reaches
 * answerFor.
 */
import type { CalendarEvent, EmailMessage } from '@/core/headsup';
import { eventPhrase, firstSentences, senderName } from '@/core/text';
import { type AskableItem, itemForQuestion } from './askable';
import { guestList, relatedEmails } from './details';
import type { CallInAnswer } from './types';

type Answer = Pick<CallInAnswer, 'answer' | 'found' | 'sources'>;

const found = (answer: string, ...sources: string[]): Answer => ({ answer, found: true, sources });
const missing = (answer: string, ...sources: string[]): Answer => ({
  answer,
  found: false,
  sources,
});

/**
 * Gives an empty string when the mail has neither body nor snippet, so callers test for truth and
 * not for undefined.
 */
const wroteLine = ({ from, body, snippet }: EmailMessage): string | undefined => {
  const text = firstSentences(body || snippet || '', 3);
  return text && `${senderName(from)} wrote: ${text}`;
};

interface AskedEvent {
  item: AskableItem;
  event: CalendarEvent;
  /**
   * The mails of all items, not just the one asked about: relatedEmails picks those that belong to
   * the event.
   */
  mails: EmailMessage[];
  now: number;
}

function whoComes({ event, item }: AskedEvent): Answer {
  // The dossier's people step in only when guestList gives null or undefined. An empty list there
  // joins to an empty string and ends as missing.
  const guests = guestList(event, 6) ?? item.dossier?.who?.join(', ');
  return guests
    ? found(`For ${event.title}: ${guests}.`, 'The calendar event')
    : missing(`${event.title} has no guest list in your calendar.`);
}

function whatMailSays({ event, mails }: AskedEvent): Answer {
  const related = relatedEmails(event, mails);
  // A mail with a body that is no invite is preferred, as it is likelier to say something;
  // otherwise the first related one has to do. With no related mail at all, `mail` is undefined
  // and the answer is missing.
  const mail = related.find(({ body, invite }) => body && !invite) ?? related[0];
  const wrote = mail && wroteLine(mail);
  return wrote
    ? found(wrote, `Email from ${senderName(mail.from)}`)
    : missing(`I don't see an email about ${event.title}.`);
}

function videoLink({ event: { title, video } }: AskedEvent): Answer {
  return video
    ? found(
        `Yes, ${title} has a ${video.provider} link. It's in the event in your calendar.`,
        'The calendar event',
      )
    : missing(`${title} has no video call link in your calendar.`);
}

function place({ event: { title, location } }: AskedEvent): Answer {
  return location
    ? found(`${title} is at ${location}.`, 'The calendar event')
    : missing(`${title} has no place set.`);
}

function about({ event, item: { dossier } }: AskedEvent): Answer {
  // `||` and not `??`, so an empty `about` also falls through to the event's description.
  const text = dossier?.about || firstSentences(event.description ?? '', 3);
  return text
    ? found(`${event.title}: ${text}`, ...(dossier?.sources ?? ['The calendar event']))
    : missing(`${event.title} has no description in your calendar.`);
}

/**
 * What an event's question asks for; the first that fits. "Meeting" and "call" are what people
 * call the event itself, so they do not ask for its link.
 */
const eventQuestions: [RegExp, (asked: AskedEvent) => Answer][] = [
  [/who|coming|attend|guest|invited|going/, whoComes],
  [/email|message|read me|wrote|say/, whatMailSays],
  [
    /when|what time/,
    ({ event, now }) => found(`${eventPhrase(event, now)}.`, 'The calendar event'),
  ],
  [/link|video|zoom|\bmeet\b|\bteams\b|join|\ba call\b/, videoLink],
  [/where/, place],
];

const headsUpQuestion = /why|what|cancel|moved|change|reason|wrote|say/;

function answerFor(
  text: string,
  item: AskableItem | undefined,
  items: readonly AskableItem[],
  now: number,
): Answer {
  if (!item) {
    return missing(
      "I couldn't find anything about that in your calendar, email or the news we read.",
    );
  }
  const { headsUp, event, email, headline, dossier, title } = item;
  // An item without an event answers any question with its heads-up. With an event, "why was it
  // moved" gets the heads-up, while "where is it" goes on to the event's own details.
  if (headsUp && (!event || headsUpQuestion.test(text))) {
    const { fact, note } = headsUp;
    // The extra source is named only when the note adds to the fact; a note that equals it came
    // with nothing new.
    const lookedUp = note && note !== fact ? ['What the hosts looked up'] : [];
    return found(note || fact, 'The heads-up', ...lookedUp);
  }
  if (event) {
    const mails = items.flatMap((known) => known.email ?? []);
    // The first match wins, so "is there a link in the email" is about mail, not video. "What is
    // it for" fits no row and gets `about`.
    const answer = eventQuestions.find(([words]) => words.test(text))?.[1] ?? about;
    return answer({ item, event, mails, now });
  }
  if (email) {
    const plain = `It's a message from ${senderName(email.from)} about ${email.subject}.`;
    // The plain sentence covers a mail without text, for which wroteLine gives an empty string.
    return found(wroteLine(email) || plain, 'The email');
  }
  // Only a brain's dossier is told here: the scripted one for news merely repeats the headline.
  if (dossier?.by === 'ai') return found(dossier.about, ...dossier.sources);
  return headline || dossier
    ? missing(`All I have is the headline: ${title}.`, 'The headline')
    : missing("I couldn't find more on that.");
}

/** Answers by rules, from what the calendar, mail and news say of the item meant. */
export function scriptedAnswer(
  question: string,
  items: readonly AskableItem[],
  now = Date.now(),
): CallInAnswer {
  const startedAt = Date.now();
  const item = itemForQuestion(question, items);
  const answer = answerFor(question.toLowerCase(), item, items, now);
  // The question goes back as it was asked, not in lower case.
  return { question, ...answer, by: 'scripted', ms: Date.now() - startedAt, lookups: 0 };
}
