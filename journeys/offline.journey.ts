import { expect, test } from 'vitest';
import { accountServer, openApp } from './open';

test('after one visit the app starts without its server, on a page never opened before', async () => {
  const server = await accountServer();
  const { page, context } = await openApp({ origin: server.url, fresh: true, worker: true });
  await page.evaluate(async () => {
    const { active } = await navigator.serviceWorker.ready;
    if (active?.state !== 'activated') {
      await new Promise((resolve) => active?.addEventListener('statechange', resolve));
    }
  });
  // A picture opened in a tab is a page load as well.
  const picture = await context.newPage();
  await picture.goto(`${server.url}/logo.svg`);
  await picture.close();
  // A proxy in front of the server asks for its own sign-in; then nothing answers any more.
  const signIn = { headers: { 'Content-Type': 'text/html' }, body: '<h1>Proxy</h1>' };
  server.add({ 'GET /': () => signIn });
  await page.goto('about:blank');
  await page.goto(`${server.url}/`);
  await page.getByRole('heading', { name: 'Proxy' }).waitFor();
  server.add({ 'GET /*': () => new Promise(() => {}) });
  await page.goto('about:blank');
  await page.goto(`${server.url}/#/hosts`);
  await page.getByRole('heading', { name: 'Hosts', exact: true }).waitFor();
  await server.stop();

  await page.goto('about:blank');
  await page.goto(`${server.url}/#/settings/appearance`);
  await page.getByRole('tab', { name: 'Dark' }).waitFor();
  await page.goto(`${server.url}/#/library`);
  expect(await page.locator('main h1').textContent()).toBe('Library');
});
