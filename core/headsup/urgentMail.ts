import { askBrain, hostBrainFor, parseJsonLoose } from '@/core/brains';
import type { Station } from '@/core/db';
import type { EmailMessage, WatchedMessage } from '@/core/server';
import { firstWord, senderName, subjectWords } from '@/core/text';
import { type HeadsUp, makeHeadsUp } from './store';

const judgeTimeoutMs = 12_000;
const judgeTokens = 120;

const clock = '\\d{1,2}(?::\\d\\d)?';
const thisPart = 'this (?:morning|afternoon|evening)';

/** Words of a mail that wants something soon. */
const urgentWords = new RegExp(
  `\\b(?:urgent(?:ly)?|asap|a\\.s\\.a\\.p|emergency|immediately|time[- ]sensitive|right away|as soon as (?:you can|possible)|by (?:noon|eod|end of (?:the )?day|tonight|today|${thisPart}|${clock} *(?:am|pm))|before (?:your|the|our|my) (?:meeting|call)|need (?:this|it|them|that|your answer) today)\\b`,
  'i',
);

const todayWords = new RegExp(
  `\\b(?:today|tonight|${thisPart}|in an hour|right now|before ${clock}(?: *(?:am|pm))?)\\b`,
  'i',
);

/** Senders that are no person. */
const massSender =
  /no-?reply|newsletter|notifications?@|mailer-daemon|marketing|news@|digest|unsubscribe/i;

interface Judgement {
  /** Worth a closer look. */
  candidate: boolean;
  urgent: boolean;
  why: string;
  /** What the mail asks, in a brain's words. */
  gist?: string;
}

const meets = (message: EmailMessage, metToday: readonly string[]) =>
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
  return {
    candidate: subjectUrgent || textUrgent || met || (isReply && isImportant),
    urgent,
    why: urgent ? `Urgent email: ${reasons}` : reasons || 'Nothing urgent',
  };
}

const judgeSystem = `You decide if an email that just arrived is urgent enough to interrupt the radio the listener is playing.
Urgent means ALL of: a real person wrote it (not a newsletter, promotion, notification or automatic message), it is time-sensitive, and it asks the listener to act today or is about a meeting today.
Marketing words like "urgent", "last chance" or "act now" never count.
Answer JSON only: {"urgent": true or false, "why": "a few words", "gist": "what it asks, under 12 words, no addresses, links or numbers"}`;

function judgeRequest(message: WatchedMessage, metToday: readonly string[]): string {
  const hints = [
    message.reply && 'a reply in a conversation the listener is in',
    meets(message, metToday) && 'the sender is in a meeting with the listener today',
    message.gmailImportant && 'Gmail marked it important',
  ].filter(Boolean);
  return [
    `FROM: ${message.from}`,
    `SUBJECT: ${message.subject}`,
    `TEXT: ${(message.body || message.snippet || '').slice(0, 600)}`,
    ...(hints.length > 0 ? [`HINTS: ${hints.join('; ')}`] : []),
  ].join('\n');
}

/** Whether a mail is urgent, judged by the host's brain where the rules see something in it. */
export async function urgentJudge(
  message: WatchedMessage,
  metToday: readonly string[],
  station: Pick<Station, 'hostIds'>,
): Promise<Judgement> {
  const rules = urgentRules(message, metToday);
  if (!rules.candidate) return rules;
  try {
    const host = await hostBrainFor(station);
    if (!host) return rules;
    const answer = await askBrain(
      host.brain,
      {
        system: judgeSystem,
        messages: [{ role: 'user', content: judgeRequest(message, metToday) }],
        json: true,
        maxTokens: judgeTokens,
      },
      { timeoutMs: judgeTimeoutMs },
    );
    const { urgent, why, gist } = parseJsonLoose(answer) as Record<string, unknown>;
    if (typeof urgent !== 'boolean') return rules;
    const reason = typeof why === 'string' && why ? why.slice(0, 120) : rules.why;
    return {
      candidate: true,
      urgent,
      why: `Urgent email (judged by ${host.brain.name}): ${reason}`,
      ...(typeof gist === 'string' && { gist: withoutAddresses(gist).slice(0, 100) }),
    };
  } catch {
    return rules;
  }
}

const withoutAddresses = (text: string): string =>
  text
    .replace(/https?:\/\/\S*/gi, '')
    .replace(/(?<!\S)\S*@\S*/g, '')
    .replace(/\s+/g, ' ')
    .trim();

export function urgentHeadsUp(
  { id, from, subject }: EmailMessage,
  why: string,
  at: number,
  gist?: string,
): HeadsUp {
  const what = (gist?.trim() || subjectWords(subject, 9)).replace(/[.!?]+$/, '');
  return makeHeadsUp({
    id: `urgent:${id}`,
    kind: 'urgent',
    title: subject,
    fact: `An urgent email just came in from ${senderName(from)}: ${what}.`,
    why,
    major: true,
    at,
    mailId: id,
  });
}

/** What the calendar's own mail says about a cancelled or changed event. */
export function organizerNote(title: string, mails: readonly EmailMessage[]): string | undefined {
  const name = title.toLowerCase();
  const notice = mails.find(({ subject }) => {
    const words = subject.toLowerCase();
    return words.includes(name) && /cancel|updated|changed|moved|reschedul/.test(words);
  });
  const text = (notice?.body || notice?.snippet || '').replace(/\s+/g, ' ');
  const [, said] =
    /(?:(?:note|message) from the organizer|organizer['’]?s note):?(.*)/i.exec(text) ?? [];
  return (
    withoutAddresses(said ?? text)
      .slice(0, 300)
      .trim() || undefined
  );
}
