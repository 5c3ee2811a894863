/*
 * Takes a listener from the settings page to the air: the plan is allowed in a second tab and
 * saved as the hosts' model, and then the first break must speak the words the plan's server
 * gives.
 */
import { expect, test } from 'vitest';
import { signInAs } from './account';
import { accountServer } from './open';
import { goOnAir, openRadio, seedStation, storedBreaks } from './radio';

test('the listener signs in to ChatGPT, and the hosts speak on their plan', async () => {
  const server = await accountServer();
  server.facts.chatgptPlan = true;
  const { page, context, spoken } = await openRadio(
    { Amber: { hz: 440, seconds: 8 }, Birch: { hz: 880, seconds: 60 } },
    {
      origin: server.url,
      path: '/#/settings/brains',
      // The hosts speak after the short song.
      records: { stations: [{ id: seedStation, shuffle: false }] },
      before: (_, context) => signInAs(server, context),
    },
  );
  // Waiting starts before the click, since a tab that opened earlier than the wait would be
  // missed.
  const tabOpens = context.waitForEvent('page');
  await page.getByRole('button', { name: 'Continue with ChatGPT' }).click();
  const tab = await tabOpens;
  await tab.getByRole('link', { name: 'Allow' }).click();
  await page.bringToFront();
  await page.getByRole('button', { name: 'Got it' }).click();
  await expect
    .poll(() => page.getByRole('combobox', { name: 'Model' }).inputValue())
    .toBe('gpt-bench');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Maya, Jules and Rex now think with it.').waitFor();
  await page
    .getByRole('button', { name: /^ChatGPT plan gpt-bench · Using ChatGPT plan/ })
    .waitFor();

  await goOnAir(page);
  // Amber has to play its 8 seconds first, so this poll gets far longer than the others.
  await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 40_000 }).toBe(1);
  // Until something is spoken the text is undefined, and the poll tries again.
  await expect.poll(async () => (await spoken())[0]?.text).toContain(server.plan.says);
});
