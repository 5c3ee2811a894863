/*
 * Checks that a host asks before acting in another account. A scripted model calls the Google
 * Tasks tool, the app answers with a question instead, and a later 'yes' carries it out, even
 * after a reload. ask sends a chat turn through the agent and say sends a call-in command; both
 * return just the outcome's line.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { CallCommand, Effect } from '../core/radio';
import { login, signedIn } from './account';
import { accountServer, modelServer } from './open';
import { studio, studioHosts } from './studio';

type App = Window & {
  __tembrel: {
    agent: {
      turn: (trial: object) => Promise<{ outcome?: Effect }>;
      command: (command: CallCommand) => Promise<Effect | undefined>;
    };
  };
};

const ask = (page: Page, said: string) =>
  page.evaluate(
    async (said) =>
      (await (window as unknown as App).__tembrel.agent.turn({ turn: 'chat', said })).outcome?.line,
    said,
  );
const say = (page: Page, said: string) =>
  page.evaluate(
    async (said) =>
      (await (window as unknown as App).__tembrel.agent.command({ said, origin: 'call-in' }))?.line,
    said,
  );

test('what changes another account is asked first, and the answer may come after a reload', async () => {
  const [server, models] = await Promise.all([accountServer(), modelServer()]);
  const { records } = studio(models, { hostIds: studioHosts.slice(0, 1) });
  const connections = { actions: { tasks: true } };
  const { page, errors } = await signedIn(server, {
    records: { ...records, settings: [{ id: 'app', onboarded: true, connections }] },
  });
  // Until the app knows whose it is, hosts have no hands in other accounts.
  await page.getByText(login.email).waitFor();
  // The model agrees and calls the tool at once, so the question must come from the app itself.
  models.next({
    text: 'Sure!',
    toolCalls: [{ name: 'google_task_add', arguments: { title: 'buy stamps' } }],
  });
  expect(await ask(page, 'put buy stamps in my Google tasks')).toBe(
    'Just to check: Add "Buy stamps" to your Google Tasks. Should I go ahead? Just say yes or no.',
  );
  const titles = () => server.google.tasks.map(({ title }) => title);
  // Asking alone must leave the task list untouched.
  expect(titles()).not.toContain('Buy stamps');

  await page.reload();
  // The global is back once the reloaded app has started; say would throw before that.
  await page.waitForFunction(() => '__tembrel' in window);
  // Until the app has found its server again, a yes answers nothing.
  await expect
    .poll(() => say(page, 'yes please'))
    .toBe('Done. Buy stamps is in your Google Tasks.');
  expect(titles()).toContain('Buy stamps');
  // The pending question was used up by the first yes, so a second adds nothing.
  expect(await say(page, 'yes')).toBeUndefined();
  expect(errors).toEqual([]);
});
