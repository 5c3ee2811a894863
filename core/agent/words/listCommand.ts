/*
 * Turns one spoken or typed sentence into a command for the list: an item to add, with its kind
 * and due time, or the words of something done. parseListCommand evens out the text and tries
 * addCommand first; only a sentence that adds nothing goes on to the done patterns. The due time
 * comes from dueIn, and its words are cut out of the item. A done command carries only words,
 * which still have to be matched to an item elsewhere.
 */
import { toSecondPerson } from '@/core/memory';
import { contentTokens, isQuestionNotRequest } from '@/core/text';
import { type DueTime, dayDue, reminderMinutes, timedDue } from './due';
import { saysClock } from './parseClock';
import { parseDueDay } from './parseDueDay';
import { type ParseContext, parseWhen } from './parseWhen';
import { normalizeSpoken } from './spokenText';
import { stripWhen } from './stripWhen';

/** What the listener tells the hosts to do with Your list. */
export type ListCommand =
  | ({
      op: 'add';
      what: string;
      kind: 'todo' | 'deadline' | 'bill';
      /** The listener named Google Tasks. */
      google: boolean;
    } & Partial<Omit<DueTime, 'spoken'>> & { spokenDue?: string })
  | { op: 'done'; words: string };

function dueIn(text: string, context: ParseContext): DueTime | undefined {
  // A clock time goes through parseWhen; when that fails or yields whole days, the text gets a
  // second reading as a mere day.
  if (saysClock(normalizeSpoken(text))) {
    const time = parseWhen(text, context, { defaultMinutes: reminderMinutes });
    if (time.ok && !time.when.allDay) return timedDue(time.when, context);
  }
  const day = parseDueDay(text, context);
  return day && dayDue(day);
}

const manners =
  '(?:hey[\\s,]+)?(?:please\\s+)?(?:(?:can|could|would|will) you\\s+)?(?:please\\s+)?';
/**
 * The time before "to" is lazy and optional, so it is tried as absent first. "Remind me tomorrow
 * at nine to call" fails that way and then gives "tomorrow at nine" as `when`.
 */
const reminder = new RegExp(
  `^${manners}(?:(?:set (?:me )?a reminder|remind me)(?: (?<when>.{3,60}?))?? (?:to|that i (?:need|have) to|about)|don't let me forget to|make sure i) (?<what>.+)$`,
  'i',
);
const adding = new RegExp(
  `^${manners}(?:add|put|stick|write down) (?<what>.+?) (?:to|on|onto|in) (?:my|the|your) (?<list>to[- ]?do list|google tasks|task list|tasks|(?:shopping |grocery )?list)\\b(?<when>.*)$`,
  'i',
);

const bill = /\b(?:pay|bill|invoice|rent|insurance|tax(?:es)?)\b/i;
const deadline = /\b(?:renew|deadline|due|submit|file|register|apply)\b/i;

function addCommand(said: string, context: ParseContext): ListCommand | undefined {
  // Mention of Notion shuts out only the "add … to my list" form; a reminder may name it.
  const told =
    reminder.exec(said)?.groups ?? (/notion/i.test(said) ? undefined : adding.exec(said)?.groups);
  if (!told) return undefined;
  const { what: rest = '', when = '', list = '' } = told;
  // "Remind me tomorrow to call": what stands before the "to" must be a time, and nothing else.
  if (!list && when && stripWhen(when)) return undefined;

  // The time may stand on either side of the item, so both parts are read together: "dentist" and
  // " for Friday" give Friday.
  const due = dueIn(`${rest} ${when}`, context);
  // Words that name no time after all stay in the item.
  const item = due ? stripWhen(rest, { keepLengths: true }) : rest;
  const what = toSecondPerson(
    item
      .replace(/^(?:to|that i (?:need|have) to) /i, '')
      .replace(/(?:,? (?:please|thanks|thank you))?[\s.!?]*$/i, ''),
  );
  if (!contentTokens(what).length || isQuestionNotRequest(said, what)) return undefined;
  // Bill words win over deadline words: "submit the tax form" has both and becomes a bill.
  const kind = bill.test(what) ? 'bill' : deadline.test(what) ? 'deadline' : 'todo';
  const { spoken: spokenDue, ...time } = due ?? {};
  return {
    op: 'add',
    what,
    kind,
    google: /google|tasks/i.test(list),
    ...(due && { ...time, spokenDue }),
  };
}

const doneVerbs =
  'sent|paid|finished|did|done|renewed|booked|called|emailed|submitted|returned|picked up|bought|replied to|answered|filed|scheduled|ordered|mailed|cancelled|canceled|fixed|signed|got|made|gave|wrote|dropped off|handed in|took care of|completed';
/**
 * Group 1 of each form is what gets returned. The first keeps the verb ("sent the forms"), the
 * others leave it out: "the electric bill is paid" gives "electric bill".
 */
const doneForms = [
  `^(?:(?:okay|ok|so|well|good news),? )?(?:i|we)(?: ?'ve| have)? (?:(?:just|already|finally|now) )?((?:${doneVerbs})\\b.*)$`,
  '^(?:please )?(?:(?:can|could) you )?(?:mark|tick|check|cross) (?:off )?(.+?)(?: (?:as )?(?:done|completed?|off))?(?: (?:on|from) my list)?[.!?]*$',
  "^(?:(?:i'?m|i am|we ?'?re|we are) )?(?:all )?done with (.+)$",
  '^(?:the )?(.+?) (?:is|are|got|has been|have been) (?:done|finished|taken care of|sorted|handled|paid|sent|booked|renewed|submitted)\\b',
].map((form) => new RegExp(form, 'i'));

/** "I did not pay the rent yet" begins like a thing done. */
const notDone = /\b(?:not|never|yet to|forgot to)\b|n't\b/i;

/** Reads a sentence as a command for Your list, with no brain's help. */
export function parseListCommand(said: string, context: ParseContext): ListCommand | undefined {
  const words = said.trim().replace(/\s+/g, ' ').replace(/[‘’]/g, "'");
  const add = addCommand(words, context);
  if (add) return add;
  // This must come after the attempt to add, since "don't let me forget to call" holds an "n't"
  // and is still a reminder.
  if (isQuestionNotRequest(words) || notDone.test(words)) return undefined;
  for (const form of doneForms) {
    const done = form.exec(words)?.[1]?.trim();
    // A capture of 140 characters or more counts as no match for that form, and the next form gets
    // its turn.
    if (done && done.length < 140) return { op: 'done', words: done };
  }
  return undefined;
}
