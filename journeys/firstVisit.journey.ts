import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { openApp } from './open';

test('a first visit finds all it asks for, in its own letters, and fetches little', async () => {
  const failed: string[] = [];
  const sizes: Promise<number>[] = [];
  let home = false;
  const { page, errors, log } = await openApp({
    fresh: true,
    before: async (page) =>
      page.on('response', (response) => {
        if (response.status() >= 400) failed.push(response.url());
        if (home) return;
        const packed = /\.(woff2|png)$/.test(response.url());
        sizes.push(
          response.body().then(
            (body) => (packed ? body : gzipSync(body)).length,
            () => 0,
          ),
        );
      }),
  });
  await page.locator('main h1').waitFor();
  home = true;
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  expect(bytes).toBeGreaterThan(100_000);
  expect(bytes).toBeLessThan(250_000);

  await page.waitForLoadState('networkidle');
  const letters = () =>
    page.evaluate(() =>
      [...document.fonts].some(
        ({ family, status }) => /Instrument Sans Variable/.test(family) && status === 'loaded',
      ),
    );
  expect(await letters()).toBe(true);
  expect([failed, errors, log.filter((line) => line.startsWith('error'))]).toEqual([[], [], []]);
});
