/*
 * Works on connections that need no account: calendar links, news feeds and switches. Each test
 * acts through the page and then, where storing matters, reads the app's IndexedDB directly, so
 * what is shown and what is kept are checked apart. A bench web server plays the outside world
 * that the links point to and is stopped when its test ends.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startOutside } from '../bench/outside';
import { openApp } from './open';

const card = (page: Page, title: string) => page.locator('.qn-account-card', { hasText: title });

/**
 * Runs inside the page, where the database lives, so its helpers have to be defined in the
 * function itself.
 */
const stored = (page: Page) =>
  page.evaluate(async () => {
    const read = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const db = await read(indexedDB.open('tembrel'));
    // Every read gets a transaction of its own, because IndexedDB ends a transaction that has no
    // request left.
    const from = (table: string) => db.transaction(table).objectStore(table);
    const settings = await read(from('settings').get('app'));
    // Takes the keys that begin with the prefix: '~' sorts behind the letters and digits a link
    // starts with, so 'calendar:ics:http…' falls inside the range.
    const kept = await read(
      from('kv').getAllKeys(IDBKeyRange.bound('calendar:ics:', 'calendar:ics:~')),
    );
    // A connection left open could block a later upgrade or deletion of the database.
    db.close();
    return { connections: settings.connections, kept };
  });

test('a pasted link is added when a calendar lies behind it, and leaves nothing when it goes', async () => {
  const web = await startOutside();
  onTestFinished(() => web.stop());
  web.add({ 'GET /page': () => ({ body: '<!doctype html><title>A page</title>' }) });
  const link = `${web.url}/calendar.ics`;
  // The downloaded calendar is kept under its link. Seeding it lets the end of the test show that
  // removing the link removes this copy too.
  const key = `calendar:ics:${link}`;
  const { page, errors } = await openApp({
    path: '/#/settings/connections',
    // As a station on air has left it.
    records: { kv: [{ id: key, value: 'BEGIN:VCALENDAR', fetchedAt: Date.now() }] },
  });
  const links = card(page, 'Calendar links (ICS)');
  const field = links.getByLabel('Calendar link');

  for (const [pasted, answer] of [
    ['my calendar', 'Enter a full link, starting with https://'],
    [`${web.url}/page`, 'That link is not an ICS calendar.'],
  ] as const) {
    await field.fill(pasted);
    await page.keyboard.press('Enter');
    await links.getByText(answer).waitFor();
    // A refused entry stays in the field, so the listener can correct it.
    expect(await field.inputValue()).toBe(pasted);
  }
  expect((await stored(page)).connections.calendar).toBeUndefined();

  // The spaces around the link must not be stored: the list below holds the bare link.
  await field.fill(` ${link} `);
  await page.keyboard.press('Enter');
  await page.getByText('Calendar added').waitFor();
  await links.getByText('1 calendar', { exact: true }).waitFor();
  expect(await field.inputValue()).toBe('');
  // Arrays are compared in full here, so exactly one link and one copy may exist.
  expect(await stored(page)).toMatchObject({
    connections: { calendar: { google: false, icsUrls: [link] } },
    kept: [key],
  });

  await links.getByRole('button', { name: /^Remove/ }).click();
  await links.getByText('Any calendar that has a share link').waitFor();
  expect(await stored(page)).toMatchObject({
    connections: { calendar: { icsUrls: [] } },
    kept: [],
  });
  expect(errors).toEqual([]);
});

test('the first own feed joins the top stories, and six are all that hosts read', async () => {
  const web = await startOutside();
  onTestFinished(() => web.stop());
  const { page } = await openApp({ path: '/#/settings/connections' });
  const news = card(page, 'News on air');
  const field = news.getByLabel('Feed link');
  // The three top stories count as well, so the first own feed makes 4. The number in the address
  // makes each link a different one.
  for (const count of [4, 5, 6]) {
    await field.fill(`${web.url}/news.xml?${count}`);
    await page.keyboard.press('Enter');
    await news.getByText(`${count} feeds, your own list`).waitFor();
  }
  // At six feeds the field is gone. Going back to the three top stories brings it back.
  expect(await field.count()).toBe(0);
  await news.getByRole('button', { name: 'Use the top stories for United States' }).click();
  await news.getByText('3 feeds, top stories for United States').waitFor();
  await field.waitFor();
});

test('switches that are pressed in one moment are all stored', async () => {
  const spotify = { connected: true, displayName: 'Ada' };
  const { page } = await openApp({
    path: '/#/settings/connections',
    records: { settings: [{ id: 'app', onboarded: true, connections: { spotify } }] },
  });
  await page.getByRole('switch', { name: 'News on air' }).waitFor();
  // Both clicks happen in one go inside the page, with no time for the first to be stored before
  // the second. Separate clicks from the test would leave a gap and hide a lost change.
  await page.evaluate(() => {
    for (const one of document.querySelectorAll<HTMLElement>('.qn-toggle__text')) {
      if (/^(Weather|News) on air/.test(one.textContent)) one.click();
    }
  });
  await page.getByText('Off: the hosts leave the news out').waitFor();
  // Spotify has to survive too: each switch may change only its own part of the connections.
  expect((await stored(page)).connections).toEqual({
    spotify,
    weather: { enabled: false },
    news: { enabled: false },
  });
});
