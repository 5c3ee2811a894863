/*
 * Connects the app to a running music server, plays an album from it, then stops the server and
 * listens for a song of the listener's own. What plays is judged by pitch in the recorded sound,
 * and the queue is read from the player in the page. The queue taken while the server runs is
 * kept, to be started again once it is gone.
 */
import { expect, onTestFinished, test } from 'vitest';
import { addSongs } from '../bench/addSongs';
import {
  hasMusicServer,
  musicServerLogin,
  musicServerPackages,
  startMusicServer,
} from '../bench/musicServer';
import { mp3, wav } from '../bench/songs';
import { toneCurve } from '../bench/sound';
import type { PlayerEngine } from '../core/player';
import { openApp } from './open';

declare const __tembrel: { player: PlayerEngine };

const titles = ['Low Tide', 'Anchor Street', 'Buoys'];
const localHz = 660;

test("the listener's music server plays, and where it is away their own files do", async ({
  skip,
}) => {
  // `skip` ends the test by throwing, so no server is started where the packages are lacking.
  if (!(await hasMusicServer()))
    skip(`No music server here: apt-get install ${musicServerPackages}`);
  // `at` counts from 0, so the files are Coast/1.mp3 to Coast/3.mp3 and the track numbers follow
  // `titles`, the order expected of the queue later.
  const songs = titles.map((title, at) => [
    `Coast/${at + 1}.mp3`,
    mp3({ title, artist: 'Harbour Lights', album: 'Coast', trackNo: at + 1 }, 40),
  ]);
  const server = await startMusicServer(Object.fromEntries(songs));
  onTestFinished(() => server.remove());
  const { page, mark, heard, errors } = await openApp({
    path: '/#/settings/music-services',
    before: (_, context) => server.letHear(context),
  });

  const connect = page.getByRole('button', { name: 'Connect', exact: true });
  await page.getByLabel('Server address').fill(server.url);
  await page.getByLabel('Username').fill(musicServerLogin.username);
  await page.getByLabel('Password').fill('no');
  await connect.click();
  await page.getByText('Wrong username or password.').waitFor();
  await page.getByLabel('Password').fill(musicServerLogin.password);
  await page.getByLabel('Password').press('Enter');
  await page.getByText('Music server connected').waitFor();

  // The form is gone, and the keyboard goes on in its card.
  const focused = page.locator(':focus');
  // `and(focused)` matches the button only while it holds the focus, so the key press fails if the
  // focus was lost with the form.
  await page.getByRole('button', { name: 'Browse your server' }).and(focused).press('Enter');
  await page.getByRole('tab', { name: 'Albums' }).click();
  await page.getByRole('button', { name: /^Coast/ }).click();
  // Marked before the click, so that only sound from here on counts.
  const pressed = await mark();
  await page.getByRole('button', { name: /^Anchor Street/ }).click();
  const sounds = async (since: number, hz: number) =>
    toneCurve(await heard(since), hz, 0.1).some((height) => height > 0.05);
  await expect.poll(() => sounds(pressed, 440)).toBe(true);
  const queue = () => page.evaluate(() => __tembrel.player.state.queue);
  const first = await queue();
  expect(first.map(({ title }) => title)).toEqual(titles);

  const bar = page.getByRole('contentinfo', { name: 'Player' });
  await bar.getByRole('button', { name: /^Add to Liked/ }).click();
  await page.getByRole('button', { name: 'Add to library' }).click();
  await page.getByText('Album added to your library').waitFor();
  await page.getByRole('button', { name: /^Buoys/ }).click();
  // Index 1 is Anchor Street, the song that was playing when it was liked.
  await expect.poll(async () => (await queue())[1]?.liked).toBe(true);
  // Adding the album and starting another of its songs must leave the ids in the queue as they
  // were.
  expect((await queue()).map(({ id }) => id)).toEqual(first.map(({ id }) => id));

  const own = await addSongs(page, { own: wav({ hz: localHz, seconds: 20 }) });
  await server.stop();
  const away = await mark();
  // Nine entries from the stopped server come before the local song, so the player has to get past
  // all of them within the 15 seconds below. `void` keeps `evaluate` from waiting for `playQueue`.
  await page.evaluate(
    ([queue, own]) => void __tembrel.player.playQueue([...queue, ...queue, ...queue, ...own]),
    [first, own] as const,
  );
  await expect.poll(() => sounds(away, localHz), { timeout: 15_000 }).toBe(true);
  expect(errors).toEqual([]);
});
