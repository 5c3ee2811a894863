/**
 * Sorts a short English reply into a plain yes, a plain no or neither. The text is reduced to
 * lowercase letters, apostrophes and single spaces, then has to begin with an opener and consist
 * wholly of listed words and phrases.
 */
const yesWords =
  "yes|yeah|yea|yep|yup|ya|sure|ok|okay|please do|do it|go ahead|go for it|confirm|confirmed|that's right|thats right|correct|sounds good|absolutely|definitely|of course|affirmative|perfect|great|right|alright|all right|please|thanks|thank you|now|it|that|then|so|oh|um|uh|i said|yes i'm sure|i'm sure|both|both of them|all of them";
const yesOpeners =
  "yes|yeah|yea|yep|yup|ya|sure|ok|okay|please do|do it|go ahead|go for it|confirm|confirmed|that's right|correct|sounds good|absolutely|definitely|of course|affirmative|perfect|alright|all right";
const noWords =
  "no|nope|nah|cancel|cancel it|cancel that|don't|dont|do not|never mind|nevermind|stop|forget it|not now|skip it|leave it|negative|wait|hold on|not yet|thanks|thank you|no thanks|please|it|that|this|oh|um|uh|actually|i changed my mind|changed my mind";
const noOpeners =
  "no|nope|nah|cancel|don't|do not|never mind|nevermind|stop|forget it|not now|skip it|leave it|negative|wait|hold on|not yet|actually i changed my mind|i changed my mind";

const only = (words: string) => new RegExp(`^(?:${words})(?: (?:${words}))*$`);
const opener = (words: string) => new RegExp(`^(?:${words})\\b`);
/**
 * Both tests must pass, because fillers may follow an answer but are none themselves: "yes thanks"
 * is 'yes', while "thanks" alone is 'other'.
 */
const answers = [
  ['no', opener(noOpeners), only(noWords)],
  ['yes', opener(yesOpeners), only(yesWords)],
] as const;

/** A plain yes or no; a condition ("yes, but not on Friday") is neither. */
export function readYesNo(words: string): 'yes' | 'no' | 'other' {
  const said = words
    .toLowerCase()
    .replace(/[\u200b-\u200f\u2060\ufeff]/g, '')
    .replace(/[^a-z' ]+/g, ' ')
    .replace(/ +/g, ' ')
    .trim();
  // Nothing is left of a reply without Latin letters, such as an emoji or "123".
  if (!said || said.split(' ').length > 10) return 'other';
  return answers.find(([, opens, all]) => opens.test(said) && all.test(said))?.[0] ?? 'other';
}
