/*
 * Names the decision kinds for the settings and tries a connection out on three fixed exchanges.
 * The exchanges run one after another through decide, and each answer must equal the expected one
 * exactly.
 */
import { type DecisionConnection, type DecisionKind, decide } from '@/core/brains';

export const decisionKindLabels: Record<DecisionKind, string> = {
  off: 'Local rules only',
  included: 'Tembrel Decisions · Yat',
  yat: 'Kestrane · Yat',
  openai: 'OpenAI Decisions',
  compatible: 'Custom / local Decisions API',
  chat: 'Custom / local chat completions',
};

/**
 * The order matters: the exchanges expect "h1" where Jules is meant, who is at index 1 counting
 * from 0.
 */
const candidates = ['Rex', 'Jules'];

const decisionTestExchanges = [
  {
    expected: 'h1',
    purpose: 'direct question',
    heard: [{ name: 'Maya', text: 'Jules, did you agree with Rex about the chorus?' }],
  },
  {
    expected: 'h1',
    purpose: 'follow-up using context',
    heard: [
      { name: 'Jules', text: 'I always listen for the bass.' },
      { name: 'Maya', text: 'You said bass. Do you agree with Rex about the drums, though?' },
    ],
  },
  {
    expected: 'none',
    purpose: 'question for listeners',
    heard: [{ name: 'Maya', text: 'Everyone listening at home, are you ready for tonight?' }],
  },
] as const;

/** Says how a connection does with three short made-up exchanges; fails when it can't be asked or errs. */
export async function testDecisions(connection: DecisionConnection): Promise<string> {
  const start = performance.now();
  // A wrong answer doesn't stop the test, so the error can name each miss, as in "direct question;
  // question for listeners". An error thrown by decide ends it at once.
  const missed: string[] = [];
  for (const { expected, purpose, heard } of decisionTestExchanges) {
    // The spread turns the readonly tuple into a fresh, mutable array.
    const answer = await decide(connection, { candidates, heard: [...heard] });
    if (answer !== expected) missed.push(purpose);
  }
  if (missed.length)
    throw new Error(`Connected, but missed: ${missed.join('; ')}. Try a different model.`);
  const ms = Math.round(performance.now() - start);
  return `Test passed: all three routing decisions correct in ${ms} ms total.`;
}
