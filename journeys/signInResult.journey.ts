/*
 * Checks what a returning sign-in says in a toast and which address it leaves. Parameters of the
 * result go and others stay, as tab=songs does in the first row; under /sign-in the error is kept.
 * Undefined means no toast.
 */
import { expect, test } from 'vitest';
import { openApp } from './open';

test.each([
  ['/?error=access_denied&tab=songs', 'Sign-in did not finish', '#/?tab=songs'],
  ['/?linked=google', 'Google connected', '#/'],
  ['/library?linked=nobody', undefined, '#/library'],
  ['/?signedIn=google', undefined, '#/'],
  ['/sign-in?error=access_denied', undefined, '#/sign-in?error=access_denied'],
])('a sign-in that came back to %s says %s', async (path, said, left) => {
  const { page } = await openApp({ path: `/#${path}` });
  await page.waitForFunction((hash) => location.hash === hash, left);
  const toasts = page.locator('.qn-toast');
  if (said) await toasts.getByText(said).waitFor();
  else {
    // The session is looked up by now; a toast would follow at once.
    await page.waitForTimeout(300);
    expect(await toasts.count()).toBe(0);
  }
});
