/*
 * Turns the outcome of a memory command into words for the hosts. The outcome's `op` picks an
 * entry in one table, and three exported functions read the note, the instruction or the spoken
 * line from it. Without an outcome they give an empty string, so callers can pass on what
 * applyMemoryCommand returned even when the words held no command.
 */
import type { MemoryOutcome } from './commands';

/** How a host learns of an outcome: a fact, a task, and a line for when no brain answers. */
interface OutcomeTexts {
  note: (who: string, outcome: MemoryOutcome) => string;
  instruction: string;
  spoken: string;
}

const kept: OutcomeTexts = {
  note: (who, { text }) =>
    `MEMORY: ${who} asked you to remember something, and you now remember: "${text}". It is saved.`,
  instruction:
    'Confirm in a few words that you will remember it (like "Got it, I will remember that."), once. Do not read the whole memory back.',
  spoken: 'Got it, I will remember that.',
};
const nothingSaved = 'Say kindly, in one short sentence, that nothing was saved and why.';

/**
 * The Record type demands an entry for each `op`, so a new kind of outcome does not compile until
 * it has its texts.
 */
const texts: Record<MemoryOutcome['op'], OutcomeTexts> = {
  remembered: kept,
  updated: kept,
  forgot: {
    note: (who, { text }) =>
      `MEMORY: ${who} asked you to forget something: "${text}" is forgotten now.`,
    instruction:
      'Confirm in a few words that it is forgotten (like "Done, I have forgotten that."), once.',
    spoken: 'Done, I have forgotten that.',
  },
  notfound: {
    // The text is empty when the listener just said "forget that", hence the "something".
    note: (who, { text }) =>
      `MEMORY: ${who} asked you to forget ${text ? `"${text}"` : 'something'}, but you had nothing like that saved.`,
    instruction: nothingSaved,
    spoken: "I don't have anything like that saved, so there is nothing to forget.",
  },
  'forget-all': {
    // applyMemoryCommand deletes no card for this outcome, so the texts point to the settings and
    // do not claim that anything was forgotten.
    note: () =>
      'MEMORY: the listener asked you to forget everything. That is done in the app: Settings, What your hosts remember, Forget everything.',
    instruction:
      'Say kindly, in one short sentence, where they can clear everything (Settings, What your hosts remember).',
    spoken: 'To clear everything, open Settings and then What your hosts remember.',
  },
  refused: {
    note: (who, { problem }) =>
      `MEMORY: ${who} asked you to remember something you cannot keep (${cardProblemText(problem)}). Nothing was saved.`,
    instruction: nothingSaved,
    spoken: 'I could not save that one.',
  },
};

/** Why a card is not kept, as a host can say it. */
export function cardProblemText(problem: MemoryOutcome['problem']): string {
  if (problem === 'secret') return 'passwords, codes and numbers like that are never kept';
  // A remember command sets `asked`, so a sensitive topic is no reason for refusal there; what
  // remains besides a secret or a full memory is a text that is too short.
  return problem === 'full' ? 'the memory is full' : 'it was empty';
}

export const memoryNoteLine = (outcome?: MemoryOutcome) =>
  outcome
    ? texts[outcome.op].note(
        outcome.from === 'app' ? "The listener's AI assistant" : 'The listener',
        outcome,
      )
    : '';

export const memoryInstruction = (outcome?: MemoryOutcome) =>
  outcome ? texts[outcome.op].instruction : '';

export function memoryConfirmation(outcome?: MemoryOutcome): string {
  if (!outcome) return '';
  // Looks at the problem before the `op`, since the general line for a refusal gives no reason. A
  // full memory still gets that general line.
  return outcome.problem === 'secret'
    ? 'I never keep passwords, codes or numbers like that, so I did not save it.'
    : texts[outcome.op].spoken;
}
