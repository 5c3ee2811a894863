/*
 * Turns a break plan into one paragraph of instructions for a brain. breakTask lists a sentence or
 * a falsy value for each thing a break may hold, then drops the falsy ones and joins the rest with
 * spaces, so a part that does not apply simply vanishes. callTask and endTask fill the places that
 * depend on a caller, a request or the way out of the break, and give an empty string when they
 * have nothing to add. Both ask requestIsNext, so that they agree on where a requested song is
 * named.
 */
import type { Host } from '@/core/db';
import { memoryInstruction } from '@/core/memory';
import { actionLineTask } from '../outcomes/actionLine';
import { notionTask } from '../outcomes/notion';
import { daySegments } from '../plan/pacing';
import { requestIsNext } from '../plan/planBreak';
import { timeMark } from '../plan/timeMark';
import type { BreakPacket, BreakPlan, Segment } from '../types';

/**
 * The index is plan.mix, so the order counts. Index 1 has to keep its place although breakTask
 * picks no line for mix 1; without it the lines for 2 to 4 would shift.
 */
const talkMixLines = [
  'This is a music-first show: the songs are the main thing to talk about.',
  '',
  'Keep the song talk short: the listener tuned in for their day as much as the music.',
  "Keep the song talk to one short sentence (title and artist); spend the rest of the break on the listener's day.",
  "The listener's day comes first: the song gets one short sentence, title and artist only.",
];

const triviaTask =
  "You may also tell one piece of music trivia: a fresh, well-established fact about music, told naturally in the speaking host's language. Vary it, and never tell one that was heard before, not even reworded. At most one in a break; skip it when you are unsure, and never guess or imply a fact is about the current track without knowing that.";

function callTask(plan: BreakPlan, packet: BreakPacket): string {
  const { callIn, followUp, request } = plan;
  if (callIn === undefined) return '';
  // A looked-up answer wins over a request: the brain is held to that answer, and a song is not
  // mentioned here at all.
  if (followUp) {
    const notFound = followUp.found ? '' : ' Say kindly that you could not find it.';
    return `The listener just called in and asked: "${callIn}". Answer them on air first with ANSWER TO THE LISTENER'S QUESTION: plainly and completely, in your own words, adding nothing that is not in it.${notFound}`;
  }
  // The name may fall only once. When the song is up next it waits for the last line; otherwise it
  // is said here, and endTask warns against a second time if a call-in has no intro.
  const song = !request?.found
    ? ''
    : requestIsNext(plan, packet)
      ? ' Say yes to their request, but keep its name for the last line.'
      : ' Say yes and name their song, once.';
  return `The listener just called in and said: "${callIn}". Answer them on air first, warmly and directly.${song} If they ask for something you cannot do, say so kindly.`;
}

function endTask(plan: BreakPlan, packet: BreakPacket): string {
  const { request, intro, kind } = plan;
  // An intro is checked first, because the music starts on the last words, whatever kind of break
  // it is.
  if (intro) {
    const next = requestIsNext(plan, packet) ? 'their request as the next song' : 'the next song';
    return `End by introducing ${next}, so it can start right after the last line.`;
  }
  if (kind === 'callin') {
    return `Then hand back to the music${request?.found ? ' (their song was already named: do not name it again)' : ''}.`;
  }
  return request?.found
    ? 'End by introducing their request, so it can start right after this break.'
    : '';
}

/** What a brain is to do with the facts, in the order in which it goes on air. */
export function breakTask(
  plan: BreakPlan,
  hosts: readonly Pick<Host, 'name'>[],
  packet: BreakPacket,
  withOpener = true,
): string {
  const { kind, topics, mix, intro, outro, rundown } = plan;
  const opening = kind === 'opening';
  const besides = (...left: Segment[]) => topics.filter((segment) => !left.includes(segment));
  // These three get sentences of their own below, so the topics headsUp, weather and time leave
  // only weather here.
  const rest = besides('time', 'headsUp', 'funFacts');
  // Decides both whether the topics are called the heart of the break and whether a talk-mix line
  // from index 2 up may appear.
  const heart = mix >= 2 && rest.some((segment) => daySegments.includes(segment));
  return [
    opening &&
      'This is the first break of the show: welcome the listener and say the station name once.',
    topics.includes('headsUp') &&
      'Open the break with the HEADS-UP, before anything else (even before the song that just played).',
    rundown &&
      `${opening ? 'Then give' : 'This is the top-of-the-hour rundown: give'} a quick rundown of the listener's day from FACTS, in this order: ${besides('time', 'headsUp').join(', ')}. One short sentence per item, soonest first.`,
    callTask(plan, packet),
    plan.focus &&
      (kind === 'callin'
        ? 'Answer what they asked about the music with its FACT, once.'
        : 'Tell the listener, once and briefly, what their AI assistant asked about the music (its FACT).'),
    notionTask(plan),
    memoryInstruction(plan.memory),
    plan.action && actionLineTask(plan.action),
    outro &&
      (mix >= 2
        ? 'Name what just played (title and artist) in a few words.'
        : 'Say what just played (title and artist), the way a DJ does after a song.'),
    topics.includes('funFacts') && triviaTask,
    !rundown &&
      rest.length > 0 &&
      `Then talk about: ${rest.join(', ')} (use the matching FACTS)${heart ? '; this is the heart of the break' : ''}.`,
    // Told to talk about a day of which they know nothing, hosts make one up.
    (mix >= 2 ? heart && (intro || outro) : mix === 0 && intro) && talkMixLines[mix],
    endTask(plan, packet),
    topics.includes('time') &&
      `The last line gives the time check with ${timeMark} (see TIME CHECK)${intro ? ' and then introduces the next song' : ''}.`,
    withOpener && hosts.length > 1 && `${hosts[0]?.name} opens. Every host speaks at least once.`,
  ]
    .filter(Boolean)
    .join(' ');
}
