/*
 * Tests how words of the listener become memory cards: the turn to the second person, the guess of
 * a kind, the end date of a plan, and the cleaning and cutting of text. Dates are counted from a
 * fixed Wednesday, so the results don't depend on the day of the run.
 */
import { expect, test } from 'vitest';
import { cleanCardText, guessCardKind, toCardDraft, toSecondPerson } from './card';

test.each([
  ["I'm told my boss likes me", "You're told your boss likes you"],
  ['I’ve hurt myself, the blame is mine', "You've hurt yourself, the blame is yours"],
  ['we were ill in Madrid, it was our id', 'We were ill in Madrid, it was your id'],
  ['I was late since I take the I-95', 'You were late since you take the I-95'],
  ['crème brûlée is my favorite', 'Crème brûlée is your favorite'],
])('%s is told to the listener', (said, card) => expect(toSecondPerson(said)).toBe(card));

test('a visit next weekend is a plan that ends with it, and what is over is none', () => {
  // Months count from 0, so this is March 4, 2026, at nine.
  const now = new Date(2026, 2, 4, 9).getTime();
  // The weekend is March 14 and 15; the card ends in the last millisecond of that Sunday.
  expect(toCardDraft('my sister visits next weekend!', now)).toEqual({
    text: 'Your sister visits the weekend of March 14',
    kind: 'plans',
    expiresAt: new Date(2026, 2, 16).getTime() - 1,
  });
  expect(toCardDraft('I moved to Ghent on March 1', now)).toEqual({
    text: 'You moved to Ghent on March 1',
    kind: 'about',
  });
});

test.each([
  ['I got a puppy this morning', undefined],
  ['I started a new job on Monday', undefined],
  ['I work Monday to Friday', undefined],
  ['I started a course next to the park', undefined],
  ['I booked a table for Friday', 7],
  ['the plumber comes on Friday', 7],
])('"%s" ends on March %s', (said, day) => {
  const now = new Date(2026, 2, 4, 9).getTime();
  // Day 7 means the last millisecond of Friday, March 6. An undefined day passes through and
  // expects no end.
  const end = day && new Date(2026, 2, day).getTime() - 1;
  expect(toCardDraft(said, now).expiresAt).toBe(end);
});

test.each([
  ['Our running joke is the broken toaster', 'jokes'],
  ['You go to the gym', 'routines'],
  ['You sleep in on weekends', 'routines'],
  ["You can't stand country", 'preferences'],
  ['Your fiancée is Ana', 'people'],
  ['You live in Ghent', 'about'],
])('%s is of kind %s', (text, kind) => expect(guessCardKind(text, false)).toBe(kind));

test('a card fits its size and has no dashes', () => {
  expect(cleanCardText('"Open 9 – 5 — mostly"')).toBe('Open 9-5, mostly');
  // At 280 characters this is over the limit. The cut falls at the last space and loses its comma
  // before the dots are added.
  const long = cleanCardText('seven, '.repeat(40));
  expect(long).toMatch(/^(?:seven, )+seven\.\.\.$/);
  expect(long.length).toBeLessThanOrEqual(200);
});
