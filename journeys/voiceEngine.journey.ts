/*
 * Takes a self-hosted voice engine through its whole life in the settings: refused without an
 * address, tried out, saved, given to a host and deleted. The bench server tells what it was asked
 * to speak, and the recorded sound tells whether that reached the listener. After the deletion the
 * host must speak with a voice of the device.
 */
import { expect, test } from 'vitest';
import { voiceHz } from '../bench/models';
import { toneCurve } from '../bench/sound';
import { modelServer, openApp } from './open';

test('a voice engine is heard before it is saved, and tells whose voice goes with it', async () => {
  const server = await modelServer();
  const { page, heard, spoken } = await openApp({ path: '/#/settings/voices' });
  await page.getByText(/^3 built-in voices, works offline · Maya, Jules, Rex$/).waitFor();
  await page.getByRole('button', { name: 'Add a voice engine' }).click();
  await page.getByRole('button', { name: /^Custom/ }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Add the server address').waitFor();

  await page.getByLabel('Name').fill('Den');
  await page.getByLabel('Server address').fill(`${server.url}/v1`);
  await page.getByRole('button', { name: 'Load voices' }).click();
  await page.getByLabel('Try a voice').selectOption({ label: 'Adam · American English' });
  await page.getByRole('button', { name: 'Play a sample' }).click();
  await page.getByText(/^Works\. Spoke in \d+\.\d s\.$/).waitFor();
  // The sample already uses the name Den, though nothing is saved yet. The array must match in
  // length too, so a second request to speak would fail here.
  expect(server.spoken).toMatchObject([
    { voice: 'am_adam', text: 'Hi, this is Den on Tembrel. Sounds good, right?' },
  ]);
  // The server's record proves only the request. This looks for the tone of am_adam in what the
  // page really played, and polls because sound takes time to arrive.
  await expect
    .poll(async () => Math.max(...toneCurve(await heard(), voiceHz('am_adam'))))
    .toBeGreaterThan(0.1);

  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Den saved').waitFor();
  await page.getByRole('button', { name: /^Den .* self-hosted$/ }).waitFor();

  await page.evaluate(() => {
    location.hash = '/hosts/seed-host-rex';
  });
  await page.getByLabel('Speech engine').selectOption({ label: 'Den' });
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Rex is ready for the mic').waitFor();
  await page.evaluate(() => {
    location.hash = '/settings/voices';
  });
  // The button's name now ends with Rex, which shows that the engine knows who uses it.
  await page.getByRole('button', { name: /^Den .* self-hosted · Rex$/ }).click();
  // The handler must be in place before the click: Playwright dismisses a dialog that nobody
  // listens for, and the engine would stay.
  page.once('dialog', (dialog) => {
    expect(dialog.message()).toBe("Rex will switch to this device's voice. Delete Den?");
    void dialog.accept();
  });
  await page.getByRole('button', { name: 'Delete voice engine' }).click();
  await page.getByRole('button', { name: /^Den/ }).waitFor({ state: 'detached' });

  await page.evaluate(() => {
    location.hash = '/hosts/seed-host-rex';
  });
  // The device speaks for Rex now, in the voice that is picked for him.
  await page.getByLabel('Voice', { exact: true }).selectOption({ label: 'Ben · American English' });
  await page.getByRole('button', { name: 'Preview voice' }).click();
  // The list can still be empty right after the click, hence the optional access inside the poll.
  await expect.poll(async () => (await spoken())[0]?.voice).toBe('Ben');
});
