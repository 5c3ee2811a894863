/*
 * Holds a chat with the hosts against a model server that gives one of two answers. One is a
 * stream that sends markup and then hangs, to be stopped by the listener; the other is a plain
 * greeting. After a reload the chat must still be there, with the markup shown as text.
 */
import { expect, test } from 'vitest';
import { modelServer, openApp } from './open';
import { studio } from './studio';

test('a listener writes to the hosts, stops an answer, and finds it all again', async () => {
  const server = await modelServer();
  const markup = 'Look: <img src=/stranger onerror=alert(1)> [click](javascript:alert(1))';
  const part = (delta: object) => `data: ${JSON.stringify({ choices: [{ delta }] })}\n\n`;
  server.usually(({ last }) =>
    last.includes('JUST WROTE: "tell me more"')
      ? {
          headers: { 'Content-Type': 'text/event-stream' },
          stream: (async function* () {
            yield part({ reasoning_content: markup });
            yield part({ content: markup });
            // Keeps the answer unfinished for eight seconds after its text, so that there is still
            // something to stop.
            await new Promise((resolve) => setTimeout(resolve, 8_000));
          })(),
        }
      : 'Hello there.',
  );
  const { page, errors } = await openApp(studio(server));
  const asked: string[] = [];
  // The listener stays on the page through the reload, so requests made when the stored chat is
  // drawn again are caught too.
  page.on('request', (request) => asked.push(request.url()));
  const open = () => page.getByRole('button', { name: 'Message the hosts' }).first().click();
  const log = page.getByRole('log', { name: 'Chat with the hosts' });

  await open();
  await page.getByLabel('Message', { exact: true }).waitFor();
  await page.keyboard.type('hi');
  await page.keyboard.press('Enter');
  await page.keyboard.type('tell me more');
  await page.keyboard.press('Enter');
  await log.getByText('Hello there.').waitFor();
  // The markup was sent both as reasoning and as content and may show twice; waiting on two
  // matches would fail, hence the last.
  await log.getByText(markup).last().waitFor();
  await page.getByRole('button', { name: 'Stop the answer' }).press('Enter');
  await log.getByText('Stopped.').waitFor();
  // No field is clicked before typing, so the focus must have returned to the message field after
  // the button was pressed. The same holds after Send.
  await page.keyboard.type('go on');
  await page.getByRole('button', { name: 'Send' }).press('Enter');
  await page.keyboard.type('and on');
  await page.keyboard.press('Enter');
  await log.getByText('and on').waitFor();

  await page.reload();
  await open();
  await log.getByText('Stopped.').waitFor();
  expect(await log.innerText()).toContain(markup);
  expect(await log.locator('a, img').count()).toBe(0);
  expect(asked.filter((url) => url.includes('stranger'))).toEqual([]);
  expect(errors).toEqual([]);
});
