import type { Page } from 'playwright-core';

/** Notes whenever the page says that something is not found, be it for one frame. */
export const watchForNotFound = (page: Page) =>
  page.addInitScript(() => {
    const seen: string[] = [];
    Object.assign(window, { notFound: seen });
    new MutationObserver(() => {
      const text = /\w+ not found/.exec(document.body?.textContent ?? '')?.[0];
      if (text) seen.push(text);
    }).observe(document, { childList: true, subtree: true, characterData: true });
  });

/** What it said was missing. */
export const notFound = (page: Page) =>
  page.evaluate(() => (window as unknown as { notFound: string[] }).notFound);
