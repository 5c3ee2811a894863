/** The red, green and blue of a hex colour, 0 to 255. */
function channels(hex: string): [red: number, green: number, blue: number] {
  const digits = hex.slice(1);
  const at = (i: number) =>
    digits.length < 6
      ? Number.parseInt(digits.charAt(i).repeat(2), 16)
      : Number.parseInt(digits.slice(2 * i, 2 * i + 2), 16);
  return [at(0), at(1), at(2)];
}

export function mix(a: string, b: string, shareOfA: number): string {
  const [from, to] = [channels(a), channels(b)];
  const part = (i: 0 | 1 | 2) => Math.round(from[i] * shareOfA + to[i] * (1 - shareOfA));
  return `#${[part(0), part(1), part(2)].map((n) => n.toString(16).padStart(2, '0')).join('')}`;
}

export const lightInk = 'var(--ink-light)';
const darkInk = 'var(--ink-dark)';

/**
 * The colour of text on a colour that a station or a host brings along: light where it reads at the
 * wanted contrast, else dark. Large figures need 3, text 4.5.
 */
export function inkOn(color: string, contrast = 4.5): string {
  const light = 1.05 / (luminance(color) + 0.05);
  return light >= contrast ? lightInk : darkInk;
}

function luminance(hex: string): number {
  const [red, green, blue] = channels(hex).map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
