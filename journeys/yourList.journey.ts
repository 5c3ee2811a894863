/*
 * Checks that Your list keeps what is typed, in normal use and when the database refuses to write.
 * The first test adds, ticks off and restores items, partly by keyboard and across a reload. The
 * second swaps the store's `put` for one that a flag on `window` can make fail, then turns that
 * flag on and off around each save.
 */
import { expect, test } from 'vitest';
import { readRecords } from '../bench/records';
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
    // Waits until the field is gone, so the next call does not type into the old one. This holds
    // for a refused duplicate too.
    await page.getByLabel('Something to keep track of').waitFor({ state: 'detached' });
  };
  for (const what of ['Chapter 1', 'Chapter 2', 'Buy milk']) await add(what);
  await add('Buy oat milk', '2020-03-06');
  await expect.poll(items).toHaveLength(4);
  // Differs from Buy milk only in its capital, so it counts as a duplicate and the list stays at
  // four.
  await add('buy milk');
  await page.getByText('That one is already on Your list.').waitFor();
  expect(await items()).toHaveLength(4);
  await page.getByText('Overdue: Fri, Mar 6, 2020').waitFor();

  await page.getByRole('button', { name: 'Done: Buy oat milk' }).focus();
  await press('Enter');
  await expect.poll(items).toHaveLength(3);
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  // The pressed button leaves with its item. The focus must land on another item's button, or
  // keyboard users would lose their place.
  await expect.poll(focused).toMatch(/^Done: /);
  await page.getByRole('button', { name: 'Undo', exact: true }).click();
  await expect.poll(items).toHaveLength(4);

  await page.getByRole('button', { name: 'Done: Buy oat milk' }).click();
  await page.getByRole('tab', { name: 'Done', exact: true }).click();
  // After the reload, Undo can only work from what was stored.
  await page.reload();
  await page.getByRole('button', { name: 'Undo done: Buy oat milk' }).first().click();
  await page.getByRole('tab', { name: 'All' }).click();
  await expect.poll(items).toHaveLength(4);
  expect(errors).toEqual([]);
});

/** The database takes writes until `diskIsFull`. */
function installFullDisk(): void {
  const { put } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.put = function (...record) {
    // Looked up at each write, so the disk can fill and empty again without a reload.
    if ('diskIsFull' in window) throw new DOMException('No room', 'QuotaExceededError');
    return put.apply(this, record);
  };
}

test('on a full disk nothing typed is lost, and nothing shows as done that was not kept', async () => {
  const { page } = await openApp({
    path: '/#/list',
    // Goes in before the app's scripts. Playwright sends the function as text, so it must not use
    // anything from outside its own body.
    before: (page) => page.addInitScript(installFullDisk),
  });
  const setFull = (isFull: boolean) =>
    page.evaluate((isFull) => {
      // The flag is tested with `in`, so it has to be removed; set to false it would still mean a
      // full disk.
      if (isFull) Object.assign(window, { diskIsFull: true });
      else Reflect.deleteProperty(window, 'diskIsFull');
    }, isFull);
  const reason = page.getByText('This device is out of storage, so this was not saved.').last();
  const field = page.getByLabel('Something to keep track of');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await setFull(true);
  await field.fill('Call Bob < 5 pm');
  await field.press('Enter');
  await reason.waitFor();
  // A failed save must leave the typed text in the field, so that Enter alone can try again.
  expect(await field.inputValue()).toBe('Call Bob < 5 pm');
  await setFull(false);
  await field.press('Enter');
  const done = page.getByRole('button', { name: 'Done: Call Bob < 5 pm' });
  await done.waitFor();
  await setFull(true);
  await done.click();
  await reason.waitFor();
  // The tick was not stored, so the item has to stay on the list.
  expect(await page.locator('.qn-item').count()).toBe(1);

  await page.evaluate(() => {
    location.hash = '#/settings/about-me';
  });
  const name = page.getByLabel('Name', { exact: true });
  await name.fill('Robin');
  await name.blur();
  await reason.waitFor();
  await setFull(false);
  // Leaving the field again must save the name, though it was not retyped since the failure.
  await name.focus();
  await name.blur();
  await expect
    .poll(async () => (await readRecords(page, 'profile'))[0])
    .toMatchObject({ name: 'Robin' });
});
