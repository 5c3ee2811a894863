import type { Page } from 'playwright-core';

/**
 * Fills the app's database from a page that is gone afterwards: what 50,000 writes leave behind
 * would hold up the app's own page when the browser tidies up.
 */
export async function writeAside(app: Page, write: (page: Page) => Promise<void>): Promise<void> {
  const page = await app.context().newPage();
  await page.goto(new URL('/manifest.webmanifest', app.url()).href);
  await write(page);
  await page.close();
}

/** It tidies up once after every start, which is no part of what is done next. */
export const untilTidy = (page: Page): Promise<void> => page.waitForTimeout(30_000);
