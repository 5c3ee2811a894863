import { useEffect, useState } from 'react';
import { createStore } from '@/core/flow';
import { artworkUrl } from '@/core/music';

const side = 24;

type Rgb = [red: number, green: number, blue: number];
const channels = [0, 1, 2] as const;

/** The colour a cover lends to what stands around it; nothing when it has none or can't be read. */
async function artworkColour(artworkId: string): Promise<string | undefined> {
  const url = await artworkUrl(artworkId);
  if (!url) return undefined;
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.decoding = 'async';
  image.src = url;
  await image.decode();
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = side;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  context?.drawImage(image, 0, 0, side, side);
  return context ? dominantColour(context.getImageData(0, 0, side, side).data) : undefined;
}

/** The mean of the pixels, where the colourful ones count most and black and white don't at all. */
export function dominantColour(pixels: ArrayLike<number>): string | undefined {
  const sums: Rgb = [0, 0, 0];
  let total = 0;
  for (let i = 0; i < pixels.length; i += 4) {
    const rgb: Rgb = [pixels[i] ?? 0, pixels[i + 1] ?? 0, pixels[i + 2] ?? 0];
    const [max, min] = [Math.max(...rgb), Math.min(...rgb)];
    const lightness = (max + min) / 510;
    if (lightness < 0.08 || lightness > 0.92) continue;
    const weight = 0.15 + 3 * ((max - min) / max) ** 2;
    total += weight;
    for (const channel of channels) sums[channel] += rgb[channel] * weight;
  }
  const brightest = Math.max(...sums) / total;
  if (!brightest) return undefined;
  // Bright enough to be seen, dark enough to read on.
  const scale = Math.min(200, Math.max(90, brightest)) / brightest / total;
  return `rgb(${sums.map((sum) => Math.min(255, Math.round(sum * scale))).join(' ')})`;
}

/** By artwork id, each looked at once; null for those without a colour. */
const artColours = createStore<Record<string, string | null>>(() => ({}));
const asked = new Set<string>();

function findColour(artworkId: string): void {
  if (asked.has(artworkId)) return;
  asked.add(artworkId);
  artworkColour(artworkId)
    .catch(() => undefined)
    .then((colour) => artColours.setState({ [artworkId]: colour ?? null }));
}

/** While a new cover is looked at, the colour of the one before stays. */
export function useArtColor(artworkId: string | undefined, fallback: string): string {
  const known = artColours((colours) => (artworkId ? colours[artworkId] : null));
  const [before, setBefore] = useState<string | null>(null);
  if (known !== undefined && known !== before) setBefore(known);
  useEffect(() => {
    if (artworkId) findColour(artworkId);
  }, [artworkId]);
  return (known === undefined ? before : known) ?? fallback;
}
