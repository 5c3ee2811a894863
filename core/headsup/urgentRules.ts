/*
 * Judges a mail by fixed word patterns and by who sent it, without asking anything outside. Mass
 * senders are turned away first; then signs of urgency in subject and text are weighed against
 * signs that the mail is personal. The result has two levels: `urgent` is the verdict, and the
 * wider `candidate` marks mails that `urgentJudge` passes on to a brain.
 */
import type { EmailMessage, WatchedMessage } from '@/core/server';
import { firstWord, senderName } from '@/core/text';

/**
 * A piece of pattern for the expressions below, matching "5" or "5:30". The backslashes are
 * doubled because it is a string.
 */
const clock = '\\d{1,2}(?::\\d\\d)?';
const thisPart = 'this (?:morning|afternoon|evening)';

/** Words of a mail that wants something soon. */
const urgentWords = new RegExp(
  `\\b(?:urgent(?:ly)?|asap|a\\.s\\.a\\.p|emergency|immediately|time[- ]sensitive|right away|as soon as (?:you can|possible)|by (?:noon|eod|end of (?:the )?day|tonight|today|${thisPart}|${clock} *(?:am|pm))|before (?:your|the|our|my) (?:meeting|call)|need (?:this|it|them|that|your answer) today)\\b`,
  'i',
);

/**
 * Weaker than `urgentWords`: in the text these make a mail a candidate, but they make it urgent
 * only beside an urgent subject.
 */
const todayWords = new RegExp(
  `\\b(?:today|tonight|${thisPart}|in an hour|right now|before ${clock}(?: *(?:am|pm))?)\\b`,
  'i',
);

/** Senders that are no person. */
const massSender =
  /no-?reply|newsletter|notifications?@|mailer-daemon|marketing|news@|digest|unsubscribe/i;

export interface Judgement {
  /** Worth a closer look. */
  candidate: boolean;
  urgent: boolean;
  why: string;
  /** What the mail asks, in a brain's words. */
  gist?: string;
}

/**
 * Compares first names in lower case, so `metToday` must hold them that way: "Ben Smith" is looked
 * up as "ben".
 */
export const meets = (message: EmailMessage, metToday: readonly string[]) =>
  metToday.includes(firstWord(senderName(message.from)).toLowerCase());

/** Whether a mail is urgent, as far as its words and its sender tell. */
export function urgentRules(message: WatchedMessage, metToday: readonly string[]): Judgement {
  const { from, address = '', subject, snippet = '', body = '' } = message;
  if (message.bulk || massSender.test(from) || massSender.test(address))
    return { candidate: false, urgent: false, why: 'Mass mail or an automatic sender' };

  const text = `${snippet} ${body}`;
  const met = meets(message, metToday);
  const isReply = message.reply === true;
  const isImportant = Boolean(message.gmailImportant || message.starred || message.important);
  const isPersonal = met || isReply || isImportant;
  const subjectUrgent = urgentWords.test(subject);
  const wordsUrgent = urgentWords.test(text);
  const textUrgent = wordsUrgent || todayWords.test(text);

  // An urgent subject needs one more sign, personal or of time. Without it, urgent words in the
  // text count only in a personal mail: "send it by 5pm" is urgent from someone met today, not
  // from a stranger.
  const urgent = subjectUrgent
    ? isPersonal || textUrgent || todayWords.test(subject)
    : wordsUrgent && isPersonal;
  const reasons = [
    (subjectUrgent || wordsUrgent) && 'asks for something urgent',
    met && `from ${senderName(from)}, who you meet today`,
    isReply && 'a reply in your conversation',
    isImportant && !met && 'marked important',
  ]
    .filter(Boolean)
    .join(', ');
  // Whatever is urgent is also a candidate. Someone met today is enough for that, while a reply
  // must also be marked important.
  return {
    candidate: subjectUrgent || textUrgent || met || (isReply && isImportant),
    urgent,
    why: urgent ? `Urgent email: ${reasons}` : reasons || 'Nothing urgent',
  };
}
