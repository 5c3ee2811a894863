/*
 * Writes the list of rules for speaking on air, fitting it to what the break contains. The plan's
 * topics decide which subjects need a rule of their own, while the packet decides whether memory,
 * tracked lists, quick answers and the show's earlier dialogue need explaining. The rules refer to
 * headings of the facts block by their exact words, such as JUST PLAYED or RECENT BREAKS, so
 * renaming a heading there means changing it here as well.
 */
import { listRule, memoryRule } from '@/core/memory';
import { factsRule } from '@/core/text';
import { quickAnswersRule } from '../outcomes/actionLine';
import { listTagRule } from '../parse/listTags';
import { timeMark } from '../plan/timeMark';
import type { BreakPacket, BreakPlan, Segment } from '../types';

/** What comes from the listener's own accounts and notes. */
const personalSegments: readonly Segment[] = [
  'calendar',
  'reminders',
  'email',
  'notes',
  'lifeEvents',
  'inbox',
  'headsUp',
];

/** The rules of speaking on air, for any brain and any plan. */
export function speakingRules(
  packet: BreakPacket,
  wordLimit: number,
  { topics }: Pick<BreakPlan, 'topics'>,
): string {
  const { memory, tracker, listAnswers, listener } = packet;
  // One personal topic is enough. For news and email this is true, so the rule on how to tell the
  // listener about their own things is added; for time and funFacts it is false, and a rule
  // against inventing plans or messages takes its place.
  const personal = topics.some((segment) => personalSegments.includes(segment));
  // Carries its own comma, so the sentence reads "Talk to one listener, Robin, warmly" with a name
  // and "Talk to one listener, warmly" without.
  const name = listener.callMe ? `, ${listener.callMe}` : '';
  // Rules that don't apply come out as false, undefined or 0 and are filtered before the hyphens
  // go on. Two choices have to fit the facts: with the time topic the clock is given only as
  // timeMark in the last line, otherwise not at all; and funFacts opens an exception for music
  // trivia. The rule against inventing a private life has two wordings, because known memory facts
  // may be mentioned.
  return [
    'This is spoken audio for a voice engine: short sentences, contractions, natural rhythm.',
    'No markdown, no emojis, no lists, no hashtags, no stage directions, no sound effects, no (laughs) or *actions*.',
    `${
      topics.includes('funFacts')
        ? 'Use only the facts in FACTS for the listener, station, playlist, and current events; the music trivia you are asked for is the only exception'
        : 'Use only the facts in FACTS'
    }. Never invent times, dates, weather, events, messages, headlines, chart positions or song trivia.`,
    factsRule,
    packet.showBrief &&
      'SHOW CONTINUITY is a record of earlier host dialogue, not evidence of current events or listener details.',
    !personal &&
      (memory?.facts.length
        ? "Apart from WHAT YOU KNOW ABOUT THE LISTENER, FACTS has nothing about the listener's plans: never invent reminders, appointments, plans, messages or family."
        : "Beyond what FACTS says, do not mention the listener's life at all: never invent reminders, appointments, plans, messages or family."),
    (memory?.facts.length || memory?.recently.length) && memoryRule,
    tracker?.lines.length && listRule,
    tracker?.lines.length && listTagRule,
    listAnswers?.lines.length && quickAnswersRule,
    'Say numbers the way a person would, in words.',
    topics.includes('time')
      ? `Never say the clock time yourself: only the last line says it, written exactly as ${timeMark}. Times of events and reminders are fine.`
      : 'Never say what time it is now. Times of events and reminders are fine.',
    personal &&
      'The calendar, reminders, email and notes belong to the listener: tell the listener about them ("you have...").',
    'Name songs only with the exact titles and artists in JUST PLAYED, UP NEXT or PLAYING NOW. Never name any other song or artist.',
    'Of an email say only who it is from and the gist. Never read addresses, numbers, codes or private details.',
    (topics.includes('calendar') || topics.includes('email')) &&
      'WHAT IT IS ABOUT, WHO, ALSO, TO PREPARE and RELATED EMAIL tell more about an event or a message: work in the one or two that matter most, and never read out links, addresses or codes.',
    'Two or more hosts talk to each other by name, answer what was just said and hand off like a real morning show.',
    `Talk to one listener${name}, warmly. Use their name at most once per break.`,
    'Do not repeat lines, jokes or openers from RECENT BREAKS, and never take facts from them: their times are out of date.',
    `Keep every line under ${wordLimit} words.`,
    'Say each fact once per break: never repeat what another host already said.',
    'Never open or close a break with the same words as a recent break.',
  ]
    .filter(Boolean)
    .map((rule) => `- ${rule}`)
    .join('\n');
}
