import { parseSongRequest, readYesNo } from '@/core/radio';

const goodbye =
  /\b(?:good ?bye|bye(?: bye)?|(?<!\bto )see y(?:a|ou)|talk (?:to you )?(?:later|soon)|catch you later|(?:gotta|got to|have to) go|i'?ll let you go|hang up|end (?:the )?call)\b|^(?:(?:ok|okay|alright|cool) )?later$/;
const done =
  /\b(?:that'?s (?:all|it|everything)|that is (?:all|it|everything)|that'll be all|nothing else|(?:i'm|we're) (?:all )?(?:good|done|set)|all (?:good|set|done)|no that's (?:it|all))\b/;
const wellBeing = /\b(?:(?:i'm|we're) (?:all )?|all )good\b/;
const opener =
  /^(?:what|when|where|who|why|how|is|are|can|could|do|does|did|will|would|should|tell)\b/;
const fillers =
  /\b(?:thank you so much|have a good (?:one|day|night)|for now|thank you|appreciate it|you too|ok|okay|alright|great|cool|perfect|awesome|yeah|yes|yep|no|nope|well|so|oh|and|then|today|now|thanks?|much|man|buddy|guys|again|really|very|bye|please)\b/g;

const wordsIn = (text: string) => text.split(' ').filter(Boolean);

/**
 * Whether the listener's words end the call. Songs are called "See You Again" and "Bye Bye Bye", and
 * "I'm good" is a greeting while nothing has been said yet.
 */
export function isGoodbye(
  words: string,
  hostNames: readonly string[] = [],
  { isFirst = false } = {},
): boolean {
  if (/\?\s*$/.test(words) || parseSongRequest(words)) return false;
  const said = words
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .replace(/[^a-z' ]+/g, ' ')
    .replace(/ +/g, ' ')
    .trim();
  if (!said || opener.test(said) || wordsIn(said).length > 9) return false;
  const isBye = goodbye.test(said);
  if (!isBye && (!done.test(said) || (isFirst && wellBeing.test(said)))) return false;
  const names = new Set(hostNames.map((name) => name.toLowerCase()));
  const rest = wordsIn(said.replace(goodbye, ' ').replace(done, ' ').replace(fillers, ' ')).filter(
    (word) => !names.has(word),
  );
  // "That's all for the dentist" and "I'm good at chess" go on.
  return rest.length <= (isBye ? 2 : 0);
}

/** The answer in "Yes please, thanks, bye", as plain as a question wants it. */
export function answerBeforeGoodbye(words: string): 'yes' | 'no' | undefined {
  const rest = words.toLowerCase().replace(/[‘’]/g, "'").replace(goodbye, ' ').replace(done, ' ');
  const answer = readYesNo(rest);
  return answer === 'other' ? undefined : answer;
}
