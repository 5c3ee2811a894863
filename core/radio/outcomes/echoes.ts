import { contentTokens, hasLetterOrDigit } from '@/core/text';
import type { Effect } from './types';

/** Kinds of effect after which nothing has happened, so no host may claim it. */
const unsettled: Effect['kind'][] = [
  'asked',
  'cancelled',
  'failed',
  'expired',
  'refused',
  'needs',
  'problem',
  'held',
];

/** What the app's line says, and how a host would say the same in other words. */
const sameNews: [line: RegExp, sentence: RegExp][] = [
  [
    /\b(?:just to check|should i go ahead|yes or no)\b/i,
    /\b(?:just to check|should i go ahead|yes or no)\b/i,
  ],
  [
    /^done\b/i,
    /^(?:(?:okay|ok|alright|all right),? |and )?(?:it'?s |all )?done\b|\b(?:it'?s|all) done\b/i,
  ],
  [/\bon your google calendar\b/i, /\b(?:on|in|to|onto) your (?:google )?calendar\b/i],
  [/\bin (?:your )?google tasks\b/i, /\b(?:in|to|into) (?:your )?google tasks\b/i],
  [
    /\b(?:marked complete|mark it complete)\b/i,
    /\bmark(?:ed)? (?:(?:it|that) )?(?:as )?(?:completed?|done)\b/i,
  ],
  [
    /\bleave that alone\b/i,
    /\b(?:leave (?:that|it) (?:alone|be)|won'?t (?:add|do|put|book|schedule|touch|mark|answer|send)|will not|not (?:adding|doing|putting|booking)|scrap(?:ped)? (?:that|it)|forget (?:it|that|about it)|nothing (?:(?:was|is|has been|got) )?(?:added|done|changed)|hold off|left (?:it|that) alone)\b/i,
  ],
  [
    /\badded to your list\b/i,
    /\b(?:(?:added|put|popped|saved|noted|stuck)\b.*\b(?:your|the) list|(?:on|to) your list)\b/i,
  ],
  [
    /\bkeep it on your list\b/i,
    /\b(?:(?:keep|stays?|leave|left|still) (?:it )?on (?:your|the) list|still open)\b/i,
  ],
  [/\bticked off\b/i, /\b(?:ticked|checked|crossed|marked) (?:(?:it|that) )?off\b/i],
  [
    /\bi said you (?:are going|can not|might)\b/i,
    /\b(?:i(?:'?ve)? (?:said|told (?:them|her|him)|let (?:them|her|him) know)|you'?re going|accepted|declined)\b/i,
  ],
  [
    /\b(?:did not work|nothing changed|timed out)\b/i,
    /\b(?:did(?: not|n'?t) (?:work|go through)|nothing changed|timed out|something went wrong)\b/i,
  ],
  [
    /\bisn'?t in your calendar yet\b/i,
    /\b(?:(?:can'?t|can not|cannot|unable to|not able to) (?:accept|answer|respond)|invitations? from (?:new|unknown) (?:senders?|people)|open the email|not (?:in|on) your calendar|google holds)\b/i,
  ],
  [/\bin settings\b/i, /\b(?:settings|reconnect|permission|turn on)\b/i],
  [
    /\b(?:stays with you|not allowed)\b/i,
    /\b(?:not allowed|can'?t (?:help|do) (?:with )?that|stays with you)\b/i,
  ],
];

const asks =
  /\b(?:should i|shall i|can i|may i|want me to|would you like (?:me|it)|do you want|yes or no|go ahead|confirm|sound good|what day|what time|which one|which invitation)\b/i;

const cannot =
  /\b(?:can'?t|cannot|can not|unable to|not able to|won'?t be able to)\b[^.!?]{0,30}\b(?:accept|answer|respond|decline|add|put|book|schedule|mark|tick|do that|do it|handle|help with)\b/i;

const claims = [
  "(?:i|we)(?:'ve| have) (?:(?:just|already|now|gone ahead and) )?(?:added|put|popped|scheduled|booked|set|created|marked|accepted|declined|ticked|sent|done|taken care|handled|sorted|locked|blocked|pencil+ed|answered|responded|rsvp'?d|saved|noted|made)",
  "(?:i|we) (?:(?:just|already|went ahead and) )?(?:added|put|popped|scheduled|booked|created|marked|accepted|declined|ticked|blocked|pencil+ed|rsvp'?d)",
  'got (?:you|that|it|this) (?:all )?(?:covered|sorted|handled|done|booked|down|in)',
  "(?:you'?re|you are|we'?re|we are) (?:all )?(?:set|booked|sorted|good to go|in)",
  'all set|consider it done|taken care of|one less thing|on the books|done and dusted|coming right up|no need to worry about',
  "(?:it|that|this)(?:'s| is| has been) (?:now )?(?:done|added|booked|scheduled|sorted|official|locked in|happening|on there|in there|taken care of|handled|confirmed|saved)",
  "(?:it's|that's|is|are) (?:(?:now|already) )*(?:on|in) your (?:google )?(?:calendar|tasks|list)",
  '(?:locked|pencill?ed|blocked) (?:(?:it|that) )?in',
  "(?:i'?ll|i will|let me|i'?m going to|i'?m gonna) (?:(?:just|go ahead and) )?(?:add|put|pop|get|schedule|book|set|take care|handle|make sure|pencil|block|mark|tick|send|let (?:them|her|him) know|tell|answer|accept|decline|save|note|create)",
  "i'?m (?:adding|putting|popping|scheduling|booking|on it|taking care)",
  "(?:it|that)'?ll be (?:on|in) your",
  'will be (?:on|in) your (?:google )?(?:calendar|tasks|list)',
].map((form) => new RegExp(`\\b(?:${form})\\b`, 'i'));

const straighten = (text: string) => text.replace(/[’‘ʼ`´]/g, "'");

function wordsOf(text: string): string[] {
  return straighten(text)
    .toLowerCase()
    .replace(/["“”„«»]/g, ' ')
    .split(/[^\p{L}\p{M}\p{N}']+/u)
    .map((word) => word.replace(/^'+|'+$/g, ''))
    .filter(Boolean);
}

/** The words stand in the same order, next to each other, in the other text. */
const holdsRun = (words: readonly string[], run: readonly string[]) =>
  ` ${words.join(' ')} `.includes(` ${run.join(' ')} `);

const copiedWords = 6;

function repeats(sentence: string, line: string): boolean {
  const [said, own] = [wordsOf(sentence), wordsOf(line)];
  if (said.length >= 4 && holdsRun(own, said)) return true;
  if (own.length >= 4 && holdsRun(said, own)) return true;
  const copied = said.some(
    (_, i) => i + copiedWords <= said.length && holdsRun(own, said.slice(i, i + copiedWords)),
  );
  if (copied) return true;

  const tokens = new Set(contentTokens(sentence));
  const known = new Set(contentTokens(line));
  const shared = [...tokens].filter((token) => known.has(token)).length;
  if (tokens.size >= 3 && shared >= 0.6 * tokens.size) return true;

  return sameNews.some(([news, wording]) => news.test(line) && wording.test(sentence));
}

/** Why a host may not say a sentence beside the app's own line. */
function classifyEcho(
  sentence: string,
  action: Pick<Effect, 'kind' | 'line' | 'item'>,
): 'repeat' | 'asks' | 'claims' | undefined {
  const said = straighten(sentence);
  const line = straighten(action.line);
  if (repeats(said, line)) return 'repeat';
  if (/\?|yes or no/i.test(line) && said.includes('?') && asks.test(said)) return 'asks';
  if ((action.kind === 'asked' || action.kind === 'held') && cannot.test(said)) return 'claims';
  if (unsettled.includes(action.kind) && claims.some((claim) => claim.test(said))) {
    // The item is on Your list by now; only the change elsewhere waits for the listener's yes.
    const aboutList = /\b(?:your|the) list\b/i.test(said) && !/google/i.test(said);
    return action.kind === 'asked' && action.item && aboutList ? 'repeat' : 'claims';
  }
  return undefined;
}

const sentenceBreak = /(?<=[.!?…])\s+(?=["'“‘(]?[A-Z\d])/;

/**
 * What the hosts wrote, without the sentences that say the app's line again, ask its question or
 * claim what has not happened: the listener hears once, and truly, how things stand.
 */
export function dropEchoes<L extends { text: string }>(
  lines: readonly L[],
  action: Pick<Effect, 'kind' | 'line' | 'item'>,
): L[] {
  return lines.flatMap((line) => {
    if (line.text.trim() === action.line.trim()) return [];
    const sentences = line.text.split(sentenceBreak).filter((sentence) => sentence.trim());
    const kept = sentences.filter((sentence) => !classifyEcho(sentence, action));
    if (!hasLetterOrDigit(kept.join(' '))) return [];
    return kept.length === sentences.length ? line : { ...line, text: kept.join(' ').trim() };
  });
}
