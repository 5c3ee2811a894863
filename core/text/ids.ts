/*
 * Builds random ids from 64 characters, one random byte for each.
 */
import { randomBytes } from './bytes';

const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-';

export function randomId(length = 21): string {
  // The mask keeps six bits, and 256 is a multiple of 64, so no character is favoured.
  return Array.from(randomBytes(length), (byte) => alphabet[byte & 63]).join('');
}

export const newId = () => randomId();
