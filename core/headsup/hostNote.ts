/*
 * Turns a heads-up into a note for the hosts and, if a brain delivers one, a line to say on air. A
 * plain note is put together first from what is already known, and it is the answer whenever the
 * brain can't be used or fails. Otherwise the brain gets the facts and a few lookups, and its JSON
 * answer is cleaned field by field. The spoken line must also pass a check that it tells this very
 * change.
 */
import {
  availableLookups,
  hostBrainFor,
  isObject,
  lookupContext,
  lookupsAllowed,
  runAgent,
  runsAtHome,
} from '@/core/brains';
import { getProfile, getSettings, type Host, type Station } from '@/core/db';
import { factsRule, firstWord, markFacts } from '@/core/text';
import { safeText } from './forHosts';
import { headsupPorts, type KnownItem } from './ports';
import { countHeadsUpNote, type HeadsUp } from './store';

/**
 * Milliseconds for the whole run of the agent, lookups included; a brain that runs at home gets
 * the longer time.
 */
const answerMs = 12_000;
const slowAnswerMs = 25_000;
const plainNoteMax = 500;
const noteMax = 420;
const sayMax = 260;

const noteLookups = [
  'calendar_event',
  'calendar_search',
  'email_search',
  'email_read',
  'email_thread',
];

interface HostNote {
  /** An explanation for the hosts. */
  note: string;
  /** A line to say as it stands. */
  say?: string;
}

async function knownOf({ eventId, mailId }: HeadsUp): Promise<KnownItem | undefined> {
  const key = eventId ? `calendar:${eventId}` : `email:${mailId}`;
  // A failed lookup counts as nothing known, so it can't cost the hosts their note.
  const dossiers = await headsupPorts.latestDossiers([key]).catch(() => undefined);
  return dossiers?.get(key);
}

/**
 * What was known is added only if the fact doesn't hold it already, so nothing is told twice.
 */
function plainNote({ fact, source }: HeadsUp, about: string | undefined): string {
  return [
    fact,
    ...(source ? [`The notice says: ${source}`] : []),
    ...(about && !fact.includes(about) ? [about] : []),
  ]
    .join(' ')
    .slice(0, plainNoteMax);
}

/** What the hosts should know of a heads-up, with a line in a host's own words where a brain has one. */
export async function enrichHeadsUp(
  headsUp: HeadsUp,
  station: Pick<Station, 'hostIds'>,
): Promise<HostNote> {
  const known = await knownOf(headsUp);
  const plain = plainNote(headsUp, known?.about);
  if (headsUp.kind === 'reminder') return { note: plain };
  try {
    const [speaker, settings] = await Promise.all([hostBrainFor(station), getSettings()]);
    // The count is asked last, so it isn't touched when there is no speaker or lookups aren't
    // allowed.
    if (!speaker || !lookupsAllowed(settings, speaker.brain) || !(await countHeadsUpNote()))
      return { note: plain };
    const { host, brain } = speaker;
    const offered = await availableLookups(settings);
    const { json } = await runAgent({
      brain,
      system: systemText(host, await listenerName()),
      user: userText(headsUp, known),
      tools: offered.filter((name) => noteLookups.includes(name)),
      ctx: await lookupContext(settings, {}, host, 'research'),
      maxSteps: 3,
      maxCalls: 2,
      maxTokens: 300,
      answer: 'json',
      deadline: Date.now() + (runsAtHome(brain) ? slowAnswerMs : answerMs),
    });
    // An answer that is no object becomes an empty one: the plain note stands and no line is said.
    const answer = isObject(json) ? json : {};
    const say = withOpening(spoken(answer.say, sayMax));
    // Note and line are judged apart, so a refused line doesn't cost a good note.
    return {
      note: spoken(answer.note, noteMax) || plain,
      ...(sayLineOk(say, headsUp) && { say }),
    };
  } catch {
    return { note: plain };
  }
}

async function listenerName(): Promise<string> {
  const { callMe, name } = await getProfile();
  return callMe || firstWord(name) || 'the listener';
}

function systemText({ name, personality }: Host, listener: string): string {
  const character = personality.trim().slice(0, 300);
  return `You are ${name}, a radio host. ${character && `Who you are: ${character}`}
Something important just changed in ${listener}'s day and you will tell them on air in a moment.
If it is quick, look up why (a cancellation or reschedule email, the event notes) or what to do next. Use only what the sources say; never guess a reason.
The say line tells THE CHANGE first (who, what, when, as given), then a reason only if a source you read states it. Never mention what you could not find or verify, and never talk about other events or emails.
Answer ONE JSON object: {"say": "one or two short spoken sentences, a quick heads-up in your own voice, starting with Quick heads-up; say times as clock times (2 PM); no links, addresses, numbers or codes", "note": "one to three plain sentences: what changed, why if the sources say, what they may want to do"}.
${factsRule}`;
}

function userText({ fact, why, source, eventId, mailId }: HeadsUp, known?: KnownItem): string {
  const who = known?.who?.length ? ` Who: ${known.who.join(', ')}.` : '';
  const now = new Date();
  const facts = [
    `THE CHANGE: ${fact}`,
    `WHY IT MATTERS: ${why}`,
    source && `THE CALENDAR'S NOTICE SAYS: ${source}`,
    known?.about && `WHAT THE HOSTS KNEW: ${known.about}${who}`,
  ];
  // Only the facts are wrapped by markFacts; the ids for the lookups and the clock stand outside.
  return [
    markFacts(facts.filter(Boolean).join('\n')),
    eventId && `EVENT ID: ${eventId}`,
    mailId && `EMAIL ID: ${mailId}`,
    `NOW: ${now.toDateString()} ${now.toTimeString().slice(0, 5)}`,
  ]
    .filter(Boolean)
    .join('\n');
}

/**
 * Anything but a string gives an empty text, and so does one that safeText withholds. Dashes
 * become commas: "Moved – the room" is "Moved, the room".
 */
const spoken = (text: unknown, max: number): string =>
  (typeof text === 'string' && safeText(text.replace(/\s*[–—]\s*/g, ', '), max)) || '';

const withOpening = (line: string) =>
  line.replace(/^quick heads[- ]up[;:,.!-]?\s*/i, 'Quick heads-up: ');

const doubts =
  /\b(?:could not|couldn['’]t|can['’]t|cannot|unable to) (?:verify|find|confirm|see)\b|\bnot sure\b/i;
const dullWords = ['urgent', 'about', 'meeting', 'event', 'with'];

/** Whether a host's line may air: it must tell this change, and nothing one can't say aloud. */
export function sayLineOk(line: string, { kind, fact, title }: HeadsUp): boolean {
  // Four digits in a row refuse a line, so "4 PM" and "10:30" pass but "5550" and a year don't.
  if (!line || /@|\d{4}/.test(line) || doubts.test(line)) return false;
  const said = line.toLowerCase();
  if (kind === 'urgent') {
    // An urgent line must name the sender: for "from Ana Lopez" it has to contain "ana". If the
    // fact gives no capitalized name after "from", no line passes.
    const sender = /from (\p{Lu}[\p{L}\p{M}'’-]*)/u.exec(fact)?.[1];
    return sender !== undefined && said.includes(sender.toLowerCase());
  }
  // One telling word of the title is enough: "budget" or "review" for "Budget review". A title of
  // only short or dull words lets no line through.
  return (title.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).some(
    (word) => word.length > 3 && !dullWords.includes(word) && said.includes(word),
  );
}
