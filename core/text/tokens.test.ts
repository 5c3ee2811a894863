/*
 * Checks the tokens by which texts are matched, the similarity computed from them, and the
 * matching of whole words outside the Latin script too.
 */
import { expect, test } from 'vitest';
import { contentTokens, textSimilarity, wordRegex } from './tokens';

test.each([
  ["My sister's visiting for the café's parties", ['siste', 'visit', 'cafes', 'part']],
  ['Я люблю ёлки', ['люблю', 'ёлки']],
  ['東京で音楽', ['東京', '京で', 'で音', '音楽']],
  ['x 7 42 was listening', ['42', 'liste']],
])('%s has the tokens %s', (text, tokens) => expect(contentTokens(text)).toEqual(tokens));

test('similarity is the share of common tokens', () => {
  expect(textSimilarity('pay the water bill', 'Water bills: pay!')).toBe(1);
  // Three tokens and two, with "pay" in common, make four different ones.
  expect(textSimilarity('pay the water bill', 'pay rent')).toBe(1 / 4);
  expect(textSimilarity('the', 'the')).toBe(0);
});

test('whole words match in every script', () => {
  const word = wordRegex(['кот', 'coming up']);
  expect(['мой Кот спит', 'coming \n up'].every((text) => word.test(text))).toBe(true);
  // Here a letter directly follows "кот" or precedes "coming", which rules out a whole word.
  expect(['который', 'upcoming up'].some((text) => word.test(text))).toBe(false);
});
