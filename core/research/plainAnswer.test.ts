import { expect, test } from 'vitest';
import type { AnswerPacket } from './askable';
import { plainAnswer } from './plainAnswer';

const now = new Date(2026, 2, 3, 10).getTime();

test.each([
  ['what time is it', /^It's ten/],
  ['Hey Jules, what time is it?', /^It's ten/],
  ['what time is the budget meeting', undefined],
  ['Maya, what do I have today?', /^There's nothing on your calendar for the rest of today/],
  ["what's the weather tomorrow", undefined],
])('%j is answered with %s', (said, answer) => {
  const told = plainAnswer(said, { calendar: [] } as unknown as AnswerPacket, now)?.answer;
  if (answer) expect(told).toMatch(answer);
  else expect(told).toBeUndefined();
});
