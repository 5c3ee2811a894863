import { mix } from './ink';

/** The colours of hosts without a photo. Default colours are picked by their place in this order. */
export const avatarPalette = {
  sunrise: ['#ffc06a', '#ff5a36'],
  ember: ['#ff8a4c', '#c4321a'],
  amber: ['#ffe08a', '#f29b0c'],
  coral: ['#ffa48a', '#e0483c'],
  clay: ['#e2a77a', '#93502e'],
  sand: ['#efdcbc', '#b38e62'],
  olive: ['#c9bb72', '#6d6431'],
  dusk: ['#8a817a', '#2b2724'],
  slate: ['#b4b4bb', '#55555d'],
  graphite: ['#4a4a52', '#161618'],
} as const satisfies Record<string, readonly [from: string, to: string]>;

export type AvatarColor = keyof typeof avatarPalette;

export const avatarPaletteKeys = Object.keys(avatarPalette) as AvatarColor[];

/** The two ends of an avatar's gradient, for a palette name or a hex colour. */
export function avatarColors(color: string): readonly [from: string, to: string] {
  if (Object.hasOwn(avatarPalette, color)) return avatarPalette[color as AvatarColor];
  if (/^#[\da-f]{3,8}$/i.test(color)) return [mix(color, '#ffffff', 0.55), color];
  return avatarPalette.slate;
}

/** The same name always gets the same colour. */
export function defaultAvatarColor(name: string): AvatarColor {
  let hash = 0;
  for (const character of name) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return avatarPaletteKeys[hash % avatarPaletteKeys.length] ?? 'slate';
}

export function initials(name: string): string {
  const [first, second] = name.trim().split(/\s+/);
  if (!first) return '?';
  return [first, second]
    .map((word) => [...(word ?? '')][0] ?? '')
    .join('')
    .toUpperCase();
}
