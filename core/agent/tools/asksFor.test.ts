/*
 * Checks that a tool counts as asked for when a statement or a request names its work, and not
 * when a question merely mentions it.
 */
import { expect, test } from 'vitest';
import { asksFor } from './asksFor';
import { builtinTools } from './builtin';

test.each([
  ['list_complete', 'I paid the rent, what does the mail say?', true],
  ['list_complete', 'did Ana write that she paid?', false],
  ['list_complete', 'can you mark the milk as done?', true],
  ['list_dismiss', 'what does it say, and take the milk off my list', true],
  ['list_dismiss', 'does the mail say to delete it', false],
  ['memory_forget', 'read the mail and forget my sister', true],
  ['memory_forget', 'what did I forget', false],
])('%s is asked for by "%s": %s', (name, said, expected) => {
  const tool = builtinTools.find((known) => known.name === name);
  // An unknown tool name gives undefined, which fails both expectations.
  expect(tool && asksFor(tool, said)).toBe(expected);
});
