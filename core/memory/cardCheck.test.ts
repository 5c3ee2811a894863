/*
 * Runs checkCard over tables of card texts: first without options, then with `asked`, then with
 * `sources`. The refusal rows match just the problem, so extra fields such as the topic may be
 * present.
 */
import { expect, test } from 'vitest';
import { checkCard } from './cardCheck';

// In "You may 12 34 56" the verb looks like a month, but the figures after "12" keep it from being
// taken out as a date, so the run of digits is refused.
test.each([
  ['ab', 'empty'],
  ['Your card is 4111 1111 1111 1111', 'secret'],
  ['Your PIN is in the drawer', 'secret'],
  ['Write to ana@mail.example', 'secret'],
  ['The door opens with 7731', 'secret'],
  ['You may 12 34 56', 'secret'],
  ["You have a doctor's appointment", 'sensitive'],
  ['You started therapy', 'sensitive'],
  ['Your ex moved to Rome', 'sensitive'],
])('%s is refused as %s', (text, problem) => expect(checkCard(text)).toMatchObject({ problem }));

test.each([
  'You were born in 1990',
  'You love Taylor Swift',
  'You collect stamps',
  'The wedding is on March 14 2026',
  "You're in Rome June 3 - 10",
])('%s may be kept', (text) => expect(checkCard(text)).toEqual({ ok: true }));

test('a sensitive topic is kept when the listener asks, and marked', () => {
  expect(checkCard('You have surgery', { asked: true })).toEqual({ ok: true, sensitive: 'health' });
});

// "10" fails because "five" is no figure in the source, while "March 14" passes on its month name.
// "Saturday morning" has no words left once date words are set aside.
test.each([
  ['Your sister Ana visits', ['my sister Ana is visiting'], true],
  ['Your sister Eva visits', ['my sister Ana is visiting'], false],
  ['You run 10 miles', ['I run five miles'], false],
  ['Your sister visits on March 14', ['my sister visits next weekend'], true],
  ['You adore spicy Thai noodles', ['noodles are nice'], false],
  ['Saturday morning', ['see you on Saturday morning'], false],
])('%s from %s: %s', (text, sources, ok) => expect(checkCard(text, { sources }).ok).toBe(ok));
