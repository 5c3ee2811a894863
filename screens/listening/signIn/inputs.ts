/** Nothing that a phone should correct. */
const asTyped = { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false } as const;

export const emailInput = {
  ...asTyped,
  type: 'email',
  autoComplete: 'email',
  required: true,
} as const;

/**
 * Nothing here makes the field required, as an empty address is a valid answer; inputMode only
 * picks the keyboard.
 */
export const serverInput = {
  ...asTyped,
  inputMode: 'url',
  placeholder: 'https://radio.example.com',
} as const;
