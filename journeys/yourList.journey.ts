import { expect, test } from 'vitest';
import { openApp } from './open';

test('what is typed into Your list stays, is ticked off by keyboard, and comes back', async () => {
  const { page, errors } = await openApp({ path: '/#/list' });
  const items = () => page.locator('.qn-item__what').allInnerTexts();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const add = async (what: string, due?: string) => {
    await page.getByRole('button', { name: 'Add', exact: true }).first().click();
    await page.keyboard.type(what);
    if (due) await page.getByLabel('Due (optional)').fill(due);
    await press('Enter');
    await page.getByLabel('Something to keep track of').waitFor({ state: 'detached' });
  };
  for (const what of ['Chapter 1', 'Chapter 2', 'Buy milk']) await add(what);
  await add('Buy oat milk', '2020-03-06');
  await expect.poll(items).toHaveLength(4);
  await add('buy milk');
  await page.getByText('That one is already on Your list.').waitFor();
  expect(await items()).toHaveLength(4);
  await page.getByText('Overdue: Fri, Mar 6, 2020').waitFor();

  await page.getByRole('button', { name: 'Done: Buy oat milk' }).focus();
  await press('Enter');
  await expect.poll(items).toHaveLength(3);
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await expect.poll(focused).toMatch(/^Done: /);
  await page.getByRole('button', { name: 'Undo', exact: true }).click();
  await expect.poll(items).toHaveLength(4);

  await page.getByRole('button', { name: 'Done: Buy oat milk' }).click();
  await page.getByRole('tab', { name: 'Done', exact: true }).click();
  await page.reload();
  await page.getByRole('button', { name: 'Undo done: Buy oat milk' }).click();
  await page.getByRole('tab', { name: 'All' }).click();
  await expect.poll(items).toHaveLength(4);
  expect(errors).toEqual([]);
});
