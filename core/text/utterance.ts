/** What a listener's words are: a question, a request, a nod. */

const startsWith = (words: string) => new RegExp(`^(?:${words})(?![\\p{L}\\p{M}\\p{N}])`, 'iu');

/**
 * `isQuestion` tests this first, so "remind me to call" is no question although "remind me" is
 * among the openings below.
 */
const command = startsWith('play|put on|add|note|remember|remind me to|skip|stop|turn');
const questionStart = startsWith(
  "who|what|what's|whats|when|where|why|how|is|are|does|do|did|can|could|will|tell me|read me|read it|remind me|any|was|were",
);
/**
 * These count anywhere in the sentence, so "anyone coming to dinner" is a question without a
 * question mark or a listed opening.
 */
const followUp =
  /\b(?:more about|details?|the link|video|zoom|meet|teams|attend|coming|agenda|about that|about the|that (?:meeting|event|call|story|email|message|headline|article)|who'?s|what's in|say about)\b/i;

/**
 * The patterns spell "what's" and "who's" with a straight apostrophe, so curly ones have to be
 * replaced before matching.
 */
const straight = (words: string) => words.trim().replace(/[‘’]/g, "'");

export function isQuestion(words: string): boolean {
  const said = straight(words);
  return (
    said.length > 3 &&
    !command.test(said) &&
    (said.includes('?') || questionStart.test(said) || followUp.test(said))
  );
}

/**
 * Up to six more words may follow the nod, made of letters only. A question mark therefore breaks
 * the match, as in "ok what time is it?", and "okra" fails because a space or mark must come after
 * "ok".
 */
const acknowledgement =
  /^(?:ok|okay|got it|gotcha|thanks|thank you|thank|noted|cool|will do|on it|understood|roger)(?:[\s,.!]+\p{L}+){0,6}[\s,.!]*$/iu;

/** "Okay, thanks", and nothing else. */
export const isAcknowledgement = (words: string) => acknowledgement.test(words.trim());

/**
 * Brings words into the form that the patterns below expect. Several of them have no flag for case
 * and end in `$`, so capitals and closing marks would make them fail. "Hey, can you play it?"
 * becomes "can you play it".
 */
function plainWords(words: string): string {
  return words
    .toLowerCase()
    .replace(/[\u200b-\u200f\u2060\ufeff]/g, '')
    .replace(/[‘’]/g, "'")
    .replace(/^\s*(?:(?:hey|hi|so|ok|okay|um|uh|well|and|also|oh)[,!\s]+)+/, '')
    .replace(/(?<![?.!\s])[?.!\s]+$/, '')
    .replace(/\s+/g, ' ')
    .trim();
}

/**
 * The first two must open the sentence, while the last may stand anywhere in it. `startsWith`
 * wants the word to end there, so "whatever you play is fine" doesn't pass for "what".
 */
const asking = [
  startsWith('what|which|who|whom|whose|when|where|why|how'),
  startsWith(
    '(?:do|does|did|is|are|am|was|were|have|has|had|should|shall|may|might) (?:you|u|i|we|they|it|there|my|your|the|that|this)',
  ),
  /\b(?:able to|know how to|allowed to|have access to|is it possible|are you capable|how do i|how can i)\b/,
];
/**
 * This opening fits requests as well, so it decides nothing without a vague object.
 */
const askingTheHosts = startsWith("(?:can|could|would|will) (?:you|u|the hosts|y'?all)");
/**
 * The whole object has to match: "some music" is vague, but "the new album" is not.
 */
const vagueObject =
  /^(?:(?:an?|some|any|my|more|other|new) )?(?:things?|stuff|something|anything|everything|items?|tasks?|todos?|to-dos?|events?|appointments?|reminders?|notes?|songs?|music|tracks?|it|that|this|them|those|these|ones?|more|whatever|what i (?:say|tell you))$/;

/** "Can you play something?" asks what the hosts can do; "can you play the new album" is a request. */
export function isQuestionNotRequest(words: string, object?: string): boolean {
  const said = plainWords(words);
  if (!said) return false;
  // The object goes through `plainWords` too, so "Reminders?" is recognised as "reminders". With
  // no object, "can you do that" isn't taken as a question.
  return (
    asking.some((pattern) => pattern.test(said)) ||
    (askingTheHosts.test(said) && object !== undefined && vagueObject.test(plainWords(object)))
  );
}

const canDo =
  /^(?:(?:(?:i|we) ?)?(?:(?:'m|am) )?(?:think|thought|guess|bet|believe|suppose|know|hope|sure|pretty sure) (?:that )?)?(?:you|u|the hosts|y'?all) (?:can|could|should|will|would|might|may|do|are)(?: (?:be able to|do (?:it|that|this)|too|now|already|though))*$/;

/** "I think you can": talk about the hosts, nothing to act on. */
export const isCanDoStatement = (words: string) => canDo.test(plainWords(words));
