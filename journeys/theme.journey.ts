/*
 * Checks the theme in two ways: a chosen one must hold from the start of a reload, and the
 * system's one must be followed without a reload.
 */
import { expect, test } from 'vitest';
import { openApp } from './open';

test('a light theme stays light from the first paint of the next visit', async () => {
  const { page } = await openApp({ path: '/#/settings/appearance' });
  await page.getByRole('tab', { name: 'Light' }).click();
  // The reload may only come after the choice is stored, or the next visit would have nothing to
  // read.
  await page.waitForFunction(() => localStorage.getItem('tembrel.theme') === 'light');

  // An init script runs before the page's own scripts, so the observer also catches the first
  // theme that is set.
  await page.addInitScript(() => {
    const seen: (string | undefined)[] = [];
    Object.assign(window, { seenThemes: seen });
    // Watches `document`, because the root element may not exist this early.
    new MutationObserver(() => seen.push(document.documentElement?.dataset.theme)).observe(
      document,
      { attributes: true, attributeFilter: ['data-theme'], subtree: true },
    );
  });
  await page.reload();
  await page.getByRole('tab', { name: 'Light', selected: true }).waitFor();
  // Leaves time for a late switch to show up in the list.
  await page.waitForTimeout(300);
  const seen = await page.evaluate(
    () => (window as unknown as { seenThemes: string[] }).seenThemes,
  );
  expect(seen.length).toBeGreaterThan(0);
  expect(new Set(seen)).toEqual(new Set(['light']));
  const color = page.locator('meta[name="theme-color"]');
  expect(await color.getAttribute('content')).toBe('#f3f3f4');
});

test('the system’s theme is followed while the app runs', async () => {
  const { page } = await openApp({
    records: { settings: [{ id: 'app', onboarded: true, theme: 'system' }] },
    colorScheme: 'light',
  });
  await page.locator('html[data-theme="light"]').waitFor();
  await page.emulateMedia({ colorScheme: 'dark' });
  await page.locator('html[data-theme="dark"]').waitFor();
});
