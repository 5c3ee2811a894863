import {
  capitalized,
  cleanText,
  contentTokens,
  isCanDoStatement,
  isQuestionNotRequest,
} from '@/core/text';
import {
  hedgeTokens,
  listTokens,
  matchWords,
  sameWord,
  vagueTokens,
  vagueWords,
} from './matchWords';
import { stripWhen } from './stripWhen';

/*
 * A brain invents: it names a task in words nobody said, and takes a question for a request. A tool
 * that changes something acts only on what the listener's own words bear out.
 */

/** What a refused tool tells the brain. */
export const refusals = {
  notNamed: 'The listener has not named that one: ask which one they mean. Nothing changed.',
  onlyQuestion:
    'They asked a question (whether you can), not for something to be done: answer it and ask what they want. Nothing was changed.',
  notTheirWords:
    "Use the listener's own words for that: ask them what to call it. Nothing was changed.",
} as const;

export function argText(value: unknown, max = 300): string {
  const text = typeof value === 'number' ? String(value) : typeof value === 'string' ? value : '';
  return text.trim().slice(0, max);
}

/** At least that share of the text's telling words was heard. */
function sharesWords(text: string, heard: string, ratio = 0.5): boolean {
  const tokens = [...new Set(listTokens(text))].filter((token) => !vagueTokens.has(token));
  const known = new Set(listTokens(heard));
  return tokens.length > 0 && tokens.filter((t) => known.has(t)).length >= ratio * tokens.length;
}

export function saidMatches(text: string, heard: string): boolean {
  const words = matchWords(text).filter((word) => !vagueWords.has(word));
  const known = matchWords(heard);
  const found = words.filter((word) => known.some((other) => sameWord(word, other)));
  return words.length > 0 && found.length >= Math.ceil(words.length / 2);
}

/** The words bring up the thing, by any word of its title. */
export function mentionsAny(title: string, words: string): boolean {
  const known = matchWords(words);
  return matchWords(title).some((word) => word.length > 2 && known.some((w) => sameWord(word, w)));
}

/** "Can you add things to my calendar?" asks for an answer, not for a change. */
export function isOnlyQuestion({ said }: { said: string }, title: string): boolean {
  const sentences = said
    .split(/(?<=[.?!])\s+/)
    .map((sentence) => sentence.trim())
    .filter(Boolean);
  const asks = (sentence: string) => isQuestionNotRequest(sentence, title);
  return sentences.some(asks) && sentences.every((s) => asks(s) || isCanDoStatement(s));
}

const place =
  /\b(?:to|on|into|in) (?:my|the|your) (?:google )?(?:calendar|task list|tasks?|list)\b/gi;
const leadingVerb = {
  event: /^(?:add|put|schedule|book|create|make)\s+/i,
  task: /^(?:add|put)\s+/i,
};
const leadingNoun =
  /^(?:an?\s+)?(?:new\s+)?(?:google\s+)?(?:task|reminder|event)\s*(?:(?:to|for|called|named|saying)\b|:)\s*/i;
const canYou =
  /^(?:can|could|would|will|do|does|did|are|is|should|shall|may|might)\s+(?:you|u|the hosts|y['‘’]?all)(?![\p{L}\p{N}])/iu;

/** The title a brain proposes, when it is the listener's own. */
export function titleFromSaid(
  proposed: unknown,
  heard: string,
  kind: 'event' | 'task',
): string | undefined {
  if (typeof proposed !== 'string') return undefined;
  const title = stripWhen(
    cleanText(proposed.replace(place, ' '), 120)
      .replace(leadingVerb[kind], '')
      .replace(leadingNoun, ''),
  );
  const telling = listTokens(title).some((t) => !vagueTokens.has(t) && !hedgeTokens.has(t));
  if (!contentTokens(title).length || canYou.test(title) || /\?\s*$/.test(proposed))
    return undefined;
  return telling && sharesWords(title, heard) ? capitalized(title) : undefined;
}
