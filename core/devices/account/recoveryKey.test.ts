/*
 * Checks recovery keys in both directions, from bytes to grouped text and back, and then how typed
 * text is forgiven or refused.
 */
import { expect, it } from 'vitest';
import { randomBytes } from '@/core/text';
import { readRecoveryKey, recoveryKeyBytes, recoveryKeyText } from './recoveryKey';

it('writes a recovery key so that it can be read back', () => {
  // These are 15 bytes. The first 20 bits, 00000 00100 10001 10100, are 0, 4, 17 and 20, which the
  // alphabet writes as 04HM.
  const bytes = Uint8Array.from(Buffer.from('0123456789abcdef0123456789abcd', 'hex'));
  expect(recoveryKeyText(bytes)).toBe('04HM-ASW9-NF6Y-Y093-8NKR-KAYD');
  expect(recoveryKeyText(new Uint8Array(15).fill(255))).toBe('ZZZZ-ZZZZ-ZZZZ-ZZZZ-ZZZZ-ZZZZ');
  const any = randomBytes(15);
  expect(recoveryKeyBytes(recoveryKeyText(any))).toEqual(any);
});

it.each([
  ['o4hm asw9.nf6y\u2014yo93_8nkr\n kayd', '04HM-ASW9-NF6Y-Y093-8NKR-KAYD'],
  ['IL00-0000-0000-0000-0000-0000', '1100-0000-0000-0000-0000-0000'],
])('takes %j as it was meant', (typed, key) => {
  expect(readRecoveryKey(typed)).toBe(key);
});

// With two wrong characters the first one decides the message, hence 'uÄ' and 'Äu' differ.
it.each([
  [' - ', 'Type or paste your recovery key.'],
  ['uÄ', 'Recovery keys never use the letter U. Check for a typo.'],
  ['Äu', 'A recovery key has only letters and numbers. Check for a typo.'],
  ['1'.repeat(23), 'That is 23 of 24 letters and numbers. Check that nothing is missing.'],
  ['1'.repeat(25), 'That is 25 letters and numbers. A recovery key has 24.'],
])('says what is wrong with %j', (typed, problem) => {
  expect(() => readRecoveryKey(typed)).toThrow(problem);
});
