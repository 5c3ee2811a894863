/*
 * Decides whether a new mail is urgent and words the heads-up for it. The word rules run first;
 * only a mail they call a candidate goes to the host's brain, whose verdict then replaces theirs.
 * If there is no brain or no usable answer, the rules' verdict stands. The verdict's `why` and
 * `gist` fit the arguments of `urgentHeadsUp`. Apart from this, `organizerNote` looks through
 * mails for the reason behind a calendar change.
 */
import { askBrain, hostBrainFor, parseJsonLoose } from '@/core/brains';
import type { Station } from '@/core/db';
import type { EmailMessage, WatchedMessage } from '@/core/server';
import {
  factsRule,
  markFacts,
  outsideText,
  senderName,
  subjectWords,
  withoutLoginCodes,
} from '@/core/text';
import { safeText } from './forHosts';
import { type HeadsUp, makeHeadsUp } from './store';
import { type Judgement, meets, urgentRules } from './urgentRules';

const judgeTimeoutMs = 12_000;
const judgeTokens = 120;

/**
 * The keys asked for here are the ones `urgentJudge` reads, so both have to change together.
 */
const judgeSystem = `You decide if an email that just arrived is urgent enough to interrupt the radio the listener is playing.
Urgent means ALL of: a real person wrote it (not a newsletter, promotion, notification or automatic message), it is time-sensitive, and it asks the listener to act today or is about a meeting today.
Marketing words like "urgent", "last chance" or "act now" never count.
Answer JSON only: {"urgent": true or false, "why": "a few words", "gist": "what it asks, under 12 words, no addresses, links or numbers"}
${factsRule}`;

/**
 * Login codes are taken out before anything is quoted. Sender, subject and text are cut to 60, 200
 * and 600 characters and wrapped as facts; the hints are the program's own words and stay outside
 * that wrapping.
 */
function judgeRequest(message: WatchedMessage, metToday: readonly string[]): string {
  const { from, subject, snippet, body } = withoutLoginCodes(message);
  const hints = [
    message.reply && 'a reply in a conversation the listener is in',
    meets(message, metToday) && 'the sender is in a meeting with the listener today',
    message.gmailImportant && 'Gmail marked it important',
  ].filter(Boolean);
  return [
    markFacts(
      [
        `FROM: ${outsideText(senderName(from), 60)}`,
        `SUBJECT: ${outsideText(subject, 200)}`,
        `TEXT: ${outsideText(body || snippet, 600)}`,
      ].join('\n'),
    ),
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
    // A verdict that is not a real boolean, such as the string "true", is dropped in favour of the
    // rules.
    if (typeof urgent !== 'boolean') return rules;
    const reason = typeof why === 'string' && why ? why.slice(0, 120) : rules.why;
    return {
      candidate: true,
      urgent,
      why: `Urgent email (judged by ${host.brain.name}): ${reason}`,
      ...(typeof gist === 'string' && { gist: safeText(gist, 100) }),
    };
  } catch {
    // A timeout, a failed request or an unreadable answer ends here, so judging a mail does not
    // reject for these.
    return rules;
  }
}

export function urgentHeadsUp(
  { id, from, subject }: EmailMessage,
  why: string,
  at: number,
  gist?: string,
): HeadsUp {
  // A blank gist falls back to words of the subject. End marks go because the fact adds its own
  // full stop; if nothing is left, the fact ends after the sender's name.
  const what = (gist?.trim() || subjectWords(subject, 9)).replace(/[.!?]+$/, '');
  // The id comes from the mail's id, so `addHeadsUps` stores the same mail once. `headsUpLine`
  // looks for the fact's opening "An urgent", so the two wordings belong together.
  return makeHeadsUp({
    id: `urgent:${id}`,
    kind: 'urgent',
    title: subject,
    fact: `An urgent email just came in from ${senderName(from)}${what && `: ${what}`}.`,
    why,
    major: true,
    at,
    mailId: id,
  });
}

/** What the calendar's own mail says about a cancelled or changed event. */
export function organizerNote(title: string, mails: readonly EmailMessage[]): string | undefined {
  const name = title.toLowerCase();
  // Takes the first mail whose subject holds both the event's title and a word of change:
  // "Cancelled: Budget Review" fits "Budget review".
  const notice = mails.find(({ subject }) => {
    const words = subject.toLowerCase();
    return words.includes(name) && /cancel|updated|changed|moved|reschedul/.test(words);
  });
  const text = (notice?.body || notice?.snippet || '').replace(/\s+/g, ' ');
  // Keeps what follows the organizer's marker. Without a marker `said` is undefined and the whole
  // text is used.
  const [, said] =
    /(?:(?:note|message) from the organizer|organizer['’]?s note):?(.*)/i.exec(text) ?? [];
  return safeText(said ?? text, 300);
}
