/*
 * Checks the four judgements on a listener's words against sentences that lie close to the border
 * between them.
 */
import { expect, test } from 'vitest';
import { isAcknowledgement, isCanDoStatement, isQuestion, isQuestionNotRequest } from './utterance';

test('questions are told from requests', () => {
  const questions = ['any news about the meeting', 'who’s coming', 'so what did she write?'];
  // A leading command outweighs the question mark, "why" is too short to count, and "Island" must
  // not be read as "is".
  const others = ['play something upbeat?', 'why', 'that was a lovely song', 'Island songs please'];
  // Filtering for the misjudged sentences makes a failure show which ones they are.
  expect(questions.filter((words) => !isQuestion(words))).toEqual([]);
  expect(others.filter(isQuestion)).toEqual([]);
});

test('a nod is a nod only when nothing else is said', () => {
  expect(['OK, thanks a lot!', 'got it', 'Thank you.'].every(isAcknowledgement)).toBe(true);
  expect(['okra soup', 'ok what time is it?', 'play on'].some(isAcknowledgement)).toBe(false);
});

// The middle column is the object of the request. A vague one turns "can you" into a question
// about abilities, a definite one or none doesn't, and "do you" needs no object.
test.each([
  ['can you play something', 'something', true],
  ['Hey, can you play it?', 'it', true],
  ['can you add milk to my list', 'milk', false],
  ['can you do that', undefined, false],
  ['are you able to add reminders?', 'reminders', true],
  ['do you know my sister', undefined, true],
  ['whatever you play is fine', undefined, false],
])('%s (%s) asks about the hosts: %s', (words, object, expected) => {
  expect(isQuestionNotRequest(words, object)).toBe(expected);
});

test('talk about what the hosts can do is no task', () => {
  expect(
    ['I think you can', 'you could do that too', "I'm sure you will."].every(isCanDoStatement),
  ).toBe(true);
  // More than a bare "you can" follows, so this may be a task.
  expect(isCanDoStatement('I think you can play some jazz')).toBe(false);
});
