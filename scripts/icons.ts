// Draws the icons of the manifest from the one mark: run it after `public/logo.svg` changed.
import { readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { findChromium } from './chromium';

/** A launcher cuts its own shape out of these: the tile reaches the corners, the mark stays clear of them. */
const cutToShape = 'rect { rx: 0 } svg { --mark: 0.8 }';
const inOneColour = '#tile { display: none } #mark { stroke: #fff } #mark circle { fill: #fff }';

const icons: [name: string, size: number, style: string][] = [
  ['icon-192', 192, ''],
  ['icon-512', 512, ''],
  ['maskable-192', 192, cutToShape],
  ['maskable-512', 512, cutToShape],
  ['apple-touch-icon', 180, 'rect { rx: 0 }'],
  ['monochrome-96', 96, inOneColour],
];

const frame = `
  body { margin: 0 }
  svg { display: block; width: 100vw; height: 100vh }
  #mark { scale: var(--mark, 1); transform-origin: 0 0; translate: calc((1 - var(--mark, 1)) * 256px) calc((1 - var(--mark, 1)) * 256px) }
`;

const logo = readFileSync('public/logo.svg', 'utf8');
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const [name, size, style] of icons) {
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>${frame}${style}</style>${logo}`);
  await page.screenshot({ path: `public/icons/${name}.png`, omitBackground: true });
}
await browser.close();
