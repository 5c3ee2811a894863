/*
 * Runs plainAnswer over things a listener might say and checks either the start of the reply or
 * that there is none. The undefined rows matter as much as the others: they hold words such as
 * "cold" or "what time" that must not trigger a plain answer.
 */
import { expect, test } from 'vitest';
import type { AnswerPacket } from './askable';
import { plainAnswer } from './plainAnswer';

/**
 * Months count from zero, so this is 3 March at 10:00 local time, which makes "It's ten" hold in
 * any time zone.
 */
const now = new Date(2026, 2, 3, 10).getTime();

const weather = {
  temperature: 8,
  condition: 'light rain',
  place: 'Ghent',
  precipitationChance: 20,
};

test.each([
  ['what time is it', /^It's ten/],
  ['Hey Jules, what time is it?', /^It's ten/],
  ['what time is the budget meeting', undefined],
  ['Maya, what do I have today?', /^There's nothing on your calendar for the rest of today/],
  ["what's the weather tomorrow", undefined],
  ['Is it raining outside?', /^It's 8 degrees/],
  ['Will it rain today?', /^It's 8 degrees .*\. The chance of rain is 20 percent\.$/],
  ['How cold is it?', /^It's 8 degrees and light rain in Ghent\.$/],
  ['do I need an umbrella', /^It's 8 degrees/],
  ['my coffee is cold', undefined],
  ['how hot is the oven', undefined],
])('%j is answered with %s', (said, answer) => {
  const told = plainAnswer(said, { calendar: [], weather } as unknown as AnswerPacket, now)?.answer;
  if (answer) expect(told).toMatch(answer);
  else expect(told).toBeUndefined();
});
