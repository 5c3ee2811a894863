/*
 * Follows the questions that hosts put to a signed-in listener before they act on an outside
 * service. The first test lets a scripted model ask for a task, then answers from two tabs, with
 * the server down and up again, and takes the action back. The second checks that a question
 * appearing above or beside the list does not shift the items under a resting pointer.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { signedIn } from './account';
import { accountServer, modelServer } from './open';
import { studio } from './studio';

const question = (page: Page) => page.getByLabel('The hosts want to check with you');
const press = (page: Page, name: RegExp) => question(page).getByRole('button', { name }).click();

test('what hosts ask is answered with a tap, happens once, and is taken back', async () => {
  const [server, models] = await Promise.all([accountServer(), modelServer()]);
  // The model calls the tool only when the prompt holds JUST WROTE; any other request gets plain
  // words, so no second action is asked for.
  models.usually(({ last }) =>
    last.includes('JUST WROTE')
      ? { toolCalls: [{ name: 'google_task_add', arguments: { title: 'buy stamps' } }] }
      : 'Sure.',
  );
  const connections = { actions: { tasks: true } };
  const { page, context, errors } = await signedIn(server, {
    records: {
      ...studio(models).records,
      settings: [{ id: 'app', onboarded: true, connections }],
    },
  });
  await page.getByRole('button', { name: 'Message the hosts' }).first().click();
  await page.getByLabel('Message', { exact: true }).fill('put buy stamps in my Google tasks');
  await page.keyboard.press('Enter');
  // Minutes that start with 14 show that the countdown has only just begun.
  await page.locator('.qn-chat').getByText('Expires in 14:').waitFor();

  const second = await context.newPage();
  for (const tab of [page, second]) await tab.goto(`${server.url}/#/list`);
  await page.getByRole('button', { name: 'Close the chat' }).click();
  await question(second).waitFor();
  // With the server down, Yes must fail visibly and leave the question open, so that the same tap
  // works later.
  await server.stop();
  await press(page, /^Yes/);
  await question(page)
    .getByText(
      'I could not reach Tembrel just now, so nothing changed. Tap Yes again when you are back online.',
    )
    .waitFor();
  await server.start();
  // Both tabs say Yes at the same moment. Each must report success, yet the server may run the
  // action just once.
  await Promise.all([press(page, /^Yes/), press(second, /^Yes/)]);
  for (const tab of [page, second]) {
    await question(tab).getByText('Done. Buy stamps is in your Google Tasks.').waitFor();
  }
  expect(server.actions.ran).toHaveLength(1);

  await press(page, /^Undo/);
  await question(page).getByText('Undone. It is back the way it was.').waitFor();
  await press(page, /^Close/);
  await page.getByRole('tab', { name: 'Done for you' }).click();
  await page.getByText('Add "Buy stamps" to your Google Tasks.').waitFor();
  expect(errors).toEqual([]);
});

test('a question that comes while items are ticked off leaves the next one under the pointer', async () => {
  const server = await accountServer();
  // The due dates run from 2020-03-10 to 2020-03-21 in the order of the ids, so item-1 comes due
  // right after item-0.
  const tracker = Array.from({ length: 12 }, (_, i) => ({
    id: `item-${i}`,
    what: `Thing ${i}`,
    due: `2020-03-${10 + i}`,
    gtask: { listId: 'list', taskId: `task-${i}` },
  }));
  const { page } = await signedIn(server, {
    path: '/#/list',
    records: {
      tracker,
      settings: [{ id: 'app', onboarded: true, connections: { actions: { tasks: true } } }],
    },
  });
  await page.getByRole('button', { name: 'Done: Thing 0' }).click();
  await page.getByText('Also in Google Tasks?').waitFor();
  // The question has to be there before the pointer is checked, as its arrival is what could move
  // the list.
  await question(page).getByRole('button', { name: /^Yes/ }).waitFor();
  // The mouse still rests where Thing 0 was clicked, so `:hover` names whichever item has moved up
  // into that place.
  const pointed = page.locator('.qn-item:hover');
  await expect.poll(() => pointed.getAttribute('data-item')).toBe('item-1');
});
