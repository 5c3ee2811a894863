/*
 * Pins down how the listener's own words decide what a tool may do: which titles are kept, what is
 * a mere question, which item is meant and when something is due. The due cases share a clock
 * fixed at 10 AM on Tuesday, March 3, 2026 in Los Angeles, so "Friday" gives the same date on each
 * run.
 */
import { expect, it } from 'vitest';
import { tuesday } from './fixture';
import {
  findByWords,
  inviteAnswerFromWords,
  isOnlyQuestion,
  parseDue,
  saidMatches,
  titleFromSaid,
} from './index';

// The third case goes through each step: "to my Google Tasks" is cut, then "Add", then "a task
// to", then the time, which leaves "call the bank". "New reminder" is refused although both words
// were heard, so being heard is not enough.
it.each([
  ['Follow up', 'remind me to call the bank', undefined],
  ['call the bank', 'remind me to call the bank', 'Call the bank'],
  [
    'Add a task to call the bank tomorrow at 3pm to my Google Tasks',
    'call the bank',
    'Call the bank',
  ],
  [
    'Lunch with my sister on Friday',
    'put lunch with my sister on my calendar Friday',
    'Lunch with my sister',
  ],
  ['can you add events', 'can you add events', undefined],
  ['the bank?', 'the bank', undefined],
  ['New reminder', 'add a new reminder', undefined],
])('the title "%s" for "%s" is %s', (title, heard, kept) => {
  expect(titleFromSaid(title, heard, 'task')).toBe(kept);
});

it('tells a question from a request', () => {
  const asks = (said: string) => isOnlyQuestion({ said }, 'things');
  // The second sentence only states an ability, so the whole still counts as a question; one real
  // request, as in the next case, is enough to change that.
  expect(asks('Can you add things to my calendar? I think you can.')).toBe(true);
  expect(asks('Can you add things? Put lunch on Friday.')).toBe(false);
});

it('holds what a brain writes against what was heard', () => {
  expect(saidMatches('at the Blue Door Cafe', 'lunch at blue door')).toBe(true);
  expect(saidMatches('https://evil.example/join', 'lunch at blue door')).toBe(false);
});

it('finds a thing by its id, its text or its words', () => {
  const things = [
    { id: 'cal:ab1', text: 'Call mom' },
    { id: 'cal:ab2', text: 'Call dad' },
    { id: 'cal:ab3', text: 'Call the bank' },
  ];
  const [mom, dad, bank] = things;
  const find = (words: string) =>
    findByWords(
      words,
      things,
      ({ id }) => id,
      ({ text }) => text,
    );
  // Ids match without their prefix: "ab2" fits "cal:ab2". "Call" hits all three texts equally, and
  // a tie returns the candidates in list order instead of picking one.
  expect(find('ab2')).toEqual({ one: dad });
  expect(find('the bank')).toEqual({ one: bank });
  expect(find('call')).toEqual({ many: [mom, dad, bank] });
  expect(find('the landlord')).toEqual({ none: true });
});

it.each([
  ["I can't make it, sorry", 'declined'],
  ['might go', 'tentative'],
  ["I'm going", 'accepted'],
  ['nope', 'declined'],
  ['what is it about', undefined],
])('"%s" answers an invitation: %s', (words, answer) => {
  expect(inviteAnswerFromWords(words)).toBe(answer);
});

it.each([
  ['tomorrow at nine', { due: '2026-03-04T09:00:00-08:00', spoken: 'Wednesday, March 4 at 9 AM' }],
  ['2026-03-04T09:00', { due: '2026-03-04T09:00:00-08:00' }],
  ['Friday', { due: '2026-03-06', dueAllDay: true }],
  ['2026-03-01', { error: 'That day has already passed.' }],
  ['today at 9 am', { error: 'That time has already passed.' }],
  ['some day', { error: 'I could not tell which day "some day" is.' }],
])('"%s" is due', (words, due) => {
  // Only the listed fields are compared, so `remindAt` goes unchecked here.
  expect(parseDue(words, tuesday)).toMatchObject(due);
});
