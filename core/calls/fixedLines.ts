/*
 * Supplies the sentences a host can say without a brain, and tells which words of the listener
 * need none. A fixed line is drawn at random from its variants, in the form with or without the
 * name, and its placeholders are filled last. Small talk is matched by two narrow patterns and the
 * acknowledgement check; whatever they don't match comes back as undefined, so the caller can tell
 * that it needs another answer.
 */
import { errorMessage, isAcknowledgement } from '@/core/text';

/** What a host says in a call without asking a brain; each in its form with and without the name. */
type Variants = readonly (readonly [named: string, plain: string])[];

const greetings: Variants = [
  ["Hey {name}, you're on {station}. What's up?", "Hey, you're on {station}. What's up?"],
  [
    "{station}, you're on the air with me. Hi {name}, what's going on?",
    "{station}, you're on the air with me. What's going on?",
  ],
  [
    'Hey {name}! Good to hear from you on {station}. What can I do for you?',
    'Hey there, good to hear from you on {station}. What can I do for you?',
  ],
  [
    "{name}! You're live on {station}. What's on your mind?",
    "You're live on {station}. What's on your mind?",
  ],
];
const brainless =
  'Heads up, my AI brain is off right now, so I can only take song requests and notes. Want me to play something, or should I write something down?';

/**
 * The {name} in the template strings has no dollar sign, so it stays a placeholder until fixedLine
 * fills it.
 */
const lines = {
  greeting: greetings,
  scriptedGreeting: [[`Hey {name}! ${brainless}`, `Hey! ${brainless}`]],
  stillThere: [
    ['{name}, you still there?', 'You still there?'],
    ['Hello? {name}, are you still with me?', 'Hello? Are you still with me?'],
    ["I'm still here whenever you're ready.", "I'm still here whenever you're ready."],
  ],
  wrapUp: [
    [
      "Sounds like you stepped away, {name}. I'll let you go and get the music back on. Call anytime.",
      "Sounds like you stepped away. I'll let you go and get the music back on. Call anytime.",
    ],
    [
      "I think I lost you, {name}. No worries, I'll put the music back on. Talk soon.",
      "I think I lost you. No worries, I'll put the music back on. Talk soon.",
    ],
  ],
  signOff: [
    ['Thanks for calling, {name}. Back to the music!', 'Thanks for calling. Back to the music!'],
    ['Anytime, {name}. Here comes the music.', 'Anytime. Here comes the music.'],
    ['Talk soon, {name}. Enjoy the music.', 'Talk soon. Enjoy the music.'],
  ],
  limit: [
    [
      "That's our time for this call, {name}. Call back anytime. Here's the music.",
      "That's our time for this call. Call back anytime. Here's the music.",
    ],
  ],
} satisfies Record<string, Variants>;

export type FixedLine = keyof typeof lines;

export function fixedLine(
  line: FixedLine,
  { name = '', station }: { name?: string; station: string },
  random = Math.random,
): string {
  const variants: Variants = lines[line];
  // With four greetings a random value of 0.5 picks index 2. A value of 1, which Math.random never
  // returns, would run past the end and give an empty line.
  const [named = '', plain = ''] = variants[Math.floor(random() * variants.length)] ?? [];
  const values: Record<string, string> = { name, station };
  // The values go in through a function and in one pass: a dollar sign in a name is kept as it is,
  // and braces in a name are not filled again.
  return (name ? named : plain).replace(
    /\{(name|station)\}/g,
    (_, key: string) => values[key] ?? '',
  );
}

/**
 * At most four words may follow the greeting, and none of the listed request words: "hey Maya"
 * matches, "hey, can you play jazz" does not.
 */
const hello =
  /^\W*(?:hi|hey|hello|good (?:morning|afternoon|evening))\b(?!.*\b(?:can|could|play|what|when|where|who|why|tell)\b)(?:\W+\p{L}+){0,4}\W*$/iu;

const thanks = /^\W*(?:\p{L}+\W+){0,2}thank(?:s| you)\b(?:\W+\p{L}+){0,3}\W*$/iu;

/** What takes no brain to answer. */
export function smallTalk(said: string, name?: string): string | undefined {
  // The greeting is tested first, so "hi, thanks" is greeted back instead of getting "Anytime."
  if (hello.test(said)) return `Hi${name ? ` ${name}` : ''}! What can I play for you?`;
  return isAcknowledgement(said) || thanks.test(said) ? 'Anytime.' : undefined;
}

export const limitWarning = (minutes: number): string =>
  `Quick heads up, we have about ${minutes === 1 ? 'a minute' : `${minutes} minutes`} left on this call.`;

export const noAnswerLine = "Sorry, my AI didn't answer just now.";

/** The same for the eye, with the reason. */
export const noAnswerNotice = (error: unknown): string =>
  `Your hosts' AI did not answer (${errorMessage(error).replace(/\.$/, '')}).`;
