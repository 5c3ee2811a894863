/*
 * Plays a YouTube playlist for an account whose Google identity has the youtube scope, with
 * YouTube itself replaced in the browser context. It covers a video that fails and a video that is
 * hidden while it must stay in sight.
 */
import { expect, test } from 'vitest';
import { withYouTube } from '../bench/youTube';
import { login, signedIn } from './account';
import { accountServer } from './open';

test('a YouTube playlist plays with its video in sight; one that plays nowhere else is left out', async () => {
  const server = await accountServer();
  const identities = [{ provider: 'google', scopes: ['youtube'] }];
  server.users.add({ name: 'Ada', ...login, identities });
  const { page, errors } = await signedIn(server, {
    path: '/#/services/youtube',
    // One video answers with a player error. The test expects a notice that it was skipped, with
    // no error on the page.
    before: (_, context) => withYouTube(context, { errors: { 'vid-b': 101 } }),
  });
  await page.getByRole('button', { name: 'Night drive 3 videos' }).click();
  await page.getByRole('button', { name: /^Dusk - Harbor Lights/ }).click();
  await page.getByRole('button', { name: 'Pause' }).waitFor();
  await page.getByText('Skipped Foghorn').waitFor();

  // As on phones and computers, whose YouTube songs play only in sight.
  await page.evaluate(() =>
    (window.__tembrel as { youtubeNeedsScreen(needs: boolean): void }).youtubeNeedsScreen(true),
  );
  await page.getByRole('button', { name: 'Hide video' }).click();
  await page.getByText('Paused while the video is hidden').waitFor();
  // No element is focused first: after hiding, the focus must already rest on the control that
  // brings the video back.
  await page.keyboard.press('Enter');
  await page.getByRole('group', { name: 'YouTube video' }).waitFor();
  await page.getByRole('button', { name: 'Pause' }).waitFor();
  expect(errors).toEqual([]);
});
