/**
 * Turns 15 random bytes into 24 letters of five bits each, and typed text back into those bytes.
 * Typed text is normalized first, then checked, then grouped or decoded, so spelling differences
 * are gone before anything is judged. The place of a letter in this alphabet is its value, so
 * changing the order would make existing keys decode to other bytes.
 */
const alphabet = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
const letters = 24;

/** A recovery key as it is read aloud and typed: letters that can't be taken for digits. */
export function recoveryKeyText(bytes: Uint8Array): string {
  // 120 bits divide evenly by five; with another length, leftover bits would stay in the text as
  // plain zeros and ones.
  if (bytes.length !== 15) throw new Error('A recovery key has 120 bits');
  const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, '0')).join('');
  return formatRecoveryKey(
    bits.replace(/.{5}/g, (five) => alphabet.charAt(Number.parseInt(five, 2))),
  );
}

/** What was typed, without what people put between the groups or take for one another. */
export const normalizeRecoveryKey = (text: string): string =>
  text
    .toUpperCase()
    .replace(/[\s\-\u2010-\u2015_.]/g, '')
    .replaceAll('O', '0')
    .replace(/[IL]/g, '1');

/**
 * The last group is shorter while a key is still being typed, and an empty text has no groups.
 */
export const recoveryKeyGroups = (text: string): string[] =>
  normalizeRecoveryKey(text).match(/.{1,4}/g) ?? [];

const formatRecoveryKey = (text: string): string => recoveryKeyGroups(text).join('-');

/** The key in its groups; a text that is none fails with what is wrong with it. */
export function readRecoveryKey(text: string): string {
  const typed = normalizeRecoveryKey(text);
  if (!typed) throw new Error('Type or paste your recovery key.');
  const strange = [...typed].find((letter) => !alphabet.includes(letter));
  if (strange === 'U') throw new Error('Recovery keys never use the letter U. Check for a typo.');
  if (strange) throw new Error('A recovery key has only letters and numbers. Check for a typo.');
  if (typed.length < letters)
    throw new Error(
      `That is ${typed.length} of 24 letters and numbers. Check that nothing is missing.`,
    );
  if (typed.length > letters)
    throw new Error(`That is ${typed.length} letters and numbers. A recovery key has 24.`);
  return formatRecoveryKey(typed);
}

export function recoveryKeyBytes(text: string): Uint8Array<ArrayBuffer> {
  // readRecoveryKey throws unless there are 24 known letters, so indexOf finds each of them.
  // Normalizing again takes out the hyphens it put in.
  const key = normalizeRecoveryKey(readRecoveryKey(text));
  // Padding keeps leading zeros: '4' is 00100, not 100, which would shift all bits after it.
  const bits = Array.from(key, (letter) => alphabet.indexOf(letter).toString(2).padStart(5, '0'));
  const bytes = bits.join('').match(/.{8}/g) ?? [];
  return Uint8Array.from(bytes, (eight) => Number.parseInt(eight, 2));
}

const longDate = new Intl.DateTimeFormat('en-US', { dateStyle: 'long' });

export function recoveryKeyFileText(
  key: string,
  { account, at }: { account?: string; at: number },
): string {
  // The key is grouped here but not checked, and the account line is left out when there is none.
  return [
    'Tembrel recovery key',
    '',
    formatRecoveryKey(key),
    '',
    ...(account ? [`Account: ${account}`] : []),
    `Made: ${longDate.format(at)}`,
    '',
    'With this key you can connect a new device to Your devices when none of your other devices is at hand',
    '(Settings, Your devices, Use recovery key). Keep it somewhere safe, like a password manager, and do not',
    'share it. A new recovery key or Start over makes this one stop working.',
    '',
  ].join('\n');
}
