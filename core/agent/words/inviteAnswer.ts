import { phrase } from './spokenText';

export type InviteAnswer = 'accepted' | 'declined' | 'tentative';

/** The first that matches: "I can't make it, maybe next time" would be a maybe otherwise. */
const answers: [InviteAnswer, RegExp][] = [
  ['tentative', phrase('maybe|tentative(?:ly)?|might (?:go|make it|come)|not sure')],
  [
    'declined',
    phrase(
      "declin(?:e|es|ed|ing)|(?:can'?t|cannot) (?:go|make|come|attend)|won'?t (?:go|make|be)|not going|say no|turn (?:it )?down|reject(?:ed)?",
    ),
  ],
  [
    'accepted',
    phrase(
      "accept(?:ed)?|yes to|say yes|i'?ll (?:go|be there|come|attend)|i'?m going|going to (?:go|attend)|count me in|attend",
    ),
  ],
];
const plainAnswers: [InviteAnswer, RegExp][] = [
  ['tentative', phrase('maybe')],
  ['declined', phrase('no|nope')],
  ['accepted', phrase('yes|yeah|yep')],
];

const answerIn = (words: string, rules: typeof answers) => {
  const said = words.toLowerCase().replace(/[‘’]/g, "'");
  return rules.find(([, pattern]) => pattern.test(said))?.[0];
};

/** How the listener wants an invitation answered, said in a whole sentence. */
const inviteResponse = (words: string) => answerIn(words, answers);

/** The same where the question was asked already, so that a plain yes will do. */
export const inviteAnswerFromWords = (words: string) =>
  inviteResponse(words) ?? answerIn(words, plainAnswers);
