import { carefulCheck, firstName, outsideText, personName } from '@/core/text';

export const withoutAddress = (from: string) =>
  personName(from.replace(/<[^>]*>?/g, '').replaceAll('"', ''));

/** A sender's name where it can be said; a name may be a trap as well. */
export function nameOf(from: string): string {
  const name = withoutAddress(from);
  if (carefulCheck(name).careful) return 'an unknown sender';
  return outsideText(name, 40) || 'someone';
}

export function firstNameOf(from: string): string {
  const name = withoutAddress(from);
  return outsideText(name.includes('@') ? (name.split('@')[0] ?? '') : firstName(name), 40);
}
